/*
 * Tests the home of videos and podcasts: its filters and search, its growing grid, its covers and
 * what it shows when the server fails. Covers are marked with a property on the element, and the
 * marks are looked for again after filtering, refreshing or leaving the tab, which tells a kept
 * picture from a new one. Several tests share resources at C2 so that one chip narrows the grid to
 * a known number. Waiting for that number comes before marking or comparing, since the page
 * changes some time after a tap.
 */
import type { Page } from "playwright-core";
import { describe, expect, test } from "vitest";
import { shareResources } from "./support/catalog";
import { openApp } from "./support/open-app";

/**
 * Counts visible cards only, so one that stays in the page but is hidden is not taken for a
 * result.
 */
const cards = (page: Page) => page.locator("#media-filtered-grid .media-card:visible");
const chip = (page: Page, action: string, value: string) =>
  page.locator(`[data-action="${action}"][data-value="${value}"]`);

/** By then a filter that was tapped before has taken effect. */
const nextFrame = (page: Page) =>
  page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))));

/** Marks every painted cover, so that a new element in its place is found out. */
async function markCovers(page: Page): Promise<void> {
  // Runs again on each poll, so a cover that was still loading gets its mark in a later round.
  // naturalWidth stays 0 until a picture has loaded. The check on the length is needed because
  // every() is true for an empty list.
  const painted = () =>
    page.evaluate(() => {
      const images = [...document.querySelectorAll<HTMLImageElement>("#app img[data-cover-key]")];
      for (const image of images) Object.assign(image, { marked: image.naturalWidth > 0 });
      return images.length > 0 && images.every((image) => image.naturalWidth > 0);
    });
  await expect.poll(painted).toBe(true);
}

/**
 * Also true when there are no covers at all, so the cards should be counted first where that could
 * happen.
 */
const allCoversAreMarked = (page: Page) =>
  page.evaluate(() =>
    [...document.querySelectorAll("#app img[data-cover-key]")].every(
      (image) => (image as { marked?: boolean }).marked === true,
    ),
  );

describe("a painted cover", () => {
  test("stays the same picture through filters, newly signed links and a trip to another tab", async () => {
    const { page, server, touch } = await openApp({
      size: "tablet",
      before: (server) => shareResources(server, 5, () => ({ levels: ["C2"] })),
    });
    await chip(page, "media-level", "C2").click();
    await expect.poll(() => cards(page).count()).toBe(5);
    await chip(page, "media-category", "教学").click();
    await markCovers(page);

    // Empties the grid, so that the covers have to come back from outside the visible results when
    // the earlier category is chosen again.
    await chip(page, "media-category", "新闻").click();
    await expect.poll(() => cards(page).count()).toBe(0);
    await chip(page, "media-category", "教学").click();
    await expect.poll(() => cards(page).count()).toBe(5);
    expect(await allCoversAreMarked(page)).toBe(true);

    server.clock.advance(60_000);
    // Starts listening before the pull; a quick reply could otherwise be over before anyone waits
    // for it.
    const reply = page.waitForResponse(/shared-resources/);
    await touch.drag({ x: 400, y: 400 }, { x: 0, y: 300 });
    await reply;
    await expect.poll(() => page.locator(".app-pull-indicator.refreshing").count()).toBe(0);
    // The indicator may be gone before the new catalog has been drawn, so the covers get a moment
    // in which they could wrongly be replaced.
    await page.waitForTimeout(300);
    expect(await allCoversAreMarked(page)).toBe(true);

    const requested: string[] = [];
    // Listens only from here on, so cover requests from the start and the refresh are left out.
    // Going to another tab and back has to add none.
    page.on("request", (request) => request.url().includes("/covers/") && requested.push(request.url()));
    await page.locator('[data-tab="words"]').click();
    await page.locator('[data-tab="video"]').click();
    await expect.poll(() => cards(page).count()).toBe(5);
    expect(await allCoversAreMarked(page)).toBe(true);
    expect(requested).toEqual([]);
  });

  test("shows in the detail page at once, and is back in its card after a quick return", async () => {
    const { page, back } = await openApp({
      size: "tablet",
      before: (server) => shareResources(server, 5, () => ({ levels: ["C2"] })),
    });
    await chip(page, "media-level", "C2").click();
    await expect.poll(() => cards(page).count()).toBe(5);
    await markCovers(page);
    // The large cover takes its time.
    await page.evaluate(() => {
      // A promise that never settles keeps any code that waits for decode from going on, so the
      // picture shown next cannot depend on the large cover being ready.
      HTMLImageElement.prototype.decode = () => new Promise(() => {});
    });
    await cards(page).first().click();
    // Checked without polling: the marked picture from the card must be in the detail page as soon
    // as it opens.
    expect(await page.locator(".media-detail-cover img").evaluate((image) => "marked" in image)).toBe(true);
    expect(await back()).toBe(true);
    // After the return the same element has to be in its card again; a copy would lack the mark.
    expect(await allCoversAreMarked(page)).toBe(true);
  });
});

describe("the grid", () => {
  test("grows as the learner scrolls, and keeps its length when the catalog is refreshed", async () => {
    const { page } = await openApp({
      // Sixty is more than two steps of the grid: 24 cards first, then 48, then the remaining 12
      // make 60.
      before: (server) => shareResources(server, 60, () => ({ levels: ["C2"] })),
    });
    await chip(page, "media-level", "C2").click();
    await expect.poll(() => page.locator("#media-filtered-count").innerText()).toBe("60个资源");
    const counts = [await cards(page).count()];
    for (let step = 0; step < 2; step++) {
      await cards(page).last().scrollIntoViewIfNeeded();
      // Waits until the grid has grown past the last recorded count, so that each round records a
      // new step and not the old number again.
      await expect.poll(() => cards(page).count()).toBeGreaterThan(counts.at(-1) ?? 0);
      counts.push(await cards(page).count());
    }
    expect(counts).toEqual([24, 48, 60]);
    // Once all cards are shown, the element that loads more must be gone.
    expect(await page.locator("[data-media-load-more]").count()).toBe(0);

    const top = await page.evaluate(() => scrollY);
    const reply = page.waitForResponse(/shared-resources/);
    // Uses a button of its own to trigger the refresh without scrolling or pulling. It has to be
    // in the document while it is clicked, so that the click can bubble up to a listener there;
    // click() runs the listeners before remove() is reached.
    await page.evaluate(() => {
      const button = document.createElement("button");
      button.dataset.action = "refresh-media";
      document.body.append(button);
      button.click();
      button.remove();
    });
    await reply;
    await page.waitForTimeout(300);
    expect(await cards(page).count()).toBe(60);
    // A refresh that cut the grid back to 24 cards would shorten the page, and the scroll position
    // would change with it.
    expect(await page.evaluate(() => scrollY)).toBe(top);
  });

  test("reads after a filter tap as it would when drawn anew", async () => {
    const { page, touch } = await openApp({
      language: "english",
      // Six resources make three titles with two versions each: indexes 0 and 1 are both "Serie
      // 0", the first at A1 in BR and PT, the second at B2 in EN.
      before: (server) =>
        shareResources(server, 6, (index) => ({
          title: `Serie ${index >> 1}`,
          levels: index % 2 ? ["B2"] : ["A1"],
          mediaLanguages: index % 2 ? ["EN"] : ["BR", "PT"],
        })),
    });
    await expect.poll(() => cards(page).count()).toBeGreaterThan(3);
    const results = () => page.locator("#media-filtered-results, #media-latest-carousel").allInnerTexts();
    for (const [action, value] of [
      ["media-accent", "PT"],
      ["media-accent", "EN"],
      ["media-level", "B2"],
      ["media-accent", ""],
      ["media-category", "影视"],
      ["media-film-subcategory", "电影"],
    ] as const) {
      // The taps build on one another: B2 is chosen while English is still set, and the empty
      // value then follows with B2 still in place. A fault in one step can therefore also show in
      // a later one.
      await touch.tap(chip(page, action, value));
      // The filter takes effect in a later frame, so reading the text at once could still give the
      // old results.
      await nextFrame(page);
      const inPlace = await results();
      // Leaving the tab and coming back draws the results anew, which gives the text to compare
      // with.
      await page.locator('[data-tab="podcast"]').click();
      await page.locator('[data-tab="video"]').click();
      expect(await results(), `${action} ${value}`).toEqual(inPlace);
    }
  });

  test("finds podcasts by a text typed with an input method, in one step and in the same field", async () => {
    const { page, compose } = await openApp({ storage: { "veltrana.tab": "podcast" } });
    await expect.poll(() => cards(page).count()).toBe(2);
    const field = page.locator("#media-search");
    await field.click();
    // The mark and the focus are both checked at the end: replacing the field would lose the mark,
    // and with it the state of the input method.
    await field.evaluate((element) => Object.assign(element, { marked: true }));
    await compose("sh", "she hui", "社会");
    await expect.poll(() => cards(page).allInnerTexts()).toEqual([expect.stringContaining("Entre Linhas")]);
    expect(await field.inputValue()).toBe("社会");
    expect(await field.evaluate((element) => "marked" in element && element === document.activeElement)).toBe(
      true,
    );
  });
});

test("a search for podcasts also narrows the videos, which say so and offer everything again", async () => {
  const { page } = await openApp({ language: "english", storage: { "veltrana.tab": "podcast" } });
  await expect.poll(() => cards(page).count()).toBe(2);
  await page.locator("#media-search").fill("health");
  await expect.poll(() => cards(page).allInnerTexts()).toEqual([expect.stringContaining("Papo de Domingo")]);
  await page.locator('[data-tab="video"]').click();
  // The word typed under podcasts is quoted here, so the learner can see why no video is shown.
  await expect.poll(() => page.locator("#media-filtered-grid").innerText()).toContain("“health”");
  await page.getByRole("button", { name: "Clear filters" }).click();
  await expect.poll(() => cards(page).count()).toBe(6);
});

describe("without the server", () => {
  test("the last catalog shows at once", async () => {
    const first = await openApp();
    await expect.poll(() => cards(first.page).count()).toBe(6);
    // Set only after the first load has shown its six titles, so that there is a catalog to fall
    // back on when the page is loaded again.
    first.server.faults.fail("GET api/native/*", 503);
    await first.page.reload();
    // Counted once without polling, so the cards must already be there when the reload is done.
    expect(await cards(first.page).count()).toBe(6);
  });

  test("a first start says so, offers to try again, and heals by itself", async () => {
    const { page, server } = await openApp({
      language: "english",
      before: (server) => server.faults.fail("GET api/native/shared-resources", 503, "Closed for today"),
    });
    await expect.poll(() => page.locator("#media-filtered-grid").innerText()).toContain("Could not load");
    await page.getByRole("button", { name: "Try again" }).click();
    await expect.poll(() => page.locator("#toast").innerText()).toBe("Closed for today");
    server.faults.clear();
    // Nothing is tapped after the fault is cleared, so the six cards can only come from an attempt
    // the app makes by itself.
    await expect.poll(() => cards(page).count(), { timeout: 5000 }).toBe(6);
  });
});
