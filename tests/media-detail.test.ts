import type { Page } from "playwright-core";
import { describe, expect, test } from "vitest";
import { shareResources } from "./support/catalog";
import { openApp } from "./support/open-app";

const card = (page: Page, title: string) =>
  page.locator("#media-filtered-grid .media-card", { hasText: title });
const meta = (page: Page) => page.locator(".media-detail-meta").innerText();

/** Two seasons, each at two levels, and a version in another language. */
const twoByTwo = (index: number) => ({
  title: "Rua Sete",
  isMultiSeason: true,
  seasonNumber: index < 4 ? 1 + (index >> 1) : 1,
  levels: index === 4 ? ["C1"] : [index % 2 ? "B1" : "A1"],
  mediaLanguages: index === 4 ? ["EN"] : ["BR"],
  videoFileNames: [`Episode of ${index}`],
});

describe("the page of a title", () => {
  test("leads through levels and seasons, each keeping the other where it can", async () => {
    const { page, touch } = await openApp({
      language: "english",
      before: (server) => shareResources(server, 4, twoByTwo),
    });
    await touch.tap(card(page, "Rua Sete"));
    await expect.poll(() => meta(page)).toBe("Brazilian Portuguese · A1 · Season 1 · 1 episodes");

    const choose = async (menu: string, choice: string) => {
      await touch.tap(page.locator(`[data-action="toggle-media-${menu}-menu"]`));
      await touch.tap(page.locator(`.media-${menu}-popover button`, { hasText: choice }));
    };
    await choose("level", "B1");
    await expect.poll(() => meta(page)).toContain("B1 · Season 1");
    await choose("season", "S2");
    await expect.poll(() => meta(page)).toContain("B1 · Season 2");
    await choose("level", "A1");
    await expect.poll(() => meta(page)).toContain("A1 · Season 2");
    expect(await page.locator(".episode-open").innerText()).toContain("Episode of 2");
  });

  test("offers the home's language from the home, and every language from the search", async () => {
    const { page, back } = await openApp({
      language: "english",
      before: (server) => shareResources(server, 5, twoByTwo),
    });
    await page.locator('[data-action="media-accent"][data-value="EN"]').click();
    await card(page, "Rua Sete").click();
    await expect.poll(() => meta(page)).toContain("English · C1");
    expect(await page.locator(".media-popover").count()).toBe(0);
    await back();

    await page.locator('[data-action="global-search"]').click();
    await page.locator("#global-search-input").fill("rua se");
    await page.locator("#global-search-results .media-card").click();
    await expect.poll(() => meta(page)).toContain("Brazilian Portuguese");
    expect(await page.locator(".media-level-popover button").allInnerTexts()).toEqual(["A1", "B1", "C1"]);
  });
});

test("the search follows an input method once, when the text is done", async () => {
  const { page, compose } = await openApp();
  await page.locator('[data-action="global-search"]').click();
  const results = page.locator("#global-search-results");
  await expect.poll(() => results.innerText()).toContain("输入标题");
  await page.evaluate(() => {
    const host = document.querySelector("#global-search-results") as HTMLElement;
    host.dataset.changes = "0";
    new MutationObserver(() => {
      host.dataset.changes = String(Number(host.dataset.changes) + 1);
    }).observe(host, { childList: true });
  });
  await expect.poll(() => page.evaluate(() => document.activeElement?.id)).toBe("global-search-input");
  await compose("m", "mian", "mian bao", "面包");
  await expect.poll(() => results.innerText()).toContain("Padaria da Esquina");
  await page.waitForTimeout(200);
  expect(await results.getAttribute("data-changes")).toBe("1");
});
