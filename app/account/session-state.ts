import { webAccessToken } from "../shell/account-context";
import { NATIVE } from "../shell/native";
import { OWNER_EMAIL } from "../shell/settings";
import { SESSION_KEY, type Session, shell } from "../shell/state";
import { readStore, removeStored, storeQuietly } from "../shell/storage";
import { accountProfileKey } from "./account-keys";
import * as AccountSync from "./document";

const TOKEN_SLOT = "access-token";
const REVIEWER_ROLES = new Set(["owner", "reviewer", "admin"]);

export function hasSecureToken(): boolean {
  return Boolean(NATIVE?.secureGet ? NATIVE.secureGet(TOKEN_SLOT) : webAccessToken.get());
}

/** The token goes to the shell's secure store; without the shell, to this page's memory. "" forgets it. */
export function keepToken(token: string): void {
  if (NATIVE?.secureSet) NATIVE.secureSet(TOKEN_SLOT, token);
  else webAccessToken.set(token);
}

export function isReviewer(): boolean {
  const { session } = shell;
  if (!session) return false;
  return (
    (OWNER_EMAIL !== "" && session.email.toLowerCase() === OWNER_EMAIL) || REVIEWER_ROLES.has(session.role)
  );
}

/** The session as it stands, for the next start; without one, nothing of it stays. */
export function storeSession(): void {
  if (shell.session) storeQuietly(SESSION_KEY, shell.session);
  else removeStored(SESSION_KEY);
}

/** The name and photo that this device last knew of an account. */
export function cachedProfile(email: string): AccountSync.AccountProfile | undefined {
  const stored = readStore<unknown>(accountProfileKey(email), undefined);
  return stored === undefined ? undefined : AccountSync.profile(stored);
}

export function cacheProfile({ email, displayName, avatarData }: Session): void {
  storeQuietly(accountProfileKey(email), { displayName, avatarData: avatarData || null });
}
