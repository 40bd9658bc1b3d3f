import { createHash, randomBytes, scryptSync, timingSafeEqual } from "node:crypto";
import type { Context } from "hono";
import type { Platform } from "./platform";
import { readRecord, refuse, textOf } from "./replies";

export type Role = "learner" | "reviewer" | "admin" | "owner";

export interface Account {
  /** 64 hexadecimal digits. */
  id: string;
  email: string;
  displayName: string;
  role: Role;
  password: string;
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
  create(account: { email: string; password: string; displayName?: string; role?: Role }): Account;
  /** Opens a session as a sign-in with the right password does. */
  signIn(email: string): SignIn;
  /** The account whose token the request carries. */
  find(c: Context): Account | undefined;
}

interface AccountSection {
  accounts: Account[];
  /** Account IDs by the hash of a token. */
  sessions: Record<string, string>;
}

const tokenHash = (token: string) => createHash("sha256").update(token).digest("hex");

function passwordHash(password: string, salt = randomBytes(16).toString("hex")): string {
  return `${salt}:${scryptSync(password, salt, 32).toString("hex")}`;
}

function passwordMatches(password: string, stored: string): boolean {
  const given = passwordHash(password, stored.split(":")[0]);
  return timingSafeEqual(Buffer.from(given), Buffer.from(stored));
}

export function createAccounts({ app, store }: Pick<Platform, "app" | "store">): Accounts {
  const section = store.section<AccountSection>("accounts", { accounts: [], sessions: {} });
  const byEmail = (email: string) =>
    section.accounts.find((account) => account.email === email.trim().toLowerCase());

  const accounts: Accounts = {
    create({ email, password, displayName = "", role = "learner" }) {
      const account: Account = {
        id: randomBytes(32).toString("hex"),
        email: email.trim().toLowerCase(),
        displayName,
        role,
        password: passwordHash(password),
      };
      section.accounts.push(account);
      return account;
    },
    signIn(email) {
      const account = byEmail(email);
      if (!account) throw new Error(`No account has the e-mail ${email}`);
      const token = randomBytes(32).toString("base64url");
      section.sessions[tokenHash(token)] = account.id;
      return {
        token,
        email: account.email,
        accountID: account.id,
        displayName: account.displayName,
        role: account.role,
        authProvider: "email",
        emailPasswordEnabled: true,
      };
    },
    find(c) {
      const token = /^Bearer (.+)$/.exec(c.req.header("Authorization") ?? "")?.[1];
      const id = token && section.sessions[tokenHash(token)];
      return section.accounts.find((account) => account.id === id);
    },
  };

  app.post("/api/native/auth/login", async (c) => {
    const body = await readRecord(c);
    const account = byEmail(textOf(body, "email"));
    if (!account || !passwordMatches(textOf(body, "password"), account.password))
      refuse(401, "Wrong e-mail or password");
    return c.json(accounts.signIn(account.email));
  });

  app.get("/api/native/auth/session", (c) => {
    const account = accounts.find(c) ?? refuse(401, "Please sign in again");
    return c.json({ accountID: account.id, role: account.role });
  });

  return accounts;
}
