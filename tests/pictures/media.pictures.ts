/*
 * Takes pictures of the media home, podcasts, a title and the film filters in each language, then
 * of the search and of two states without a catalog.
 */
import type { App, AppOptions } from "../support/open-app";
import { languages, picture } from "./picture";

const openTitle = (name: string) => async (app: App) =>
  app.page.locator("#media-filtered-grid .media-card", { hasText: name }).click();
/**
 * Requests fail with a 503 here, which shows the error. The last picture holds them unanswered
 * instead, so the screen stays in its first loading state.
 */
const offline: AppOptions = { before: (server) => server.faults.fail("GET api/native/*", 503) };

for (const language of languages) {
  picture(`media home ${language}`, { language });
  picture(`media podcasts ${language}`, { language, storage: { "veltrana.tab": "podcast" } });
  picture(`media title ${language}`, { language, account: "learner" }, openTitle("Padaria"));
  picture(`media films ${language}`, { language }, async ({ page }) => {
    await page.locator('[data-action="media-category"][data-value="影视"]').click();
    // Chosen second, after the category it belongs to has been tapped.
    await page.locator('[data-action="media-film-subcategory"][data-value="电影片段"]').click();
  });
}
picture("media search", {}, async ({ page }) => {
  await page.locator('[data-action="global-search"]').click();
  await page.locator("#global-search-input").fill("casa");
  await page.waitForTimeout(300);
});
picture("media without server", offline);
picture("media first load", { before: (server) => void server.faults.hold("GET api/native/*") });
