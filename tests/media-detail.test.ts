/*
 * Tests the page of a title, from choosing a level, season or language to saving, blocking an
 * uploader and asking for more episodes, and also the global search that leads there. Each test
 * opens an app with its own sample catalog, or with resources shared in the before hook, and then
 * reads the result from the page. Where a request's timing matters, the server holds the reply
 * until the test releases it. Elements are marked with a property or counted by an observer to
 * show that they were not drawn again.
 */
import type { Page } from "playwright-core";
import { describe, expect, test } from "vitest";
import { catalogSection } from "../platform/server/catalog";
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
      // Four resources come from indexes 0 to 3: season 1 at A1, season 1 at B1, season 2 at A1,
      // season 2 at B1. The shift gives 1 + (2 >> 1) = 2 for index 2. Index 4, the English
      // version, is left out here.
      before: (server) => shareResources(server, 4, twoByTwo),
    });
    await touch.tap(card(page, "Rua Sete"));
    await expect.poll(() => meta(page)).toBe("Brazilian Portuguese · A1 · Season 1 · 1 episode");

    const choose = async (menu: string, choice: string) => {
      // The menu has to be opened first, because the choice is tapped inside its popover.
      await touch.tap(page.locator(`[data-action="toggle-media-${menu}-menu"]`));
      await touch.tap(page.locator(`.media-${menu}-popover button`, { hasText: choice }));
    };
    await choose("level", "B1");
    await expect.poll(() => meta(page)).toContain("B1 · Season 1");
    await choose("season", "S2");
    await expect.poll(() => meta(page)).toContain("B1 · Season 2");
    await choose("level", "A1");
    await expect.poll(() => meta(page)).toContain("A1 · Season 2");
    // The focus must still be on the chosen level after the page has changed, so that keyboard use
    // can go on from there.
    expect(await page.evaluate(() => document.activeElement?.textContent?.trim())).toBe("A1");
    // Season 2 at A1 is index 2, which shows that the episodes followed the choice and not just
    // the line above them.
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
    // With English chosen on the home, only the version of index 4 applies. It has one level and
    // one season, so there is nothing to choose from and no popover.
    expect(await page.locator(".media-popover").count()).toBe(0);
    await back();

    await page.locator('[data-action="global-search"]').click();
    await page.locator("#global-search-input").fill("rua se");
    await page.locator("#global-search-results .media-card").click();
    await expect.poll(() => meta(page)).toContain("Brazilian Portuguese");
    // Opened from the search, the title also offers C1, which only its English version has,
    // although the page starts in Brazilian Portuguese.
    expect(await page.locator(".media-level-popover button").allInnerTexts()).toEqual(["A1", "B1", "C1"]);
  });
});

test("the search follows an input method once, when the text is done", async () => {
  const { page, compose } = await openApp();
  await page.locator('[data-action="global-search"]').click();
  const results = page.locator("#global-search-results");
  // Waits for the first hint to be drawn before the observer starts, so that this drawing is not
  // counted.
  await expect.poll(() => results.innerText()).toContain("输入标题");
  await page.evaluate(() => {
    const host = document.querySelector("#global-search-results") as HTMLElement;
    host.dataset.changes = "0";
    // The callback runs once for a batch of changes, so replacing several results in one go counts
    // as one. With childList alone, only direct children of the results count, not changes deeper
    // inside.
    new MutationObserver(() => {
      host.dataset.changes = String(Number(host.dataset.changes) + 1);
    }).observe(host, { childList: true });
  });
  // Composed text goes to the focused element, so the field must have the focus before composing
  // begins.
  await expect.poll(() => page.evaluate(() => document.activeElement?.id)).toBe("global-search-input");
  await compose("m", "mian", "mian bao", "面包");
  await expect.poll(() => results.innerText()).toContain("Padaria da Esquina");
  // Gives a second, late drawing time to happen; without the wait a count of 1 would prove little.
  await page.waitForTimeout(200);
  expect(await results.getAttribute("data-changes")).toBe("1");
});

describe("a signed-in learner", () => {
  test("saves an episode and the title without losing place or picture", async () => {
    const { page } = await openApp({
      language: "english",
      account: "learner",
      // One title with thirty episodes makes the list long enough to scroll, so that a lost
      // position can be noticed at the twenty-first star.
      before: (server) =>
        shareResources(server, 1, () => ({
          title: "Rua Sete",
          videoFileNames: Array.from({ length: 30 }, (_, index) => `Episode of ${index}`),
        })),
    });
    await card(page, "Rua Sete").click();
    const cover = page.locator(".media-detail-cover img");
    // The mark is set only after the cover's key names the 1280 size, so that the change to that
    // picture is not mistaken for a redraw.
    await expect.poll(() => cover.getAttribute("data-cover-key")).toContain("thumb:1280");
    // The property lives on this one element and not in the markup. An element created in its
    // place would lack it, even with the same attributes.
    await cover.evaluate((image) => Object.assign(image, { marked: true }));
    const star = page.locator(".episode-favorite").nth(20);
    await star.scrollIntoViewIfNeeded();
    const scroll = () => page.locator(".media-detail-scroll").evaluate((element) => element.scrollTop);
    const top = await scroll();

    await star.click();
    await expect.poll(() => star.getAttribute("aria-pressed")).toBe("true");
    // Read after the star has changed, so a redraw caused by saving would already have moved the
    // list.
    expect(await scroll()).toBe(top);
    expect(await star.evaluate((element) => element === document.activeElement)).toBe(true);
    await page.locator(".media-favorite-button").click();
    await expect.poll(() => page.locator(".media-favorite-button").getAttribute("aria-pressed")).toBe("true");
    expect(await cover.evaluate((image) => "marked" in image)).toBe(true);
  });

  test("blocks an uploader for good, also when an older catalog is still on its way", async () => {
    const { page, server } = await openApp({ language: "english", account: "learner" });
    await expect.poll(() => card(page, "Flat Twelve").count()).toBe(1);
    // The hold has to be in place before the reload, and its arrival is awaited, so that the
    // catalog request is under way before the block. The title is opened while that reply is still
    // missing.
    const held = server.faults.hold("GET api/native/shared-resources");
    await page.reload();
    await held.arrived;
    await card(page, "Flat Twelve").click();
    await page.locator('[data-action="toggle-media-more"]').click();
    await page.locator('[data-action="request-block-uploader"]').click();
    await page.locator('[data-action="confirm-block-uploader"]').click();
    await expect.poll(() => card(page, "Flat Twelve").count()).toBe(0);
    // Released after the block, the reply belongs to a request sent before it. It must not bring
    // the blocked title back.
    held.release();
    await expect.poll(() => page.locator("#media-filtered-count").innerText()).toBe("5 resources");
    // The right count could be shown briefly and then be replaced, so the title is looked for once
    // more after half a second.
    await page.waitForTimeout(500);
    expect(await card(page, "Flat Twelve").count()).toBe(0);
  });

  test("asks for more episodes once, and a guest is asked to sign in first", async () => {
    const { page, server } = await openApp({ language: "english", account: "learner" });
    await card(page, "Flat Twelve").click();
    await page.locator(".media-update-request-button").click();
    await expect.poll(() => page.locator(".modal h2").innerText()).toBe("Update request sent");
    await page.getByRole("button", { name: "OK" }).click();
    // Opening the title again shows whether the request is remembered beyond the moment it was
    // sent.
    await card(page, "Flat Twelve").click();
    expect(await page.locator(".media-update-request-button").innerText()).toBe("Requested");
    // Reads the server's store directly, because the label in the page would not show whether a
    // request was stored twice.
    expect(catalogSection(server.store).updateRequests).toHaveLength(1);

    // The guest's app uses the same server, whose list already holds the learner's request. A
    // length of 1 at the end therefore means that the guest added nothing.
    const guest = await openApp({ language: "english", server });
    await card(guest.page, "Flat Twelve").click();
    await guest.page.locator(".media-update-request-button").click();
    await expect.poll(() => guest.page.locator(".auth-sheet").count()).toBe(1);
    expect(catalogSection(server.store).updateRequests).toHaveLength(1);
  });
});
