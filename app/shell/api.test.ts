/*
 * Exercises requests through a stubbed native shell that never answers by itself: a test starts a
 * request and then settles it with a status and a raw body. The cases cover how bodies are parsed,
 * which text a failure carries, what happens to replies after an account change, when a 401 ends
 * the session, and the timeout. Fake timers let 125 seconds pass at once.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";

/** Every test loads the page's modules anew, with a native shell whose answers it holds in its hand. */
async function openShell() {
  // Waiting requests and the account generation are module variables. Tests must use the functions
  // returned here, since a static import would belong to another instance of the modules.
  vi.resetModules();
  const requests: { id: string; path: string; body: string; auth: boolean }[] = [];
  vi.stubGlobal("AndroidBridge", {
    apiRequest: (id: string, path: string, _method: string, body: string, auth: boolean) =>
      requests.push({ id, path, body, auth }),
  });
  const { api, resolveApi } = await import("./api");
  const context = await import("./account-context");
  const { accountPort } = await import("./connections");
  const { connectPort } = await import("./ports");
  const expired = vi.fn();
  connectPort(accountPort, { sessionExpired: expired });
  const session = { email: "ana@example.com" } as NonNullable<
    ReturnType<typeof context.accountContext>["session"]
  >;
  // A session must exist, because a 401 is reported only while somebody is signed in.
  context.replaceSession(session);
  // Answers the latest request, so a test with two settles the first before it starts the second.
  const answer = (status: number, body: string) => resolveApi(requests.at(-1)?.id ?? "", status, body);
  return { api, answer, requests, expired, ...context };
}

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it.each([
  [200, '{"items":[]}', { items: [] }],
  [204, "", undefined],
  [200, "plain", "plain"],
])("resolves with the body of a reply with status %i", async (status, body, result) => {
  const { api, answer } = await openShell();
  const reply = api("api/native/x");
  answer(status, body);
  await expect(reply).resolves.toEqual(result);
});

// The rows follow the order of preference: the error field, the message field, the raw body, then
// a general text. A certificate failure with status 0 gets its own advice instead of the shell's
// code.
it.each([
  [500, '{"error":"E","message":"M"}', "E"],
  [500, '{"message":"M"}', "M"],
  [502, "<html>", "<html>"],
  [503, "", "网络请求失败"],
  [0, "API_CERTIFICATE_UNTRUSTED", "无法验证安全连接，请尝试切换网络后重试。"],
])("rejects status %i and body %j with the text for the learner", async (status, body, message) => {
  const { api, answer } = await openShell();
  const reply = api("api/native/x");
  answer(status, body);
  await expect(reply).rejects.toMatchObject({ message, status });
});

it("drops a reply for an account that signed out meanwhile, and lets open requests finish", async () => {
  const { api, answer, replaceSession, isStaleSession, expired } = await openShell();
  const own = api("api/native/x", { auth: true });
  replaceSession(undefined);
  // The account check comes before the status is looked at, so this 401 is reported as stale and
  // doesn't end a session.
  answer(401, "");
  expect(isStaleSession(await own.catch((error: unknown) => error))).toBe(true);
  expect(expired).not.toHaveBeenCalled();
  const open = api("api/native/y");
  // The session is undefined before and after, yet the generation still rises; the request
  // resolves because it was sent without authentication.
  replaceSession(undefined);
  answer(200, "1");
  await expect(open).resolves.toBe(1);
});

it("ends the session on a 401 only where the request was authenticated", async () => {
  const { api, answer, expired } = await openShell();
  const open = api("api/native/x");
  answer(401, '{"error":"no"}');
  await expect(open).rejects.toMatchObject({ status: 401 });
  expect(expired).not.toHaveBeenCalled();
  const own = api("api/native/x", { auth: true });
  answer(401, '{"error":"Signed in elsewhere"}');
  await expect(own).rejects.toMatchObject({ status: 401 });
  expect(expired).toHaveBeenCalledExactlyOnceWith("Signed in elsewhere");
});

it("gives up after 125 seconds and ignores the late answer", async () => {
  const { api, answer } = await openShell();
  // The handler is attached before the clock moves, so the rejection is never unhandled.
  const reply = api("api/native/x").catch((error: Error) => error.message);
  vi.advanceTimersByTime(125_000);
  expect(await reply).toBe("请求超时");
  // The timeout has removed the request from the map, so the late answer finds nothing to settle.
  expect(() => answer(200, "{}")).not.toThrow();
});
