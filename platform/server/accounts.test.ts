/*
 * Runs the account routes end to end: one real server is started on a temporary data folder, and
 * the tests talk to it over HTTP. They share that server, its stored accounts and its clock, so
 * time moved forward in one test stays moved for the next, and each test uses e-mail addresses of
 * its own. Sign-up codes are read from the lines the server prints, and time limits are passed by
 * advancing the clock. Some checks go past HTTP and read the data file or the server's account
 * list.
 */
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, it } from "vitest";
import { offerFirstAccounts } from "./accounts-seed";
import { createServer, type PlatformServer } from "./index";

const dataDir = mkdtempSync(join(tmpdir(), "veltrana-accounts-"));
let server: PlatformServer;

beforeAll(async () => {
  server = await createServer({ dataDir });
});
afterAll(async () => {
  await server.close();
  rmSync(dataDir, { recursive: true, force: true });
});

/**
 * Names just the fields that tests read by name; the rest of the JSON still arrives and is checked
 * with `toMatchObject`.
 */
interface Reply {
  status: number;
  token?: string;
  idToken?: string;
  accountID?: string;
}

async function send(method: string, path: string, body?: object, token = ""): Promise<Reply> {
  // English is requested because some tests look for words of the error text.
  const response = await fetch(`${server.origin}/api/native/${path}`, {
    method,
    headers: { "Accept-Language": "en", Authorization: `Bearer ${token}` },
    ...(body && { body: JSON.stringify(body) }),
  });
  // Needs a JSON body: a reply without one, such as a 204, would reject here.
  return { status: response.status, ...((await response.json()) as object) };
}

/**
 * Takes the six digits that end the newest printed line, so read it right after asking for a code;
 * with no such line it gives "".
 */
const sentCode = () => server.lines.at(-1)?.match(/\d{6}$/)?.[0] ?? "";
/**
 * Differs from the real code in every case, even when that happens to be "000000".
 */
const wrong = (code: string) => (code === "000000" ? "111111" : "000000");

/**
 * The reply to the code request is ignored, so a refusal there shows up only in the result of the
 * registration.
 */
async function register(email: string, password = "long enough") {
  await send("POST", "auth/email/send-code", { email, purpose: "register" });
  return send("POST", "auth/email/register", { email, password, code: sentCode(), displayName: "Ana" });
}

it("proves an e-mail by a code that expires, and dies after five wrong tries", async () => {
  const email = "ana@example.com";
  const attempt = (code: string) =>
    send("POST", "auth/email/register", { email, password: "long enough", code });
  await send("POST", "auth/email/send-code", { email, purpose: "register" });
  expect(await send("POST", "auth/email/send-code", { email, purpose: "register" })).toMatchObject({
    status: 429,
  });
  const first = sentCode();
  // One after another, so that all five tries are counted before the right code is sent.
  for (let tries = 0; tries < 5; tries += 1)
    expect(await attempt(wrong(first))).toMatchObject({ status: 400 });
  // A wrong code also gives 400, so the error text is what proves that the code itself is used up.
  expect(await attempt(first)).toMatchObject({
    status: 400,
    error: expect.stringContaining("Send a new one"),
  });

  // Gets past the pause between two codes that gave the 429 above.
  server.clock.advance(61_000);
  await send("POST", "auth/email/send-code", { email, purpose: "register" });
  // Now the code is the right one and untried, so age alone can make it fail.
  server.clock.advance(11 * 60_000);
  expect(await attempt(sentCode())).toMatchObject({ status: 400 });
  expect(await register(email)).toMatchObject({ status: 200, email, emailPasswordEnabled: true });
  expect(await register(email)).toMatchObject({ status: 409 });
});

it("keeps one session on each kind of device, and tells the replaced one why it ended", async () => {
  await register("bia@example.com");
  const signIn = (kind: string) =>
    send("POST", "auth/login", { email: " Bia@example.com", password: "long enough", device: { kind } });
  // The elements are awaited from left to right, which makes the second phone the later sign-in,
  // the one that replaces the first.
  const [phone, tablet, newPhone] = [await signIn("phone"), await signIn("tablet"), await signIn("phone")];
  const check = ({ token }: Reply) => send("GET", "auth/session", undefined, token);
  // The replaced session is marked and not deleted, which is how the server can still give this
  // reason.
  expect(await check(phone)).toMatchObject({ status: 401, error: expect.stringContaining("another device") });
  expect(await check(tablet)).toMatchObject({ status: 200, role: "learner" });
  expect(await check(newPhone)).toMatchObject({ status: 200 });
});

it("slows down who guesses a password, and never stores a secret as it is", async () => {
  const { token } = await register("caio@example.com", "segredo-do-caio");
  const guess = (password: string) => send("POST", "auth/login", { email: "caio@example.com", password });
  for (let tries = 0; tries < 10; tries += 1) expect(await guess("wrong")).toMatchObject({ status: 401 });
  // Even the right password is refused now, so the limit can't be used to learn whether a guess
  // was right.
  expect(await guess("segredo-do-caio")).toMatchObject({ status: 429 });
  server.clock.advance(16 * 60_000);
  expect(await guess("segredo-do-caio")).toMatchObject({ status: 200 });
  const stored = readFileSync(join(dataDir, "state.json"), "utf8");
  // Passwords are kept as a salted scrypt hash and tokens as a SHA-256 hash. Comparing both
  // results at once shows which of the two leaked.
  expect([stored.includes("segredo-do-caio"), stored.includes(String(token))]).toEqual([false, false]);
});

it("confirms a Google sign-in once, links an e-mail to it, and deletes all that belongs to the account", async () => {
  // The two ".." steps climb out of /api/native, so this request reaches
  // /google/accounts/google-1/token.
  const { idToken } = await send("POST", "../../google/accounts/google-1/token");
  const signedIn = await send("POST", "auth/google", { idToken });
  expect(signedIn).toMatchObject({ status: 200, authProvider: "google", emailPasswordEnabled: false });
  expect(await send("POST", "auth/google", { idToken })).toMatchObject({ status: 401 });

  const email = "li@example.com";
  await send("POST", "auth/email/send-code", { email, purpose: "bind" }, signedIn.token);
  const linking = { email, password: "long enough", code: sentCode() };
  const linked = await send("POST", "auth/email/bind", linking, signedIn.token);
  // The same account ID shows that the e-mail joined the Google account and did not open a second
  // one.
  expect(linked).toMatchObject({ status: 200, email, accountID: signedIn.accountID });

  // The word serves as a marker: it is looked for in the data file after the deletion.
  const changes = { favoriteWords: { add: ["casa"], remove: [] } };
  const mutation = { syncProtocol: 2, baseRevision: 0, mutationID: crypto.randomUUID(), changes };
  expect(await send("PUT", "account-state", mutation, linked.token)).toMatchObject({
    success: true,
    conflicts: [],
  });
  expect(await send("DELETE", "account", undefined, linked.token)).toMatchObject({ status: 200 });
  expect(await send("GET", "account-state", undefined, linked.token)).toMatchObject({ status: 401 });
  expect(readFileSync(join(dataDir, "state.json"), "utf8")).not.toContain("casa");
});

it("offers first accounts with the passwords that are set, else with ones that it drew once", async () => {
  const offers = async (settings: Record<string, string>) => {
    const lines: string[] = [];
    await offerFirstAccounts(server, settings, (line) => lines.push(line));
    return lines;
  };
  const signIn = (email: string, password: string) => send("POST", "auth/login", { email, password });
  const drawn = await offers({});
  // The same lines again mean that the drawn passwords were kept between the calls.
  expect(await offers({})).toEqual(drawn);
  for (const line of drawn) {
    // A line of another form yields empty strings, and the sign-in below then fails the test.
    const [, email = "", password = ""] = /: (.+), password (.+)$/.exec(line) ?? [];
    expect(await signIn(email, password)).toMatchObject({ status: 200 });
  }

  const settings = { LEARNER_PASSWORD: "my own choice", REVIEWER_EMAIL: "rita@example.com" };
  // A password that was set must not be printed, unlike a drawn one.
  expect((await offers(settings)).join()).not.toContain("my own choice");
  expect(await signIn("learner@example.com", "my own choice")).toMatchObject({ status: 200 });
  expect(server.accounts.byEmail("rita@example.com")).toBeDefined();
});
