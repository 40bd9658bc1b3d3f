import { isRecord } from "../shared/is-record";
import {
  ACCOUNT_FIELDS,
  type AccountField,
  type AccountStateDocument,
  type AccountSyncOperation,
  accountID,
  apply,
  copy,
  fieldPath,
  type HistoryItem,
  isFavoriteField,
  normalized,
  sameValue,
  setMember,
  validOperation,
  values,
  wireHistoryItem,
} from "./document";

export interface TextStore {
  getItem(key: string): string | null;
  setItem(key: string, text: string): void;
}

interface FavoriteChanges {
  add: string[];
  remove: string[];
}

interface AccountSyncChanges {
  favoriteMedia?: FavoriteChanges;
  favoriteWords?: FavoriteChanges;
  history?: unknown[];
  wordStudyMemory?: Record<string, unknown>;
  profile?: Record<string, unknown>;
}

interface AccountSyncRequest {
  syncProtocol: 2;
  baseRevision: number;
  mutationID: string;
  changes: AccountSyncChanges;
}

interface AccountSyncRecord {
  format: 2;
  accountID: string | null;
  revision: number;
  /** The last document that the server confirmed. */
  server: AccountStateDocument;
  operations: AccountSyncOperation[];
  /** What was handed out for sending and has no acknowledged answer yet. */
  inFlight: { request: AccountSyncRequest; operations: AccountSyncOperation[] } | null;
  /** Data from before synchronization has been seeded. */
  migrated: boolean;
  /** Changes of another queue of this account that collide with this one; the learner decides about them. */
  recoveredOperations: AccountSyncOperation[];
  /** Keys of other records of this account whose request was in flight; those stay whole. */
  deferredQueues: string[];
}

export const SYNC_ACCOUNT_MISMATCH = "SYNC_ACCOUNT_MISMATCH";

const pathOf = (operation: AccountSyncOperation) => fieldPath(operation.field, operation.key);
const isRevision = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) >= 0;

function operationsOf(value: unknown): AccountSyncOperation[] {
  return Array.isArray(value) ? value.filter(validOperation) : [];
}

function readRecord(text: string | null, owner: string | null): AccountSyncRecord {
  let stored: unknown;
  try {
    stored = JSON.parse(text ?? "");
  } catch {
    // Nothing stored, or a damaged text: a new record is safer than half of an old one.
  }
  const known = isRecord(stored) && stored.format === 2;
  const source = isRecord(stored) && known ? stored : {};
  const sent = source.inFlight;
  const sound =
    isRecord(sent) &&
    isRecord(sent.request) &&
    Array.isArray(sent.operations) &&
    sent.operations.every(validOperation);
  return {
    format: 2,
    accountID: known ? (accountID(source.accountID) ? source.accountID : null) : owner,
    revision: isRevision(source.revision) ? source.revision : 0,
    server: normalized(source.server),
    operations: operationsOf(source.operations),
    inFlight: sound ? (sent as AccountSyncRecord["inFlight"]) : null,
    migrated: source.migrated === true,
    recoveredOperations: operationsOf(source.recoveredOperations),
    deferredQueues: Array.isArray(source.deferredQueues)
      ? source.deferredQueues.filter((key) => typeof key === "string")
      : [],
  };
}

/** The last operation on each path, in the order in which they were made. */
function byPath(operations: readonly AccountSyncOperation[]): Map<string, AccountSyncOperation> {
  return new Map(operations.map((operation) => [pathOf(operation), operation]));
}

function favoriteChanges(changes: FavoriteChanges, { key, value, previous }: AccountSyncOperation): void {
  if (typeof value === "string") changes.add.push(value);
  if (typeof previous === "string" && previous !== value) changes.remove.push(previous);
  else if (typeof value !== "string") changes.remove.push(key);
}

function changesOf(batch: readonly AccountSyncOperation[]): AccountSyncChanges {
  const changes: AccountSyncChanges = {};
  for (const operation of batch) {
    const { field, key, value } = operation;
    if (isFavoriteField(field)) {
      changes[field] ??= { add: [], remove: [] };
      favoriteChanges(changes[field], operation);
    } else if (field === "history") {
      changes.history ??= [];
      changes.history.push(wireHistoryItem(value as HistoryItem));
    } else {
      changes[field] ??= {};
      setMember(changes[field], key, value);
    }
  }
  return changes;
}

/**
 * Keeps one account's learner document in step with the server: the last confirmed document, every change made
 * since, and the request whose outcome is not known. The whole record is stored after each change, so that
 * work survives a restart and an unanswered request is sent again word for word. It neither sends nor waits.
 */
export class Engine {
  readonly record: AccountSyncRecord;
  key: string;
  private readonly storage: TextStore;
  private readonly uuid: () => string;
  /** Nothing is sent before this run has seen the server's state. */
  private confirmed = false;

  constructor(options: {
    storage: TextStore;
    key: string;
    accountID: string | null;
    uuid: () => string;
  }) {
    this.storage = options.storage;
    this.key = options.key;
    this.uuid = options.uuid;
    this.record = readRecord(options.storage.getItem(options.key), options.accountID);
  }

  /**
   * The document as the learner sees it: what the server confirmed, with every change since. Its entries are the
   * record's own, so they are read and never changed.
   */
  view(): AccountStateDocument {
    const { server } = this.record;
    const result = {
      ...server,
      wordStudyMemory: { ...server.wordStudyMemory },
      profile: { ...server.profile },
    };
    apply(result, [...(this.record.inFlight?.operations ?? []), ...this.record.operations]);
    return result;
  }

  dirty(): boolean {
    return this.record.inFlight !== null || this.record.operations.length > 0;
  }

  save(): void {
    this.storage.setItem(this.key, JSON.stringify(this.record));
  }

  /** Records what `next` changes against the view. A field that `next` lacks stays as it is. */
  edit(next: Partial<AccountStateDocument>, migration = false, baseRevision?: number): AccountStateDocument {
    const current = this.view();
    const target = normalized(next);
    const pending = byPath(this.record.operations);
    const base = Number.isSafeInteger(baseRevision) ? (baseRevision as number) : this.record.revision;
    for (const field of ACCOUNT_FIELDS) {
      if (!Object.hasOwn(next, field)) continue;
      for (const operation of differences(field, current, target)) {
        const complete = copy({ ...operation, baseRevision: base, migration });
        if (!validOperation(complete)) continue;
        // Deleted first, so that the newer change of a path takes its place at the end of the queue.
        pending.delete(pathOf(complete));
        pending.set(pathOf(complete), complete);
      }
    }
    this.record.operations = [...pending.values()];
    this.save();
    return this.view();
  }

  /** Takes in data that the device held before synchronization, once per record. */
  seedOwnedLegacy(legacy?: unknown): void {
    if (this.record.migrated) return;
    this.record.migrated = true;
    if (legacy) this.edit(normalized(legacy), true);
    else this.save();
  }

  /** Takes the server's state in, which belongs to the record from then on. */
  receive(remote: unknown): AccountStateDocument {
    this.take(remote);
    this.save();
    return this.view();
  }

  private take(remote: unknown): void {
    if (
      !isRecord(remote) ||
      remote.syncProtocol !== 2 ||
      !accountID(remote.accountID) ||
      !isRevision(remote.revision)
    ) {
      throw new Error("SYNC_PROTOCOL_UNAVAILABLE");
    }
    if (this.record.accountID && this.record.accountID !== remote.accountID) {
      throw new Error(SYNC_ACCOUNT_MISMATCH);
    }
    if (remote.revision < this.record.revision) throw new Error("SYNC_REVISION_REGRESSION");
    this.record.accountID = remote.accountID;
    this.record.revision = remote.revision;
    this.record.server = normalized(remote);
    // A profile found on the device is a fallback and never replaces the one that the server has.
    const held = this.record.server.profile;
    this.record.operations = this.record.operations.filter(
      ({ field, key, migration }) => !(migration && field === "profile" && Object.hasOwn(held, key)),
    );
    this.confirmed = true;
  }

  rekey(key: string): void {
    if (key !== this.key && this.storage.getItem(key)) throw new Error("SYNC_EXISTING_CANONICAL_CACHE");
    this.key = key;
    this.save();
  }

  /** Takes over the queue that another record of the same account holds. The other record stays as it is. */
  mergeProvenPending(other: Engine): void {
    if (!this.confirmed || !other.confirmed || this.record.accountID !== other.record.accountID) {
      throw new Error(SYNC_ACCOUNT_MISMATCH);
    }
    if (other.record.inFlight) {
      // Two requests with unknown outcomes can't be made one without risking that a change counts twice.
      if (!this.record.deferredQueues.includes(other.key)) this.record.deferredQueues.push(other.key);
      this.save();
      return;
    }
    const occupied = byPath([...(this.record.inFlight?.operations ?? []), ...this.record.operations]);
    const recovered = new Set(this.record.recoveredOperations.map((operation) => JSON.stringify(operation)));
    for (const operation of other.record.operations) {
      const standing = occupied.get(pathOf(operation));
      if (!standing) {
        this.record.operations.push(copy(operation));
        occupied.set(pathOf(operation), operation);
      } else if (!sameValue(operation.field, standing.value, operation.value)) {
        if (!recovered.has(JSON.stringify(operation))) this.record.recoveredOperations.push(copy(operation));
      }
    }
    this.save();
  }

  /** The learner wants the changes that were kept aside: they become new ones. */
  importRecoveredOperations(): void {
    const desired = this.view();
    apply(desired, this.record.recoveredOperations);
    this.edit(desired);
    this.record.recoveredOperations = [];
    this.save();
  }

  /** The next request to send, or none. An unanswered one is handed out again unchanged. */
  request(): AccountSyncRequest | undefined {
    const { record } = this;
    if (!this.confirmed || !accountID(record.accountID)) return undefined;
    if (record.inFlight) return copy(record.inFlight.request);
    const baseRevision = record.operations[0]?.baseRevision;
    if (baseRevision === undefined) return undefined;
    const batch = record.operations.filter((operation) => operation.baseRevision === baseRevision);
    const request: AccountSyncRequest = {
      syncProtocol: 2,
      baseRevision,
      mutationID: this.uuid(),
      changes: changesOf(batch),
    };
    record.operations = record.operations.filter((operation) => operation.baseRevision !== baseRevision);
    record.inFlight = { request, operations: batch };
    // Stored before it is handed out: whatever happens to the sending, the same request can be repeated.
    this.save();
    return copy(request);
  }

  acknowledge(response: unknown): { value: AccountStateDocument; conflicts: string[] } {
    const sent = this.record.inFlight;
    if (!sent || !isRecord(response) || response.success !== true || !Array.isArray(response.conflicts)) {
      throw new Error("SYNC_RESPONSE_INVALID");
    }
    const conflicts = new Set(response.conflicts.map(String));
    this.take(response.state);
    this.record.inFlight = null;
    const confirmed = byPath(sent.operations);
    this.record.operations = this.record.operations
      .filter((operation) => !conflicts.has(pathOf(operation)))
      .map((operation) => this.rebased(operation, confirmed.get(pathOf(operation))));
    this.save();
    return { value: this.view(), conflicts: [...conflicts] };
  }

  /**
   * An edit made while its key was on the way builds on the value that the server has just confirmed, whatever
   * base it was made on: with that base the server would take the confirmed value for another device's change.
   */
  private rebased(operation: AccountSyncOperation, sent?: AccountSyncOperation): AccountSyncOperation {
    if (!sent) return operation;
    const { field, key } = operation;
    const stored = values(this.record.server, field).get(key);
    if (!sameValue(field, stored, sent.value)) return operation;
    return { ...operation, baseRevision: this.record.revision, previous: sent.value };
  }
}

/** The engine for code that is not this page's own: it shares no value with the record. */
export class SeparateEngine extends Engine {
  override view(): AccountStateDocument {
    return copy(super.view());
  }

  override receive(remote: unknown): AccountStateDocument {
    return super.receive(copy(remote));
  }

  override acknowledge(response: unknown): { value: AccountStateDocument; conflicts: string[] } {
    return super.acknowledge(copy(response));
  }
}

type Difference = Pick<AccountSyncOperation, "field" | "key" | "value" | "previous">;

/** What `after` changes. Only a favorite can be taken away: another entry that it lacks was merely not at hand. */
function* differences(
  field: AccountField,
  before: AccountStateDocument,
  after: AccountStateDocument,
): Generator<Difference> {
  const [held, wanted] = [values(before, field), values(after, field)];
  for (const key of new Set([...held.keys(), ...wanted.keys()])) {
    if (!wanted.has(key) && !isFavoriteField(field)) continue;
    const value = wanted.get(key) ?? null;
    const previous = held.get(key) ?? null;
    if (!sameValue(field, previous, value)) yield { field, key, value, previous };
  }
}
