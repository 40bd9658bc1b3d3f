/*
 * Takes pictures of the word search, a word's page and the sheets that open over a page or the
 * player. The helpers lead from the start of the app to a word, wait for its content and then
 * pause, so that the picture shows a settled screen.
 */
import type { Page } from "playwright-core";
import type { App } from "../support/open-app";
import { picture } from "./picture";

async function openWord(page: Page, word: string) {
  await page.locator("[data-action=global-search]").first().click();
  await page.locator("#global-search-input").fill(word);
  await page.locator("#global-search-results .word-row-open").first().click();
  // The entry's content arrives after the page itself, so it is awaited before the pause starts.
  await page.locator(".word-page .notion").waitFor();
  await page.waitForTimeout(600);
}

picture("word search", {}, async ({ page }) => {
  await page.locator("[data-action=global-search]").first().click();
  await page.locator("#global-search-input").fill("pad");
  await page.locator("#global-search-results .word-row-open").first().waitFor();
});

picture("word page", {}, ({ page }) => openWord(page, "padaria"));

picture("word sheet", {}, async ({ page }) => {
  await openWord(page, "padaria");
  // Counting starts at 0, so this opens the fourth linked word of the entry, which must have at
  // least that many.
  await page.locator(".word-page .notion .inline-word-lookup").nth(3).click();
  await page.locator(".dictionary-word-peek .notion").waitFor();
  await page.waitForTimeout(600);
});

/** Plays a title of the sample catalog into a sentence and looks one of its words up. */
const lookUpOver =
  (title: string) =>
  async ({ page }: App) => {
    await page.locator("#media-filtered-grid .media-card", { hasText: title }).click();
    await page.locator(".episode-open").first().click();
    await page.locator(".player-transcript-row").nth(2).locator("button").first().click();
    await page.waitForTimeout(600);
    // The active line exists once playing has reached a sentence, which is why a row of the
    // transcript is pressed first.
    await page.locator(".active-line .subtitle-word").last().click();
    await page.locator(".player-word-peek .word-entry-title").waitFor();
    await page.waitForTimeout(600);
  };

picture("word over the player", { language: "chinese" }, lookUpOver("Malas Trocadas"));
picture("dictionary word over the player", { language: "portugueseBR" }, lookUpOver("Flat Twelve"));
