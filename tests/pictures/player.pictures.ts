/*
 * Takes pictures of the player with its controls, menus and error. The play helper opens a title,
 * starts its first episode from the third transcript row and then runs an optional further step,
 * so each picture only names what differs.
 */
import type { App, AppOptions } from "../support/open-app";
import { picture } from "./picture";

/** Opens an episode of the sample catalog and lets it play into a sentence. */
const play =
  (title: string, then?: (app: App) => Promise<void>) =>
  async (app: App): Promise<void> => {
    const { page } = app;
    await page.locator("#media-filtered-grid .media-card", { hasText: title }).click();
    await page.locator(".episode-open").first().click();
    await page.locator(".player-transcript-row").nth(2).locator("button").first().click();
    await page.waitForTimeout(600);
    // Runs while the episode is playing; without a further step the picture shows the plain
    // player.
    await then?.(app);
  };
const press = (selector: string) => (app: App) => app.page.locator(selector).first().click();
const showControls = press(".native-video-stage");
/**
 * Taps the stage before the action, because the controls have to be showing for their buttons to
 * be pressed.
 */
const open = (action: string) => async (app: App) => {
  await showControls(app);
  await press(`[data-action="${action}"]`)(app);
};

const portuguese: AppOptions = { language: "portugueseBR" };
const podcasts: AppOptions = { storage: { "veltrana.tab": "podcast" } };

picture("player", {}, play("Malas Trocadas"));
picture("player controls", portuguese, play("Malas Trocadas", showControls));
picture("player podcast", podcasts, play("Papo de Domingo", showControls));
picture("player more settings", portuguese, play("Malas Trocadas", press('[data-action="player-more"]')));
picture("player audio tracks", portuguese, play("Malas Trocadas", open("player-audio-menu")));
picture("player episodes", {}, play("Padaria da Esquina", open("player-episode-picker")));
picture("player landscape", {}, play("Malas Trocadas", open("player-landscape")));
picture(
  "player error",
  portuguese,
  play("Malas Trocadas", async ({ page }) => {
    // Reports a player error to the page through the bridge, so the error screen appears without a
    // broken video. Without a bridge the optional call does nothing.
    await page.evaluate(() => window.__bridge?.answer("nativePlayerError", "", 4001, 0));
  }),
);
