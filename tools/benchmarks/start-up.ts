import { gzipSync } from "node:zlib";
import type { Browser } from "playwright-core";
import { type Benchmark, kilobytes, median, milliseconds, paintTime } from "./benchmark";

const runs = 15;
const ceiling = 200 * 1024;
const emptyBody = '<main id="app">Veltrana 视频</main>';

/**
 * Start-up to the first painted tab, beside an empty page with the same styles and fonts. Both alternate in one
 * run, each time in a fresh browser profile, so that a busy machine slows both.
 */
export const benchmark: Benchmark = async ({ server, browser }) => {
  const appTimes: number[] = [];
  const emptyTimes: number[] = [];
  // The first load also warms the disk cache for the measured ones.
  const load = await firstLoad(browser, server.origin);
  for (let run = 0; run < runs; run++) {
    appTimes.push(await paintTime(browser, server.origin));
    emptyTimes.push(await paintTime(browser, server.origin, { body: emptyBody }));
  }
  const app = median(appTimes);
  const empty = median(emptyTimes);
  return [
    `first painted tab  ${milliseconds(app)}`,
    `empty page         ${milliseconds(empty)}`,
    `ratio              ${(app / empty).toFixed(2)}`,
    `first load         ${kilobytes(load.code)} compressed${load.code > ceiling ? `, OVER the ceiling of ${kilobytes(ceiling)}` : ""}; fonts ${kilobytes(load.fonts)}`,
  ];
};

/** The size of the page's own code (compressed, unlike the local server sends it) and of its fonts. */
async function firstLoad(browser: Browser, origin: string): Promise<{ code: number; fonts: number }> {
  const page = await browser.newPage();
  const sizes = { code: 0, fonts: 0 };
  const answers: Promise<void>[] = [];
  page.on("response", (response) => {
    const count = async () => {
      const kind = response.request().resourceType();
      // A preloaded font comes as kind "other".
      if (response.url().endsWith(".woff2")) sizes.fonts += (await response.body()).length;
      if (["document", "script", "stylesheet"].includes(kind))
        sizes.code += gzipSync(await response.body()).length;
    };
    answers.push(count().catch(() => {}));
  });
  await page.goto(`${origin}/?bridge=off`, { waitUntil: "networkidle" });
  await Promise.all(answers);
  await page.close();
  return sizes;
}
