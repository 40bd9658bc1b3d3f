/** The names under which a learner's data lies on the device. */
export const SYNC_PREFIX = "veltrana.accountSync.v2.";
export const SYNC_OWNERS = `${SYNC_PREFIX}owners`;
export const SYNC_GLOBAL_OWNER = `${SYNC_PREFIX}legacyGlobalOwner`;
export const SYNC_UNCLAIMED = `${SYNC_PREFIX}unclaimedLegacy`;
/** Left by versions before synchronization; read and removed, never written. */
export const MIGRATION_OWNER = "veltrana.accountStateMigrationOwner.v1";

export const GLOBAL_COPIES = {
  favoriteMedia: "veltrana.favoriteMedia",
  favoriteWords: "veltrana.favoriteWords",
  history: "veltrana.history",
  wordStudyMemory: "veltrana.wordStudyMemory",
} as const;

/** An e-mail as the key of all data that belongs to its account. */
export function normalizedAccountEmail(value: unknown): string {
  return String(value ?? "")
    .trim()
    .toLocaleLowerCase();
}

export function accountStateStoreKey(email: string): string {
  return `veltrana.accountState.v1.${encodeURIComponent(normalizedAccountEmail(email))}`;
}

export function accountProfileKey(email: string): string {
  return `veltrana.accountProfile.${normalizedAccountEmail(email)}`;
}

/** The sync record of an account, or of an e-mail whose account ID is not known yet. */
export function syncCacheKey(accountID: string | null | undefined, email = ""): string {
  return SYNC_PREFIX + (accountID || `pending.${encodeURIComponent(email)}`);
}
