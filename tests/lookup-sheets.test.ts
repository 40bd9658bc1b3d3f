/*
 * Checks the sheets that show a looked-up word: how they stack, which scroll position they return
 * to, when playback resumes, and what they say when requests fail. Small helpers read live values
 * from the page, and the tests poll most of them because opening, closing and loading take time.
 * The steps depend on their order: a height or scroll position measured on the first word is
 * compared with what is found after a second word was opened and closed again.
 */
import type { Locator, Page } from "playwright-core";
import { describe, expect, test } from "vitest";
import { shareEpisodes, watch } from "./support/episodes";
import { openApp } from "./support/open-app";
import { tapWord } from "./support/words";

const sheet = (page: Page) => page.locator(".player-word-peek");
const title = (page: Page) => sheet(page).locator(".word-entry-title");
const dialog = (page: Page) => sheet(page).getByRole("dialog");
/**
 * offsetHeight is the layout height, so a transform that slides the sheet does not change the
 * number.
 */
const heightOf = (part: Locator) => part.evaluate((element: HTMLElement) => element.offsetHeight);
const scrollTop = (page: Page) => page.locator(".player-word-peek-scroll").evaluate((area) => area.scrollTop);
/**
 * Comparing the whole list means that exactly one title may exist; a second sheet left in the page
 * would fail here as well as a wrong word.
 */
const shows = (page: Page, word: string) => expect.poll(() => title(page).allInnerTexts()).toEqual([word]);
const plays = async (page: Page) => (await watch(page)).plays;

describe.each([
  ["the shell's player", true],
  ["the page's own player", false],
])("over %s", (_, bridge) => {
  test("words stack, keep their place, and only what played before plays on", async () => {
    const { page, touch } = await openApp({
      size: { width: 390, height: 640 },
      language: "english",
      bridge,
      before: (server) => shareEpisodes(server),
    });
    await page.locator("#media-filtered-grid .media-card", { hasText: "Rua Sete" }).click();
    await page.locator(".episode-open").first().click();
    await expect.poll(() => plays(page), { timeout: 15_000 }).toBe(true);
    const subtitle = (word: string) => page.locator(".subtitle-word", { hasText: word }).first();

    await touch.tap(subtitle("dia"));
    await shows(page, "dia");
    await expect.poll(() => plays(page)).toBe(false);
    const height = await heightOf(dialog(page));
    await touch.drag(title(page), { x: 0, y: -200 });
    const opposite = dialog(page).getByRole("button", { name: "noite" });
    await opposite.scrollIntoViewIfNeeded();
    // The position must be clearly away from the top, otherwise returning to it later would pass
    // even if the sheet had simply started again at 0.
    const place = await scrollTop(page);
    expect(place).toBeGreaterThan(60);

    await touch.tap(opposite);
    await shows(page, "noite");
    expect(await scrollTop(page)).toBe(0);
    expect(await heightOf(dialog(page))).toBe(height);
    await page.getByRole("button", { name: "Close" }).click();
    await shows(page, "dia");
    await expect.poll(() => scrollTop(page)).toBe(place);
    // Closing the upper sheet uncovers the first one, so the video must still be paused; it
    // resumes only when Escape closes the last sheet.
    expect(await plays(page)).toBe(false);

    await page.keyboard.press("Escape");
    await expect.poll(() => plays(page)).toBe(true);
    expect(await sheet(page).count()).toBe(0);

    // Pauses by hand before the word is opened. Closing the sheet must then leave the video
    // paused, the opposite of the case above.
    await page.locator(".player-page").press("Space");
    await expect.poll(() => plays(page)).toBe(false);
    await touch.tap(subtitle("dia"));
    await shows(page, "dia");
    // Beside the sheet a tap leaves it.
    await touch.tap({ x: 195, y: 60 });
    await expect.poll(() => sheet(page).count()).toBe(0);
    // Leaves time for a mistaken resume to happen; checking at once could pass too early.
    await page.waitForTimeout(300);
    expect(await plays(page)).toBe(false);
  });
});

test("a definition that loads late still returns to the place where it was read", async () => {
  const { page, back } = await openApp({ size: { width: 390, height: 560 }, language: "english" });
  await tapWord(page, "water", "en");
  const definition = page.frameLocator(".imported-dictionary-frame").first();
  await definition.getByText("flowers").waitFor();
  // The browser limits 9999 to the furthest possible position, so the real one is read back
  // afterwards.
  await page.locator(".player-word-peek-scroll").evaluate((area) => area.scrollTo(0, 9999));
  const place = await scrollTop(page);
  expect(place).toBeGreaterThan(100);
  await definition.getByText("flowers").click();
  await shows(page, "flower");
  expect(await back()).toBe(true);
  await shows(page, "water");
  await expect.poll(() => scrollTop(page)).toBe(place);
  expect(await back()).toBe(true);
  expect(await sheet(page).count()).toBe(0);
});

test("without the server, words of the dictionaries say what is wrong and open once it is back", async () => {
  const { page, server } = await openApp({ language: "english" });
  await tapWord(page, "casa");
  await shows(page, "casa");
  // Cut only after the first word is open. The next word still opens without these requests, while
  // the English one has to report the network.
  server.faults.cut("api/native/*");
  await tapWord(page, "pão");
  await shows(page, "pão");
  await tapWord(page, "bread", "en");
  await dialog(page).getByText("Check your network").waitFor();
  server.faults.clear();
  await page.getByRole("button", { name: "Try again" }).click();
  await shows(page, "bread");
});
