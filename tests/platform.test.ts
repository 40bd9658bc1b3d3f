/*
 * Opens the app with the bridge in English, then on a second server as a plain page with no stored
 * language, where Chinese texts are expected under the zh-CN locale.
 */
import { expect, test } from "vitest";
import { openApp } from "./support/open-app";

test("the app starts with and without the bridge, signed in and signed out", async () => {
  const { page, back, screenshot } = await openApp({ language: "english", account: "learner" });
  await expect.poll(() => page.locator("nav").innerText()).toContain("Words");
  expect(await page.evaluate(() => window.AndroidBridge?.secureGet?.("access-token"))).not.toBe("");
  expect(await back()).toBe(false);
  await screenshot("start");

  // Without the bridge, openApp starts signed out and fills in the form.
  const plain = await openApp({ bridge: false, size: "tablet", account: "learner" });
  await expect.poll(() => plain.page.locator("nav").innerText()).toContain("单词");
  expect(await plain.page.evaluate(() => "AndroidBridge" in window)).toBe(false);
  expect(await plain.page.locator("h1").innerText()).toBe("视频");
});
