/*
 * Takes pictures of the account screens, for guests and for a signed-in learner, in each language.
 * The way to a screen is a function that receives the app, and press, afterLearning and scrolled
 * build longer ways out of shorter ones. Guest pictures start on the profile tab through the
 * stored tab, while learn first saves and plays a title and then goes there.
 */
import type { App } from "../support/open-app";
import { languages, picture } from "./picture";

type Steps = (app: App) => Promise<void>;

const storage = { "veltrana.tab": "profile" };
const form = (name: string) => `[data-action="auth-tab"][data-value="${name}"]`;

/** Presses one control after the other: actions by their name, others by their selector. */
const press =
  (...controls: string[]): Steps =>
  async ({ page }) => {
    for (const control of controls) {
      // A control made only of letters, digits, underscores and hyphens is taken as an action
      // name: "open-auth" becomes [data-action="open-auth"]. A dot, a space or a bracket makes it
      // a selector, as in ".episode-open" or "google-accounts button".
      const selector = /^[\w-]+$/.test(control) ? `[data-action="${control}"]` : control;
      await page.locator(selector).first().click();
    }
  };

/** Saves a title, plays an episode of it for a moment and goes to the profile tab. */
const learn: Steps = async (app) => {
  const { page } = app;
  await press("open-media", "toggle-media-favorite", ".episode-open")(app);
  await page.locator(".player-transcript-row").nth(2).locator("button").first().click();
  await page.waitForTimeout(600);
  // Goes back until back() reports false, however many layers the player and the title have
  // opened, so that the tab can be clicked.
  while (await app.back());
  await page.click('[data-tab="profile"]');
};
const afterLearning =
  (...controls: string[]): Steps =>
  async (app) => {
    await learn(app);
    await press(...controls)(app);
  };
const scrolled =
  (steps: Steps): Steps =>
  async (app) => {
    await steps(app);
    await app.page.mouse.wheel(0, 5000);
  };

const nothing: Steps = async () => {};

for (const language of languages) {
  // Carries no stored tab, because learn and the report steps need to start where titles can be
  // opened. Pictures that begin on the profile tab add storage themselves.
  const learner = { language, account: "learner" } as const;
  picture(`account guest ${language}`, { language, storage });
  // Needs no steps of its own; wrapping the empty one leaves just the scroll to the end.
  picture(`account guest end ${language}`, { language, storage }, scrolled(nothing));
  picture(`account sign-in ${language}`, { language, storage }, press("open-auth"));
  for (const name of ["login", "register", "reset"])
    picture(
      `account ${name} ${language}`,
      { language, storage },
      press("open-auth", "toggle-terms", form(name)),
    );
  picture(`account profile ${language}`, learner, learn);
  picture(`account profile end ${language}`, learner, scrolled(learn));
  picture(`account page ${language}`, { ...learner, storage }, press("account-profile"));
  picture(`account history ${language}`, learner, afterLearning("show-history"));
  picture(`account report ${language}`, learner, press("open-media", "toggle-media-more", "report-media"));
  picture(
    `account block ${language}`,
    learner,
    press("open-media", "toggle-media-more", "request-block-uploader"),
  );
  picture(`account service ${language}`, { language, storage }, press("open-customer-service"));
  picture(
    `account link e-mail ${language}`,
    { language, storage },
    press(
      "open-auth",
      "toggle-terms",
      "google-login",
      "google-accounts button",
      "account-profile",
      "bind-email",
    ),
  );
  // Spreads the shared storage again, since a new storage object would otherwise replace it and
  // lose the profile tab.
  picture(`account preserved data ${language}`, {
    ...learner,
    storage: { ...storage, "veltrana.favoriteWords": ["casa"] },
  });
}
