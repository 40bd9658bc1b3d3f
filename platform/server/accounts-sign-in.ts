/*
 * Turns a proof of identity, be it a password, a code or a Google token, into a session through
 * signIn, and refuses in the request's language through say. Codes drawn by send-code are used up
 * by register, reset-password and bind, each under its own purpose, so a code for one does not
 * open another. The times of wrong passwords live in memory: login reads and adds to them, while a
 * successful login or a password reset clears them for that e-mail.
 */
import type { Context } from "hono";
import { profile } from "../../app/account/document";
import { type Account, normalizedEmail } from "./accounts";
import { type CodePurpose, createCodes, RESEND_SECONDS } from "./accounts-codes";
import { registerGoogle } from "./accounts-google";
import { type AccountText, accountText } from "./accounts-texts";
import type { Platform } from "./platform";
import { readRecord, refuse, textOf } from "./replies";

/**
 * The shortPassword text names this number in each language, so the two have to change together.
 */
const PASSWORD_LENGTH = 8;
const WRONG_PASSWORDS = 10;
const WRONG_PASSWORD_MEMORY_MS = 15 * 60_000;

const isEmail = (email: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email) && email.length <= 254;

const say = (c: Context, status: 400 | 401 | 404 | 409 | 429, name: AccountText): never =>
  refuse(status, accountText(c, name));

/** Passwords count as they were typed, with the blanks around them. */
const passwordOf = ({ password }: Record<string, unknown>) => (typeof password === "string" ? password : "");

function emailOf(c: Context, body: Record<string, unknown>): string {
  const email = normalizedEmail(textOf(body, "email"));
  return isEmail(email) ? email : say(c, 400, "badEmail");
}

/** Registering, signing in, and whatever else proves who a learner is. */
export function registerSignIn({ app, clock, log, accounts, requireSession }: Platform): void {
  const codes = createCodes(clock);
  const confirmGoogle = registerGoogle({ app, clock });
  /** When a wrong password was given, by the e-mail. */
  const failures = new Map<string, number[]>();

  function signIn(body: Record<string, unknown>, account: Account, provider?: string) {
    // Whatever is not exactly "tablet", a missing device included, counts as a phone.
    const device = body.device as { kind?: unknown } | undefined;
    return accounts.signInOn(device?.kind === "tablet" ? "tablet" : "phone", account, provider);
  }

  /** The new password of a request whose code proves the e-mail. */
  function provenPassword(
    c: Context,
    body: Record<string, unknown>,
    purpose: CodePurpose,
    email: string,
  ): string {
    const password = passwordOf(body);
    // Counts code points, so a character of two UTF-16 units is one and not two.
    if ([...password].length < PASSWORD_LENGTH) say(c, 400, "shortPassword");
    // Comes last because a right code is gone after this call: a password that is too short must
    // be refused while the code can still be used.
    const problem = codes.use(purpose, email, textOf(body, "code"));
    return problem ? say(c, 400, problem) : password;
  }

  app.post("/api/native/auth/login", async (c) => {
    const body = await readRecord(c);
    const email = normalizedEmail(textOf(body, "email"));
    const since = clock.now() - WRONG_PASSWORD_MEMORY_MS;
    const recent = (failures.get(email) ?? []).filter((time) => time > since);
    // Ten wrong tries within 15 minutes block the e-mail, even for the right password. Blocked
    // tries are not recorded, so with one failure at each of the minutes 0 to 9, the next try is
    // let through at minute 15, when the first has lapsed.
    if (recent.length >= WRONG_PASSWORDS) say(c, 429, "tooManyPasswords");
    const account = accounts.byEmail(email);
    // An unknown e-mail and a wrong password get the same answer, and both count as a failure.
    if (!(await accounts.passwordFits(email, passwordOf(body))) || !account) {
      failures.set(email, [...recent, clock.now()]);
      return say(c, 401, "wrongPassword");
    }
    failures.delete(email);
    return c.json(signIn(body, account));
  });

  app.post("/api/native/auth/email/send-code", async (c) => {
    const body = await readRecord(c);
    const email = emailOf(c, body);
    const purpose = textOf(body, "purpose") as CodePurpose;
    if (!["register", "reset", "bind"].includes(purpose))
      refuse(400, "The purpose must be register, reset or bind");
    const asking = purpose === "bind" ? requireSession(c) : undefined;
    const owner = accounts.byEmail(email);
    if (purpose === "reset" && !owner) say(c, 404, "emailUnknown");
    // For bind, the learner's own e-mail passes, since asking holds the account. For register,
    // asking is undefined, so any owner leads to the refusal.
    if (purpose !== "reset" && owner && owner.id !== asking?.id) say(c, 409, "emailTaken");
    const drawn = codes.draw(purpose, email);
    if ("refused" in drawn) return say(c, 429, drawn.refused);
    log(`E-mail to ${email}: your Veltrana code is ${drawn.code}`);
    return c.json({ resendAfter: RESEND_SECONDS });
  });

  app.post("/api/native/auth/email/register", async (c) => {
    const body = await readRecord(c);
    const email = emailOf(c, body);
    if (accounts.byEmail(email)) say(c, 409, "emailTaken");
    const given = textOf(body, "displayName");
    // profile decides which names are acceptable: a given name that comes back empty is refused
    // below, while a missing one registers as an empty string.
    const displayName = profile({ displayName: given }).displayName ?? "";
    if (given && !displayName) say(c, 400, "badName");
    const password = provenPassword(c, body, "register", email);
    return c.json(signIn(body, accounts.create({ email, displayName, password })));
  });

  app.post("/api/native/auth/email/reset-password", async (c) => {
    const body = await readRecord(c);
    const email = emailOf(c, body);
    if (!accounts.byEmail(email)) say(c, 404, "emailUnknown");
    accounts.setPassword(email, provenPassword(c, body, "reset", email));
    // Lifts a block from earlier wrong passwords, so that the new one can be used at once.
    failures.delete(email);
    return c.json({ success: true });
  });

  app.post("/api/native/auth/email/bind", async (c) => {
    const account = requireSession(c);
    const body = await readRecord(c);
    const email = emailOf(c, body);
    const owner = accounts.byEmail(email);
    if (owner && owner.id !== account.id) say(c, 409, "emailTaken");
    const password = provenPassword(c, body, "bind", email);
    // setPassword is told the e-mail and not the account, so the account has to carry the new
    // address first.
    account.email = email;
    accounts.setPassword(email, password);
    return c.json(signIn(body, account));
  });

  app.post("/api/native/auth/google", async (c) => {
    const body = await readRecord(c);
    const person = confirmGoogle(textOf(body, "idToken")) ?? say(c, 401, "googleFailed");
    // The Google ID comes first, because the account's e-mail may have changed through bind. A
    // first Google sign-in falls back to an account with the same e-mail, and the ID stored below
    // finds it directly next time.
    const account =
      accounts.byGoogleID(person.id) ??
      accounts.byEmail(person.email) ??
      accounts.create({ email: person.email, displayName: person.name });
    account.googleID = person.id;
    return c.json(signIn(body, account, "google"));
  });

  app.get("/api/native/auth/session", (c) => {
    const account = requireSession(c);
    return c.json({ accountID: account.id, role: account.role });
  });

  app.delete("/api/native/account", (c) => {
    accounts.remove(requireSession(c));
    return c.json({ success: true });
  });
}
