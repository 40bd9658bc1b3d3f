import { createHash, randomBytes, scrypt, scryptSync, timingSafeEqual } from "node:crypto";
import { promisify } from "node:util";
import type { Context } from "hono";
import { profile } from "../../app/account/document";
import { type CodePurpose, createCodes, RESEND_SECONDS } from "./accounts-codes";
import { type GoogleAccount, registerGoogle } from "./accounts-google";
import { type AccountText, accountText } from "./accounts-texts";
import type { Platform } from "./platform";
import { readRecord, refuse, textOf } from "./replies";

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
  create(account: { email: string; password: string; displayName?: string; role?: Role }): Account;
  /** Opens a session beside all others, as a sign-in on a new kind of device does. */
  signIn(email: string): SignIn;
  /** The account whose token the request carries. */
  find(c: Context): Account | undefined;
  /** Why the request carries no valid token, for the learner. */
  refusal(c: Context): string;
  has(email: string): boolean;
  passwordFits(email: string, password: string): Promise<boolean>;
  /** Replaces the password of an account, if there is one with this e-mail. */
  setPassword(email: string, password: string): void;
  /** Runs for every deleted account, to remove what other families keep of it. */
  onDelete(listener: (account: Account) => void): void;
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

const PASSWORD_LENGTH = 8;
const WRONG_PASSWORDS = 10;
const WRONG_PASSWORD_MEMORY_MS = 15 * 60_000;
const KEPT_SESSIONS = 50;

const tokenHash = (token: string) => createHash("sha256").update(token).digest("hex");
const normalized = (email: string) => email.trim().toLowerCase();
const isEmail = (email: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email) && email.length <= 254;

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

export function createAccounts({
  app,
  store,
  clock,
  log,
}: Pick<Platform, "app" | "store" | "clock" | "log">): Accounts {
  const section = store.section<AccountSection>("accounts", { accounts: [], sessions: {} });
  const codes = createCodes(clock);
  const failures = new Map<string, number[]>();
  const deletionListeners: ((account: Account) => void)[] = [];

  const byEmail = (email: string) => section.accounts.find((account) => account.email === normalized(email));
  const sessionOf = (c: Context) => section.sessions[tokenHash(bearerToken(c))];
  const say = (c: Context, status: 400 | 401 | 404 | 409 | 429, name: AccountText): never =>
    refuse(status, accountText(c, name));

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

  /** Signs in on a device: the former session on a device of the same kind ends. */
  function signInOn(body: Record<string, unknown>, account: Account, provider?: string): SignIn {
    const device = body.device as { kind?: unknown } | undefined;
    const kind = device?.kind === "tablet" ? "tablet" : "phone";
    const own = Object.entries(section.sessions).filter(([, session]) => session.accountID === account.id);
    for (const [, session] of own) if (session.kind === kind) session.replaced = true;
    for (const [hash] of own.slice(0, -KEPT_SESSIONS)) delete section.sessions[hash];
    return openSession(account, kind, provider);
  }

  function newAccount(details: Omit<Account, "id">): Account {
    const account = { id: randomBytes(32).toString("hex"), ...details };
    section.accounts.push(account);
    return account;
  }

  function emailOf(c: Context, body: Record<string, unknown>): string {
    const email = normalized(textOf(body, "email"));
    return isEmail(email) ? email : say(c, 400, "badEmail");
  }

  /** The new password of a request whose code proves the e-mail. */
  function provenPassword(
    c: Context,
    body: Record<string, unknown>,
    purpose: CodePurpose,
    email: string,
  ): string {
    const password = typeof body.password === "string" ? body.password : "";
    if ([...password].length < PASSWORD_LENGTH) say(c, 400, "shortPassword");
    const problem = codes.use(purpose, email, textOf(body, "code"));
    if (problem) say(c, 400, problem);
    return passwordHash(password);
  }

  const accounts: Accounts = {
    create: ({ email, password, displayName = "", role = "learner" }) =>
      newAccount({ email: normalized(email), displayName, role, password: passwordHash(password) }),
    signIn(email) {
      const account = byEmail(email);
      if (!account) throw new Error(`No account has the e-mail ${email}`);
      return openSession(account, "");
    },
    find(c) {
      const session = sessionOf(c);
      return session && !session.replaced
        ? section.accounts.find((account) => account.id === session.accountID)
        : undefined;
    },
    refusal: (c) => accountText(c, sessionOf(c)?.replaced ? "replaced" : "signInAgain"),
    has: (email) => byEmail(email) !== undefined,
    passwordFits: (email, password) => passwordMatches(password, byEmail(email)?.password),
    setPassword(email, password) {
      const account = byEmail(email);
      if (account) account.password = passwordHash(password);
    },
    onDelete: (listener) => void deletionListeners.push(listener),
  };

  const required = (c: Context) => accounts.find(c) ?? refuse(401, accounts.refusal(c));

  app.post("/api/native/auth/login", async (c) => {
    const body = await readRecord(c);
    const email = normalized(textOf(body, "email"));
    const recent = (failures.get(email) ?? []).filter(
      (time) => time > clock.now() - WRONG_PASSWORD_MEMORY_MS,
    );
    if (recent.length >= WRONG_PASSWORDS) say(c, 429, "tooManyPasswords");
    const account = byEmail(email);
    const password = typeof body.password === "string" ? body.password : "";
    if (!(await passwordMatches(password, account?.password)) || !account) {
      failures.set(email, [...recent, clock.now()]);
      return say(c, 401, "wrongPassword");
    }
    failures.delete(email);
    return c.json(signInOn(body, account));
  });

  app.post("/api/native/auth/email/send-code", async (c) => {
    const body = await readRecord(c);
    const email = emailOf(c, body);
    const purpose = textOf(body, "purpose") as CodePurpose;
    if (!["register", "reset", "bind"].includes(purpose))
      refuse(400, "The purpose must be register, reset or bind");
    const asking = purpose === "bind" ? required(c) : undefined;
    const owner = byEmail(email);
    if (purpose === "reset" && !owner) say(c, 404, "emailUnknown");
    if (purpose !== "reset" && owner && owner.id !== asking?.id) say(c, 409, "emailTaken");
    const drawn = codes.draw(purpose, email);
    if ("refused" in drawn) return say(c, 429, drawn.refused);
    log(`E-mail to ${email}: your Veltrana code is ${drawn.code}`);
    return c.json({ resendAfter: RESEND_SECONDS });
  });

  app.post("/api/native/auth/email/register", async (c) => {
    const body = await readRecord(c);
    const email = emailOf(c, body);
    if (byEmail(email)) say(c, 409, "emailTaken");
    const given = textOf(body, "displayName");
    const displayName = profile({ displayName: given }).displayName ?? "";
    if (given && !displayName) say(c, 400, "badName");
    const password = provenPassword(c, body, "register", email);
    return c.json(signInOn(body, newAccount({ email, displayName, role: "learner", password })));
  });

  app.post("/api/native/auth/email/reset-password", async (c) => {
    const body = await readRecord(c);
    const email = emailOf(c, body);
    const account = byEmail(email) ?? say(c, 404, "emailUnknown");
    account.password = provenPassword(c, body, "reset", email);
    failures.delete(email);
    return c.json({ success: true });
  });

  app.post("/api/native/auth/email/bind", async (c) => {
    const account = required(c);
    const body = await readRecord(c);
    const email = emailOf(c, body);
    const owner = byEmail(email);
    if (owner && owner.id !== account.id) say(c, 409, "emailTaken");
    account.password = provenPassword(c, body, "bind", email);
    account.email = email;
    return c.json(signInOn(body, account));
  });

  const confirmGoogle = registerGoogle({ app, clock });
  app.post("/api/native/auth/google", async (c) => {
    const body = await readRecord(c);
    const person: GoogleAccount = confirmGoogle(textOf(body, "idToken")) ?? say(c, 401, "googleFailed");
    const account =
      section.accounts.find((candidate) => candidate.googleID === person.id) ??
      byEmail(person.email) ??
      newAccount({ email: person.email, displayName: person.name, role: "learner", password: "" });
    account.googleID = person.id;
    return c.json(signInOn(body, account, "google"));
  });

  app.get("/api/native/auth/session", (c) => {
    const account = required(c);
    return c.json({ accountID: account.id, role: account.role });
  });

  app.delete("/api/native/account", (c) => {
    const account = required(c);
    section.accounts = section.accounts.filter((other) => other.id !== account.id);
    for (const [hash, session] of Object.entries(section.sessions))
      if (session.accountID === account.id) delete section.sessions[hash];
    for (const listener of deletionListeners) listener(account);
    return c.json({ success: true });
  });

  return accounts;
}
