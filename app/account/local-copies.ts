import { readStore, readText, removeStored, storeQuietly, storeText } from "../shell/storage";
import {
  accountStateStoreKey,
  GLOBAL_COPIES,
  MIGRATION_OWNER,
  normalizedAccountEmail,
  SYNC_GLOBAL_OWNER,
  SYNC_UNCLAIMED,
} from "./account-keys";
import * as AccountSync from "./document";

/**
 * The learner's data as plain copies on the device: one for each account, and one without a name for whoever
 * uses the app right now. A guest's copy has no owner. Nothing here is ever overwritten before it is kept in
 * another place.
 */
export type LearnerData = Omit<AccountSync.AccountStateDocument, "profile">;

/** Data of nobody in particular, which the next learner who signs in may claim. */
interface UnclaimedData {
  document: AccountSync.AccountStateDocument;
  claimedBy: string | null;
}

const COPIED_FIELDS = ["favoriteMedia", "favoriteWords", "history", "wordStudyMemory"] as const;

function currentCopy(): AccountSync.AccountStateDocument {
  return AccountSync.normalized(
    Object.fromEntries(COPIED_FIELDS.map((field) => [field, readStore<unknown>(GLOBAL_COPIES[field], null)])),
  );
}

function accountCopy(email: string): unknown {
  return readStore<unknown>(accountStateStoreKey(email), undefined);
}

/** Whose data the current copy is; "" for a guest's. */
export function currentCopyOwner(): string {
  return normalizedAccountEmail(readText(SYNC_GLOBAL_OWNER) || readText(MIGRATION_OWNER));
}

/** Writes the current copy, and with an e-mail also the account's own. */
export function writeCopies(data: LearnerData, email: string): void {
  // Both hold the same megabyte or so: it becomes text once.
  const members = COPIED_FIELDS.map((field) => {
    const text = JSON.stringify(data[field]);
    // Reading is much cheaper than writing, and a change seldom touches the study memory, the largest of them.
    if (readText(GLOBAL_COPIES[field]) !== text) storeText(GLOBAL_COPIES[field], text);
    return `"${field}":${text}`;
  });
  if (!email) return;
  storeText(accountStateStoreKey(email), `{${members.join()},"savedAt":"${new Date().toISOString()}"}`);
  storeText(SYNC_GLOBAL_OWNER, email);
}

export function removeCurrentCopy(): void {
  for (const key of [...Object.values(GLOBAL_COPIES), SYNC_GLOBAL_OWNER, MIGRATION_OWNER]) removeStored(key);
}

/** Takes the copy of an account that isn't signed in out of sight. Its own copy stays, or is made now. */
export function clearOwnedCopy(): boolean {
  const owner = currentCopyOwner();
  if (!owner) return false;
  if (!accountCopy(owner)) {
    storeQuietly(accountStateStoreKey(owner), { ...currentCopy(), savedAt: new Date().toISOString() });
  }
  removeCurrentCopy();
  return true;
}

export function unclaimedData(): UnclaimedData | undefined {
  const stored = readStore<Partial<UnclaimedData> | undefined>(SYNC_UNCLAIMED, undefined);
  return stored && { document: AccountSync.normalized(stored.document), claimedBy: stored.claimedBy ?? null };
}

export function storeUnclaimedData(data: UnclaimedData): boolean {
  return storeQuietly(SYNC_UNCLAIMED, data);
}

/** Both documents in one: where both hold a key, the first one's value stands, and of the history the later. */
export function joined(
  first: AccountSync.AccountStateDocument,
  second: AccountSync.AccountStateDocument,
): LearnerData {
  return {
    favoriteMedia: [...first.favoriteMedia, ...second.favoriteMedia],
    favoriteWords: [...first.favoriteWords, ...second.favoriteWords],
    history: [...second.history, ...first.history],
    wordStudyMemory: { ...second.wordStudyMemory, ...first.wordStudyMemory },
  };
}

const holdsSomething = (data: AccountSync.AccountStateDocument): boolean =>
  COPIED_FIELDS.some((field) => Object.keys(data[field]).length > 0);

/**
 * Takes the current copy out of the way before an account's data replaces it. What has no owner is set aside
 * until somebody claims it; earlier finds that nobody has claimed stay with it.
 */
export function setCurrentCopyAside(email: string): void {
  const owner = currentCopyOwner();
  if (owner) {
    if (owner !== email) clearOwnedCopy();
    return;
  }
  const found = currentCopy();
  // Older versions kept an account's data in both places without naming it.
  const echo = JSON.stringify(AccountSync.normalized(accountCopy(email))) === JSON.stringify(found);
  if (echo || !holdsSomething(found)) return;
  const before = unclaimedData();
  const document =
    before && !before.claimedBy ? AccountSync.normalized(joined(found, before.document)) : found;
  if (storeUnclaimedData({ document, claimedBy: null })) return;
  // In a full store, the copy makes room for itself.
  removeCurrentCopy();
  storeUnclaimedData({ document, claimedBy: null });
}

/** What the device kept of an account before its data was synchronized. */
export function ownedCopy(email: string): unknown {
  return accountCopy(email) ?? (currentCopyOwner() === email ? currentCopy() : undefined);
}
