import { test } from "vitest";
import { type App, type AppOptions, openApp } from "../support/open-app";

export const languages = ["chinese", "english", "portugueseBR", "portuguesePT"] as const;

/**
 * Takes a picture of one screen on a phone and on a tablet, into .data/pictures/. `show` leads from the start
 * of the app to the screen. `npm run pictures` takes all of them, `npm run pictures -- words` those of one file.
 */
export function picture(name: string, options: AppOptions = {}, show?: (app: App) => Promise<void>): void {
  test.each(["phone", "tablet"] as const)(`${name}, %s`, async (size) => {
    const app = await openApp({ language: "english", scale: 2, size, ...options });
    await show?.(app);
    await app.page.evaluate(() => document.fonts.ready);
    // Whatever glides or fades has arrived by then.
    await app.page.waitForTimeout(400);
    await app.screenshot(`${name.replaceAll(" ", "-")}-${size}`);
  });
}
