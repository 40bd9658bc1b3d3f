import {
  ACCOUNT_FIELDS,
  type AccountField,
  type AccountStateDocument,
  type AccountSyncOperation,
  apply,
  document,
  favoriteKey,
  fieldPath,
  isFavoriteField,
  sameValue,
  validOperation,
  values,
} from "../../app/account/document";
import { isRecord } from "../../app/shared/is-record";

/** What the server keeps of one account's learner document. */
export interface StoredAccountState {
  revision: number;
  document: AccountStateDocument;
  /** The revision at which each key was last changed, by its path. */
  changedAt: Record<string, number>;
  /** The conflicts that each mutation was answered with, so that a repeated one is not applied again. */
  mutations: Record<string, string[]>;
}

export const newAccountState = (): StoredAccountState => ({
  revision: 0,
  document: document(undefined),
  changedAt: {},
  mutations: {},
});

export class InvalidMutation extends Error {}

/** The requested changes, one per key: a marker that replaces another is one change and not two. */
function* requested(changes: Record<string, unknown>): Generator<[AccountField, string, unknown]> {
  for (const field of ACCOUNT_FIELDS) {
    const change = changes[field];
    if (change === undefined) continue;
    if (isFavoriteField(field)) {
      const { add, remove } = isRecord(change) ? change : {};
      if (!Array.isArray(add) || !Array.isArray(remove)) throw new InvalidMutation(field);
      const byKey = new Map<string, unknown>();
      for (const value of remove) byKey.set(favoriteKey(String(value)), null);
      for (const value of add) byKey.set(favoriteKey(String(value)), value);
      for (const [key, value] of byKey) yield [field, key, value];
    } else if (field === "history") {
      if (!Array.isArray(change)) throw new InvalidMutation(field);
      for (const item of document({ history: change }).history) yield [field, item.id, item];
    } else {
      if (!isRecord(change)) throw new InvalidMutation(field);
      for (const [key, value] of Object.entries(change)) yield [field, key, value];
    }
  }
}

/**
 * Applies a mutation once and answers the paths on which the server kept its own value, because another device
 * had changed them after the revision that the mutation builds on.
 */
export function applyMutation(stored: StoredAccountState, body: unknown): string[] {
  if (!isRecord(body) || body.syncProtocol !== 2) throw new InvalidMutation("syncProtocol");
  const { baseRevision, mutationID, changes } = body;
  if (typeof mutationID !== "string" || !/^[0-9a-f-]{36}$/.test(mutationID)) {
    throw new InvalidMutation("mutationID");
  }
  if (!Number.isSafeInteger(baseRevision) || (baseRevision as number) > stored.revision) {
    throw new InvalidMutation("baseRevision");
  }
  if (!isRecord(changes)) throw new InvalidMutation("changes");
  const answered = stored.mutations[mutationID];
  if (answered) return answered;

  const conflicts: string[] = [];
  const accepted: AccountSyncOperation[] = [];
  const held = new Map(ACCOUNT_FIELDS.map((field) => [field, values(stored.document, field)]));
  for (const [field, key, value] of requested(changes)) {
    const operation = { field, key, value, previous: null, baseRevision: 0, migration: false };
    if (!validOperation(operation)) throw new InvalidMutation(fieldPath(field, key));
    // Two devices that made the same change agree already.
    if (sameValue(field, held.get(field)?.get(key), value)) continue;
    const path = fieldPath(field, key);
    if ((stored.changedAt[path] ?? 0) > (baseRevision as number)) conflicts.push(path);
    else accepted.push(operation);
  }
  if (accepted.length > 0) {
    stored.revision += 1;
    apply(stored.document, accepted);
    for (const { field, key } of accepted) stored.changedAt[fieldPath(field, key)] = stored.revision;
  }
  stored.mutations[mutationID] = conflicts;
  return conflicts;
}

export function serverState(accountID: string, stored: StoredAccountState) {
  return { syncProtocol: 2, accountID, revision: stored.revision, ...stored.document };
}
