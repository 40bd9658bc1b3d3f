import type { BrowserContext, Page } from "playwright-core";
import { expect, test } from "vitest";
import { videoDictionaryIdentity } from "../app/shared/headword-keys";
import { openApp } from "./support/open-app";
import { press, tapWord } from "./support/words";

const title = (page: Page) => page.locator(".word-page .word-entry-title");

async function search(page: Page, text: string) {
  await page.locator("[data-action=global-search]").first().click();
  await page.locator("#global-search-input").fill(text);
  const rows = page.locator("#global-search-results .word-row-open");
  await rows.first().waitFor();
  return rows;
}

test("of two words opened at once only the second shows, and opening it again changes nothing in it", async () => {
  const { page, server } = await openApp({ language: "english" });
  const rows = await search(page, "pa");
  const words = await rows.evaluateAll((all) => all.map((row) => row.dataset.id ?? ""));
  const [first, second] = words.map((id) => ({ action: "open-word", id }));
  if (!first || !second) throw new Error("The search finds too few words");
  const secondWord = await rows.nth(1).locator("b").innerText();
  const slow = server.faults.hold(`GET api/native/words/${first.id}`);
  await press(page, first, second);
  await title(page).waitFor();
  await slow.arrived;
  slow.release();
  await page.waitForTimeout(300);
  expect(await title(page).innerText()).toBe(secondWord);

  const body = await page.locator(".word-page .word-detail-scroll *").elementHandles();
  const loaded = page.waitForResponse(new RegExp(`words/${second.id}`));
  await press(page, second);
  await loaded;
  await page.waitForTimeout(100);
  const stays = await Promise.all(body.map((part) => part.evaluate((element) => element.isConnected)));
  expect(stays.every(Boolean)).toBe(true);
});

test("a word that only the server has says why it can't open, and opens once it can", async () => {
  const { page, server, back } = await openApp({ language: "english" });
  const rows = await search(page, "cafuné");
  server.faults.fail("GET api/native/words/*", 503, "The server has a rest");
  await rows.first().click();
  await page.getByText("The server has a rest").waitFor();
  server.faults.clear();
  await page.getByRole("button", { name: "Try again" }).click();
  await title(page).waitFor();

  // A word over the page stays open while the page under it is brought up to date.
  await tapWord(page, "casa");
  await page.locator(".dictionary-word-peek .word-entry-title").waitFor();
  expect(await back()).toBe(true);
  expect(await title(page).innerText()).toBe("cafuné");
  expect(await back()).toBe(true);
  expect(await page.locator(".modal").count()).toBe(0);
});

/** Three Portuguese dictionaries: Alfa has the word, Beta hasn't, Gama can't be read until it is repaired. */
async function addDictionaries(context: BrowserContext) {
  const gama = { isBroken: true };
  const { id = "" } = videoDictionaryIdentity("casa", "pt") ?? {};
  const dictionaries = ["Alfa", "Beta", "Gama"].map((displayName) => ({
    id: displayName.toLowerCase(),
    displayName,
    languageTag: "pt",
    status: "published",
    currentRevisionID: "1",
  }));
  const source = (name: string) => ({
    id: `${name}:casa`,
    dictionaryID: name.toLowerCase(),
    dictionaryName: name,
    revisionID: "1",
    definitionHTML: `<p>${name}: edifício para morar</p>`.repeat(30),
  });
  const item = { id, headword: "casa", languageTag: "pt" };
  await context.route(/\/api\/native\/(dictionaries|lexemes\/)/, async (route) => {
    const url = new URL(route.request().url());
    const dictionary = url.searchParams.get("dictionaryID");
    if (url.pathname.endsWith("/dictionaries"))
      return route.fulfill({ json: { items: dictionaries, nextCursor: null } });
    if (url.pathname.endsWith(id))
      return route.fulfill({
        json: { ...item, sources: gama.isBroken ? [source("Alfa")] : [source("Alfa"), source("Gama")] },
      });
    if (dictionary === "gama" && gama.isBroken)
      return route.fulfill({ status: 500, json: { error: "worn" } });
    const isFound = url.searchParams.get("language") === "pt" && dictionary !== "beta";
    return route.fulfill({
      json: { items: isFound ? [item] : [], total: isFound ? 1 : 0, nextCursor: null },
    });
  });
  return gama;
}

test("the other dictionaries of the language join a page without moving or closing anything", async () => {
  let gama = { isBroken: true };
  const { page } = await openApp({
    language: "english",
    before: async (_, context) => {
      gama = await addDictionaries(context);
    },
  });
  await (await search(page, "casa")).first().click();
  const group = (name: string) =>
    page.locator(`.imported-dictionary-source[data-dictionary-group-id=${name}]`);
  const card = (name: string) => page.locator(`[data-related-dictionary-id=${name}]`);
  await card("gama").waitFor();
  expect(await card("beta").innerText()).toContain("No matching entry");
  expect(await card("gama").innerText()).toContain("temporarily unavailable");
  expect(await group("alfa").count()).toBe(1);

  await group("alfa").locator("summary").click();
  // Browsers let frames rest that nobody sees.
  await group("alfa").evaluate((each) => each.scrollIntoView());
  await expect.poll(() => group("alfa").evaluate((each) => each.clientHeight)).toBeGreaterThan(500);
  await card("gama").scrollIntoViewIfNeeded();
  const scroller = page.locator(".word-detail-scroll");
  await scroller.evaluate((area) => area.scrollBy(0, -100));
  const place = await scroller.evaluate((area) => area.scrollTop);
  gama.isBroken = false;
  await card("gama").getByRole("button").dispatchEvent("click");
  await group("gama").waitFor();
  expect(await card("gama").count()).toBe(0);
  expect(await group("alfa").getAttribute("open")).not.toBe(null);
  expect(await group("gama").getAttribute("open")).toBe(null);
  expect(await scroller.evaluate((area) => area.scrollTop)).toBe(place);
});
