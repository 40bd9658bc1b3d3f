import type { Page } from "playwright-core";

/** Presses buttons with these data attributes, all at once, as if they stood on top of what is shown. */
export async function press(page: Page, ...buttons: Record<string, string>[]): Promise<void> {
  await page.evaluate((all) => {
    const host = document.querySelector(".modal") ?? document.body;
    const pressed = all.map((data) => {
      const button = document.createElement("button");
      Object.assign(button.dataset, data);
      return button;
    });
    for (const button of pressed) {
      (host.isConnected ? host : document.body).append(button);
      button.click();
      button.remove();
    }
  }, buttons);
}

/** Taps a word that stands in a text, as explanations and lessons hold them. */
export const tapWord = (page: Page, word: string, language = "pt"): Promise<void> =>
  press(page, { action: "word-inline-lookup", word, language });
