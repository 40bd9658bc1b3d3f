import { createHash, randomBytes, scrypt, scryptSync, timingSafeEqual } from "node:crypto";
import { promisify } from "node:util";
import type { Context } from "hono";
import { accountText } from "./accounts-texts";
import type { Store } from "./store";

export type Role = "learner" | "reviewer" | "admin" | "owner";

export interface Account {
  /** 64 hexadecimal digits. */
  id: string;
  email: string;
  displayName: string;
  role: Role;
  /** Salt and hash; empty for an account that only signs in with Google. */
  password: string;
  googleID?: string;
}

export interface SignIn {
  token: string;
  email: string;
  accountID: string;
  displayName: string;
  role: Role;
  authProvider: string;
  emailPasswordEnabled: boolean;
}

export interface Accounts {
  /** Without a password, the account only signs in with Google. */
  create(account: Pick<Account, "email"> & Partial<Omit<Account, "id">>): Account;
  byEmail(email: string): Account | undefined;
  byGoogleID(id: string): Account | undefined;
  passwordFits(email: string, password: string): Promise<boolean>;
  /** Replaces the password of an account, if there is one with this e-mail. */
  setPassword(email: string, password: string): void;
  remove(account: Account): void;
  /** Runs for every deleted account, to remove what other families keep of it. */
  onDelete(listener: (account: Account) => void): void;

  /** Opens a session beside all others, as a sign-in on a new kind of device does. */
  signIn(email: string): SignIn;
  /** Signs in on a device: the former session on a device of the same kind ends. */
  signInOn(kind: "phone" | "tablet", account: Account, provider?: string): SignIn;
  /** The account whose token the request carries. */
  find(c: Context): Account | undefined;
  /** Why the request carries no valid token, for the learner. */
  refusal(c: Context): string;
}

interface Session {
  accountID: string;
  /** "phone" or "tablet"; an account has one session on each. */
  kind: string;
  replaced?: boolean;
}

interface AccountSection {
  accounts: Account[];
  /** By the hash of the token. */
  sessions: Record<string, Session>;
}

const KEPT_SESSIONS = 50;

const tokenHash = (token: string) => createHash("sha256").update(token).digest("hex");
export const normalizedEmail = (email: string) => email.trim().toLowerCase();

function bearerToken(c: Context): string {
  return /^Bearer (.+)$/.exec(c.req.header("Authorization") ?? "")?.[1] ?? "";
}

function passwordHash(password: string): string {
  const salt = randomBytes(16).toString("hex");
  return `${salt}:${scryptSync(password, salt, 32).toString("hex")}`;
}

const derive = promisify<string, string, number, Buffer>(scrypt);

async function passwordMatches(password: string, stored = ""): Promise<boolean> {
  // An unknown e-mail costs the same time as a known one.
  const [salt = "", hash = ""] = stored.split(":");
  const given = await derive(password, salt, 32);
  return hash !== "" && timingSafeEqual(given, Buffer.from(hash, "hex"));
}

/** The accounts of the server and their sessions. */
export function createAccounts(store: Store): Accounts {
  const section = store.section<AccountSection>("accounts", { accounts: [], sessions: {} });
  const deletionListeners: ((account: Account) => void)[] = [];

  const byEmail = (email: string) =>
    section.accounts.find((account) => account.email === normalizedEmail(email));
  const sessionOf = (c: Context) => section.sessions[tokenHash(bearerToken(c))];
  const sessionsOf = ({ id }: Account) =>
    Object.entries(section.sessions).filter(([, session]) => session.accountID === id);

  function openSession(account: Account, kind: string, provider = "email"): SignIn {
    const token = randomBytes(32).toString("base64url");
    section.sessions[tokenHash(token)] = { accountID: account.id, kind };
    return {
      token,
      email: account.email,
      accountID: account.id,
      displayName: account.displayName,
      role: account.role,
      authProvider: provider,
      emailPasswordEnabled: account.password !== "",
    };
  }

  return {
    create({ email, password, displayName = "", role = "learner" }) {
      const account: Account = {
        id: randomBytes(32).toString("hex"),
        email: normalizedEmail(email),
        displayName,
        role,
        password: password ? passwordHash(password) : "",
      };
      section.accounts.push(account);
      return account;
    },
    byEmail,
    byGoogleID: (id) => section.accounts.find((account) => account.googleID === id),
    passwordFits: (email, password) => passwordMatches(password, byEmail(email)?.password),
    setPassword(email, password) {
      const account = byEmail(email);
      if (account) account.password = passwordHash(password);
    },
    remove(account) {
      section.accounts = section.accounts.filter((other) => other.id !== account.id);
      for (const [hash] of sessionsOf(account)) delete section.sessions[hash];
      for (const listener of deletionListeners) listener(account);
    },
    onDelete(listener) {
      deletionListeners.push(listener);
    },

    signIn(email) {
      const account = byEmail(email);
      if (!account) throw new Error(`No account has the e-mail ${email}`);
      return openSession(account, "");
    },
    signInOn(kind, account, provider) {
      const own = sessionsOf(account);
      for (const [, session] of own) if (session.kind === kind) session.replaced = true;
      for (const [hash] of own.slice(0, -KEPT_SESSIONS)) delete section.sessions[hash];
      return openSession(account, kind, provider);
    },
    find(c) {
      const session = sessionOf(c);
      return session && !session.replaced
        ? section.accounts.find((account) => account.id === session.accountID)
        : undefined;
    },
    refusal: (c) => accountText(c, sessionOf(c)?.replaced ? "replaced" : "signInAgain"),
  };
}
