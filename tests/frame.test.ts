import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { openApp } from "./support/open-app";

const KEYS = [
  "tab language session favoriteMedia favoriteWords history sharedResources userResources blockedUsers",
  "wordStudyMemory wordSpokenAccent wordLanguageTag mediaLoadedAt mediaCacheVersion mediaLoadedContext",
  "mediaLoadedOwnerID resourceTab signedImageURLs.v1 playerPreferences.v1 accountSync.v2.owners",
]
  .join(" ")
  .split(" ")
  .map((name) => `veltrana.${name}`);

const activeTab = (page: Page) => page.locator("#bottom-nav .active").getAttribute("data-tab");
const openTab = (page: Page, tab: string) => page.locator(`#bottom-nav [data-tab=${tab}]`).click();

test.each(["[{]", "null", "0", '{"a":1}', '"x"'])(
  "starts with every stored value damaged: %s",
  async (damage) => {
    const storage = Object.fromEntries(KEYS.map((key) => [key, damage]));
    const { page, server } = await openApp({ storage, before: (server) => server.faults.cut("*api/*") });
    await expect.poll(() => page.locator("#app h1").count()).toBe(1);
    server.faults.clear();
    await openTab(page, "video");
    await expect.poll(() => page.locator("#app [data-action=open-media]").count()).toBeGreaterThan(0);
  },
);

test("works with a store that keeps nothing, and says so once", async () => {
  const { page } = await openApp({
    before: (_server, context) =>
      context.addInitScript(() => {
        Storage.prototype.setItem = () => {
          throw new DOMException("full", "QuotaExceededError");
        };
      }),
  });
  await openTab(page, "profile");
  await expect.poll(() => page.locator("#toast.show").innerText()).toContain("存储空间已满");
  expect(await activeTab(page)).toBe("profile");
  await page.evaluate(() => document.querySelector("#toast")?.classList.remove("show"));
  await openTab(page, "video");
  expect(await activeTab(page)).toBe("video");
  expect(await page.locator("#toast.show").count()).toBe(0);
});

test("Back closes one layer at a time, and then leaves the key to the shell", async () => {
  const { page, back } = await openApp();
  await page.locator("[data-action=global-search]").click();
  await expect.poll(() => page.locator(".modal").count()).toBe(1);
  expect(await back()).toBe(true);
  expect(await page.locator(".modal").count()).toBe(0);
  expect(await back()).toBe(false);
});

test("pressing the open tab closes what lies above it", async () => {
  const { page } = await openApp();
  await page.locator("#app [data-action=open-media]").first().click();
  await expect.poll(() => page.locator(".media-page").count()).toBe(1);
  await openTab(page, "video");
  expect(await page.locator(".modal").count()).toBe(0);
  expect(await activeTab(page)).toBe("video");
});

test("a reply that arrives under the finger waits until the finger has done its work", async () => {
  let release = () => {};
  const { page, touch } = await openApp({
    before: (server) => {
      release = server.faults.hold("GET api/native/shared-resources").release;
    },
  });
  await expect.poll(() => page.locator("#app h1").count()).toBe(1);
  await page.evaluate(() => {
    const page = document.querySelector("#app") as HTMLElement & { changes: number };
    page.changes = 0;
    new MutationObserver(() => page.changes++).observe(page, { childList: true, subtree: true });
  });
  const changes = () =>
    page.evaluate(() => (document.querySelector("#app") as unknown as { changes: number }).changes);
  await touch.down({ x: 200, y: 400 });
  release();
  await page.waitForTimeout(500);
  expect(await changes()).toBe(0);
  await touch.up();
  await expect.poll(changes).toBeGreaterThan(0);
  await expect.poll(() => page.locator("#app [data-action=open-media]").count()).toBeGreaterThan(0);
});

test("dragging a row of chips never presses the chip under the finger; a tap does", async () => {
  const { page, touch } = await openApp();
  const chips = page.locator("#app .category-tabs [data-action=media-category]");
  await expect.poll(() => chips.count()).toBeGreaterThan(5);
  await touch.drag(chips.nth(3), { x: -120, y: 2 });
  await page.waitForTimeout(100);
  expect(await chips.first().getAttribute("class")).toContain("active");
  await touch.tap(chips.nth(2));
  await expect.poll(() => chips.nth(2).getAttribute("class")).toContain("active");
});

test("the regular account check leaves the page alone", async () => {
  const { page } = await openApp({
    account: "learner",
    before: (_server, context) => context.clock.install(),
  });
  await expect.poll(() => page.locator("#app [data-action=open-media]").count()).toBeGreaterThan(4);
  await page.clock.runFor(3000);
  await page.evaluate(() => {
    window.scrollTo(0, 300);
    document.querySelector("#app")?.firstElementChild?.setAttribute("data-same", "");
  });
  await page.clock.runFor(60_000);
  expect(await page.evaluate(() => window.scrollY)).toBe(300);
  expect(await page.locator("#app > [data-same]").count()).toBe(1);
});

test("the four languages reach the navigation and the page's language", async () => {
  for (const [language, words, lang] of [
    ["chinese", "单词", "zh-Hans"],
    ["english", "Words", "en"],
    ["portugueseBR", "Palavras", "pt-BR"],
    ["portuguesePT", "Palavras", "pt-PT"],
  ] as const) {
    const { page } = await openApp({ language });
    await expect.poll(() => page.locator("[data-i18n=words]").innerText()).toBe(words);
    expect(await page.evaluate(() => document.documentElement.lang)).toBe(lang);
  }
});

test("at a keyboard, Escape goes back, and the focus stays where the learner was", async () => {
  const { page } = await openApp();
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute("data-id") ?? "");
  const cards = page.locator("#app .media-grid [data-action=open-media]");
  await cards.nth(2).focus();
  const id = await focused();
  await page.keyboard.press("Enter");
  await page.waitForSelector(".media-page");
  // The tab is drawn anew under the page.
  await page.evaluate(() => {
    const button = Object.assign(document.createElement("button"), { hidden: true });
    button.dataset.action = "render-tab";
    document.body.append(button);
    button.click();
  });
  await page.keyboard.press("Escape");
  expect(await page.locator(".modal").count()).toBe(0);
  expect(await focused()).toBe(id);

  await openTab(page, "profile");
  await page.locator("[data-action=set-language][data-value=english]").press("Enter");
  await expect.poll(() => page.locator("#app h1").innerText()).toBe("My learning");
  expect(await page.evaluate(() => document.activeElement?.textContent?.trim())).toBe("English");
});

test("a keyboard that composes every word, as Android's do, searches while the learner types", async () => {
  const { page, context } = await openApp({
    before: (_, context) =>
      context.addInitScript(() => {
        Object.defineProperty(navigator, "userAgent", { value: "Mozilla/5.0 (Linux; Android 14)" });
      }),
  });
  await page.locator("[data-action=global-search]").click();
  await page.waitForSelector("#global-search-input:focus");
  const keyboard = await context.newCDPSession(page);
  await keyboard.send("Input.imeSetComposition", { text: "Malas", selectionStart: 5, selectionEnd: 5 });
  await expect.poll(() => page.locator(".modal [data-action=open-media]").count()).toBe(1);
});
