/*
 * Drives the analytics queue through a stubbed native bridge and fake timers, and looks at the
 * number of events in each request. The helper signs somebody in before it hands out the module,
 * because events are dropped without a session and a secure token.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";

const batches: number[] = [];

async function signedIn() {
  // The queue, its timer and the reported impressions are module variables, so each test needs
  // freshly loaded modules.
  vi.resetModules();
  batches.length = 0;
  vi.stubGlobal("AndroidBridge", {
    apiRequest: (id: string, _path: string, _method: string, body: string) => {
      batches.push(JSON.parse(body).events.length);
      // The answer function is declared further down, but it exists by the time a request is sent.
      setTimeout(() => answer(id), 10);
    },
  });
  const { resolveApi } = await import("./api");
  const answer = (id: string) => resolveApi(id, 204, "");
  const { accountPort } = await import("./connections");
  const { connectPort } = await import("./ports");
  connectPort(accountPort, { hasSecureToken: () => true });
  const { replaceSession } = await import("./account-context");
  replaceSession({ email: "ana@example.com" } as Parameters<typeof replaceSession>[0]);
  return import("./analytics");
}

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("sends at 20 events, and the rest when the request is done", async () => {
  const { trackAnalytics } = await signedIn();
  for (let count = 0; count < 25; count++) trackAnalytics("tab_view");
  expect(batches).toEqual([20]);
  // The answer takes 10 ms and the follow-up waits another 250, so the last 5 events leave at 260
  // ms. That replaces the 1000 ms timer which event 21 had set.
  await vi.advanceTimersByTimeAsync(259);
  expect(batches).toEqual([20]);
  await vi.advanceTimersByTimeAsync(1);
  expect(batches).toEqual([20, 5]);
});

it("reports a card once, until somebody else signs in", async () => {
  const { trackImpression, resetAnalytics } = await signedIn();
  trackImpression("r1", "podcast_card");
  trackImpression("r1", "podcast_card");
  await vi.advanceTimersByTimeAsync(1000);
  // The reset clears the remembered impressions as well as the queue, so the same card counts
  // again for the next account.
  resetAnalytics();
  trackImpression("r1", "podcast_card");
  await vi.advanceTimersByTimeAsync(1000);
  expect(batches).toEqual([1, 1]);
});
