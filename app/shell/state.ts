import { readStore, readText } from "./storage";

/** The tabs of the bottom navigation, in its order. */
export const TABS = ["video", "podcast", "reading", "words", "resources", "profile"] as const;
export type TabName = (typeof TABS)[number];

/** The signed-in account as this device knows it. Never holds the sign-in token. */
export interface Session {
  email: string;
  accountID: string;
  displayName: string;
  avatarData: string;
  role: string;
  authProvider: string;
  emailPasswordEnabled: boolean;
}

interface ShellState {
  /** The current tab. A stored name outside the six shows the profile tab with no button active. */
  tab: TabName | (string & {});
  /** The interface language; any text outside the four acts as Chinese. */
  language: string;
  /** Replaced only through `replaceSession`, so that late replies for another account are recognized. */
  session: Session | undefined;
}

export const SESSION_KEY = "veltrana.session";

/** Whatever a damaged store holds, every field has its type. */
function restoredSession(): Session | undefined {
  const stored = readStore<Record<string, unknown>>(SESSION_KEY, {});
  const text = (name: string) => (typeof stored[name] === "string" ? stored[name] : "");
  if (!text("email")) return undefined;
  return {
    email: text("email"),
    accountID: text("accountID"),
    displayName: text("displayName"),
    avatarData: text("avatarData"),
    role: text("role"),
    authProvider: text("authProvider"),
    emailPasswordEnabled: stored.emailPasswordEnabled === true,
  };
}

export const shell: ShellState = {
  tab: readText("veltrana.tab") || "video",
  language: readText("veltrana.language") || "chinese",
  session: restoredSession(),
};
