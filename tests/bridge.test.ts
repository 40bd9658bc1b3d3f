import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { openApp } from "./support/open-app";

/** Sends one authenticated request through the bridge; gives what happened in its order. */
function request(page: Page): Promise<unknown[]> {
  return page.evaluate(
    () =>
      new Promise((resolve) => {
        const native = (window as unknown as { VeltranaNative: Record<string, unknown> }).VeltranaNative;
        const order: unknown[] = [];
        native.resolveApi = (id: string, status: number, body: string) => {
          if (id !== "mine") return;
          order.push(status, body);
          resolve(order);
        };
        window.AndroidBridge?.apiRequest?.("mine", "api/native/auth/session", "GET", "", true);
        order.push("called");
      }),
  );
}

test("the bridge adds the token, and answers in a later task, also when the server is gone", async () => {
  const { page, server } = await openApp({ account: "learner" });
  expect(await request(page)).toEqual(["called", 200, expect.stringContaining("accountID")]);
  server.faults.cut("api/native/auth/session");
  expect(await request(page)).toEqual(["called", 0, ""]);
});

test("what the secure storage keeps outlives a reload and stays out of the page's own storage", async () => {
  const { page } = await openApp();
  const token = () => page.evaluate(() => window.AndroidBridge?.secureGet?.("access-token"));
  await page.evaluate(() => window.AndroidBridge?.secureSet?.("access-token", "a b;c=d"));
  await page.reload();
  expect(await token()).toBe("a b;c=d");
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain("a b");
  await page.evaluate(() => window.AndroidBridge?.secureSet?.("access-token", ""));
  await page.reload();
  expect(await token()).toBe("");
});

test("a test can hold answers, and take or break single operations", async () => {
  const { page } = await openApp({
    bridge: { held: ["resolveApi"], without: ["coverImageURL"], broken: ["deviceId"] },
  });
  let answered = false;
  const reply = request(page).then((answer) => {
    answered = true;
    return answer;
  });
  const bridge = await page.evaluate(() => {
    const { AndroidBridge } = window;
    let failure = "";
    try {
      AndroidBridge?.deviceId?.();
    } catch (error) {
      failure = String(error);
    }
    return { cover: typeof AndroidBridge?.coverImageURL, failure };
  });
  expect(bridge).toEqual({ cover: "undefined", failure: expect.stringContaining("out of order") });
  // The server has answered by now; only the bridge keeps the reply.
  await page.waitForLoadState("networkidle");
  expect(answered).toBe(false);
  await page.evaluate(() => window.__bridge?.release("resolveApi"));
  expect(await reply).toEqual(["called", 401, expect.any(String)]);
});
