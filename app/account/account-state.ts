import { runMoment } from "../shell/assembly";
import { schedulePassiveRender } from "../shell/passive-render";
import { shell } from "../shell/state";
import { readStore, readText, removeStored, storeQuietly, storeText } from "../shell/storage";
import { id } from "../shell/text";
import {
  accountProfileKey,
  accountStateStoreKey,
  normalizedAccountEmail,
  SYNC_OWNERS,
  SYNC_PREFIX,
  SYNC_UNCLAIMED,
  syncCacheKey,
} from "./account-keys";
import * as AccountSync from "./document";
import { compactEpisodeFavoriteMarkers } from "./episode-marker";
import {
  clearOwnedCopy,
  currentCopyOwner,
  type LearnerData,
  ownedCopy,
  setCurrentCopyAside,
  unclaimedData,
  writeCopies,
} from "./local-copies";
import { cachedProfile, cacheProfile, storeSession } from "./session-state";
import { account } from "./state";
import { Engine, type TextStore } from "./sync-engine";

/** A full store tells the learner and keeps nothing; what the page holds still reaches the server. */
const deviceStore: TextStore = {
  getItem: (key) => readText(key) || null,
  setItem: storeText,
};

let accountStateEngine: Engine | undefined;
let accountStateLoadedEmail = "";
/** While a synchronized document is applied, it must not count as the learner's own edit. */
let accountStateApplyingRemote = false;

export const currentEngine = (): Engine | undefined => accountStateEngine;
export const isApplyingRemote = (): boolean => accountStateApplyingRemote;

export function useEngine(engine: Engine): void {
  accountStateEngine = engine;
}

/** The account leaves or another one comes: its record stays stored, its queue belongs to nobody here. */
export function unloadAccountState(): void {
  accountStateEngine = undefined;
  accountStateLoadedEmail = "";
}

export function openEngine(key: string, accountID: string | null): Engine {
  return new Engine({ storage: deviceStore, key, accountID, uuid: id });
}

/** Whether the device holds the record as it stands; a full store may have refused it. */
export const isStored = (engine: Engine): boolean => readText(engine.key) === JSON.stringify(engine.record);

/** E-mail to account ID, as far as this device has learned them. */
export function accountOwners(): Record<string, unknown> {
  return readStore<Record<string, unknown>>(SYNC_OWNERS, {});
}

function localAccountStateDocument(): LearnerData {
  account.favoritesMedia = compactEpisodeFavoriteMarkers(account.favoritesMedia);
  return {
    favoriteMedia: [...account.favoritesMedia],
    favoriteWords: [...account.favoritesWords],
    history: account.history
      .flatMap((item) => AccountSync.normalizedAccountHistoryItem(item) ?? [])
      .slice(0, AccountSync.HISTORY_LIMIT),
    wordStudyMemory: account.wordStudyMemory,
  };
}

/** Keeps a change of favorites, history or study memory on this device, and notes it for the server. */
export function persistLocalAccountState(): void {
  const value = localAccountStateDocument();
  const email = normalizedAccountEmail(shell.session?.email);
  if (!accountStateApplyingRemote && email && accountStateLoadedEmail === email) {
    accountStateEngine?.edit(value);
  }
  writeCopies(value, email);
}

export function applyProfile(profile: AccountSync.AccountProfile): void {
  const { session } = shell;
  if (!session) return;
  if (profile.displayName !== undefined) session.displayName = profile.displayName;
  if (profile.avatarData !== undefined) session.avatarData = profile.avatarData ?? "";
  storeSession();
  cacheProfile(session);
}

/** Shows a document in place of what was there, and keeps it on this device. */
function applyLocalAccountState(document: AccountSync.AccountStateDocument): void {
  account.favoritesMedia = compactEpisodeFavoriteMarkers(document.favoriteMedia);
  account.favoritesWords = new Set(document.favoriteWords);
  account.history = document.history;
  // Study changes its entries; those of the document may be the engine's own.
  account.wordStudyMemory = AccountSync.copy(document.wordStudyMemory);
  applyProfile(document.profile);
  accountStateApplyingRemote = true;
  try {
    persistLocalAccountState();
  } finally {
    accountStateApplyingRemote = false;
  }
  runMoment("learnerStateApplied");
}

/** Whether the page shows this document already. The server's whole seconds are no difference. */
function isShown({ profile, ...data }: AccountSync.AccountStateDocument): boolean {
  const shown = localAccountStateDocument();
  const { displayName = "", avatarData = "" } = shell.session ?? {};
  return (
    AccountSync.sameJSON([...compactEpisodeFavoriteMarkers(data.favoriteMedia)], shown.favoriteMedia) &&
    AccountSync.sameJSON(data.favoriteWords, shown.favoriteWords) &&
    AccountSync.sameJSON(
      data.history.map(AccountSync.wireHistoryItem),
      shown.history.map(AccountSync.wireHistoryItem),
    ) &&
    AccountSync.sameJSON(data.wordStudyMemory, shown.wordStudyMemory) &&
    (profile.displayName ?? displayName) === displayName &&
    (profile.avatarData === undefined || (profile.avatarData ?? "") === avatarData)
  );
}

/** The record to continue with: the account's own, else the queue of an e-mail whose account was not known yet. */
function startingKey(accountID: string | null, email: string): string {
  const [canonical, pending] = [syncCacheKey(accountID), syncCacheKey(null, email)];
  return accountID && (readText(canonical) || !readText(pending)) ? canonical : pending;
}

/** What this device kept of an account before there was a sync record. */
function legacyOf(email: string): unknown {
  const owned = ownedCopy(email);
  const profile = cachedProfile(email);
  return owned || profile ? { ...(owned as object), profile: profile ?? {} } : undefined;
}

/** Opens what this device keeps of an account, and shows it. */
export function loadAccountLocalState(value: string): void {
  const email = normalizedAccountEmail(value);
  if (!email || email === accountStateLoadedEmail) return;
  const known = [shell.session?.accountID, accountOwners()[email]].find(AccountSync.accountID) ?? null;
  const engine = openEngine(startingKey(known, email), known);
  setCurrentCopyAside(email);
  if (!engine.record.migrated) engine.seedOwnedLegacy(legacyOf(email));
  accountStateEngine = engine;
  accountStateLoadedEmail = email;
  // The start of the page has read the account's copy already, as it was left.
  if (currentCopyOwner() !== email || !isShown(engine.view())) applyLocalAccountState(engine.view());
}

/** Shows what the synchronization brought. The tab follows when no finger is on it. */
export function applySynchronizedAccountState(): void {
  if (!accountStateEngine || isShown(accountStateEngine.view())) return;
  applyLocalAccountState(accountStateEngine.view());
  schedulePassiveRender();
}

/** Empties what the page shows of an account that has left. */
export function clearAccountState(): void {
  account.favoritesMedia = new Set();
  account.favoritesWords = new Set();
  account.history = [];
  account.wordStudyMemory = {};
}

function removeEngineRecords(accountID: string): void {
  const record = openEngine(syncCacheKey(accountID), accountID).record;
  for (const key of record.deferredQueues) {
    if (!key.startsWith(SYNC_PREFIX)) continue;
    const other = readStore<{ accountID?: unknown } | undefined>(key, undefined);
    if (other?.accountID === accountID) removeStored(key);
  }
  removeStored(syncCacheKey(accountID));
}

/** Removes what this device keeps of a deleted account. Books that the learner imported stay. */
export function forgetAccountLocalData(value: string, accountID: string): void {
  const email = normalizedAccountEmail(value);
  if (!email) return;
  const owners = accountOwners();
  const isKnown = AccountSync.accountID(accountID);
  const linked = Object.keys(owners).filter((other) => isKnown && owners[other] === accountID);
  const emails = new Set([email, ...linked]);
  if (isKnown) removeEngineRecords(accountID);
  const ownsCurrentCopy = emails.has(currentCopyOwner());
  if (ownsCurrentCopy) clearOwnedCopy();
  for (const each of emails) {
    removeStored(syncCacheKey(null, each));
    removeStored(accountStateStoreKey(each));
    removeStored(accountProfileKey(each));
    delete owners[each];
  }
  storeQuietly(SYNC_OWNERS, owners);
  const claimedBy = unclaimedData()?.claimedBy;
  if (claimedBy && (claimedBy === accountID || emails.has(claimedBy))) removeStored(SYNC_UNCLAIMED);
}
