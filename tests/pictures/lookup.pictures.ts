import type { Page } from "playwright-core";
import { picture } from "./picture";

async function openWord(page: Page, word: string) {
  await page.locator("[data-action=global-search]").first().click();
  await page.locator("#global-search-input").fill(word);
  await page.locator("#global-search-results .word-row-open").first().click();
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
  await page.locator(".word-page .notion .inline-word-lookup").nth(3).click();
  await page.locator(".dictionary-word-peek .notion").waitFor();
  await page.waitForTimeout(600);
});

picture("word over the player", { account: "learner" }, async ({ page }) => {
  await page.locator("#app [data-action=open-media]").first().click();
  await page.locator("[data-action=play-episode]").first().click();
  await page.locator(".player-page .subtitle-word").nth(2).click();
  await page.locator(".player-word-peek .notion").waitFor();
  await page.waitForTimeout(600);
});
