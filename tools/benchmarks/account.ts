/*
 * Measures how long the page is busy with a click on the star, for an account with much stored
 * data and for an empty one. Each account is created on the server, filled through the sync
 * request and then opened in a browser context of its own. Both take the same path, so the
 * difference comes from the stored data.
 */
import type { Browser } from "playwright-core";
import type { PlatformServer } from "../../platform/server";
import { type Benchmark, median, milliseconds } from "./benchmark";

const words = 3000;
const studied = 5000;
/**
 * An odd number, so the median is a time that was really measured.
 */
const taps = 21;

/** What a tapped star costs a learner of many years, beside one who has just begun. */
export const benchmark: Benchmark = async ({ server, browser }) => {
  const wordID = (index: number) => index.toString(16).padStart(64, "a");
  const full = {
    favoriteWords: { add: Array.from({ length: words }, (_, index) => wordID(index)), remove: [] },
    wordStudyMemory: Object.fromEntries(
      Array.from({ length: studied }, (_, index) => [
        `pt|${wordID(index)}`,
        { dueAt: "2026-01-05T10:00:00.000Z", interval: 3, ease: 2.5, reviews: 4, lapses: 0, language: "pt" },
      ]),
    ),
  };
  // The awaits run in order: the second account starts only when the first has closed its context.
  const [many, none] = [await tapTimes(server, browser, full), await tapTimes(server, browser, {})];
  return [
    `star, ${words} words and ${studied} studied  ${milliseconds(median(many))}`,
    `star, new account                 ${milliseconds(median(none))}`,
  ];
};

async function tapTimes(server: PlatformServer, browser: Browser, changes: object): Promise<number[]> {
  const email = `${crypto.randomUUID()}@example.com`;
  server.accounts.create({ email, password: crypto.randomUUID() });
  const { token, ...session } = server.accounts.signIn(email);
  // A new account has no earlier changes, hence base revision 0. The empty account sends the same
  // request with no changes in it.
  const mutation = { syncProtocol: 2, baseRevision: 0, mutationID: crypto.randomUUID(), changes };
  await fetch(`${server.origin}/api/native/account-state`, {
    method: "PUT",
    headers: { Authorization: `Bearer ${token}` },
    body: JSON.stringify(mutation),
  });

  const context = await browser.newContext({ viewport: { width: 390, height: 844 } });
  const page = await context.newPage();
  await page.goto(`${server.origin}/`);
  // Local storage belongs to an origin, so the page must be open before the session can be put
  // there. The reload below then starts the app with it.
  await page.evaluate(
    ([text, secret]) => {
      localStorage.setItem("veltrana.session", text);
      window.AndroidBridge?.secureSet?.("access-token", secret);
    },
    [JSON.stringify(session), token] as const,
  );
  // The wait is set up before the reload, as a quick response could otherwise pass unnoticed.
  const synchronized = page.waitForResponse((response) => response.url().endsWith("/account-state"));
  await page.reload();
  await synchronized;
  await page.locator('#media-filtered-grid [data-action="open-media"]').first().click();
  const times: number[] = [];
  for (let tap = 0; tap < taps; tap += 1) {
    times.push(
      await page.evaluate(() => {
        // Looked up again for each tap, in case the page has redrawn the star, and before the
        // clock starts.
        const star = document.querySelector<HTMLElement>('[data-action="toggle-media-favorite"]');
        const start = performance.now();
        star?.click();
        // A scripted click returns after its handlers have run, so this counts their synchronous
        // work but no painting.
        return performance.now() - start;
      }),
    );
    // What was stored leaves the page meanwhile, as between the taps of a learner.
    await page.waitForTimeout(100);
  }
  await context.close();
  return times;
}
