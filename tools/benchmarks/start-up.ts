import { gzipSync } from "node:zlib";
import type { Browser } from "playwright-core";
import {
  type Benchmark,
  kilobytes,
  median,
  milliseconds,
  type PaintReport,
  paintTime,
  reportPaint,
} from "./benchmark";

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
    `in idle time       ${kilobytes(load.rest)} compressed`,
  ];
};

interface Load {
  /** The page's own code, compressed, unlike the local server sends it. */
  code: number;
  fonts: number;
  /** Code that comes in idle time after the first picture. */
  rest: number;
}

/** What the page loads until its first tab is painted, and what follows by itself. */
async function firstLoad(browser: Browser, origin: string): Promise<Load> {
  const page = await browser.newPage();
  const bodies = new Map<string, Promise<Buffer>>();
  page.on("response", (response) => bodies.set(response.url(), response.body()));
  await page.addInitScript(reportPaint);
  await page.goto(`${origin}/?bridge=off`, { waitUntil: "networkidle" });
  const requests = await page.evaluate(() => {
    const { paintedAt = 0 } = window as PaintReport;
    return performance
      .getEntries()
      .filter((entry) => entry.entryType === "navigation" || entry.entryType === "resource")
      .map(({ name, startTime }) => ({ url: name, isFirst: startTime < paintedAt }));
  });
  const load: Load = { code: 0, fonts: 0, rest: 0 };
  for (const { url, isFirst } of requests) {
    const body = await bodies.get(url);
    if (!body) continue;
    if (url.endsWith(".woff2")) load.fonts += isFirst ? body.length : 0;
    else if (/\.(js|css)$|\?bridge=off$/.test(url)) load[isFirst ? "code" : "rest"] += gzipSync(body).length;
  }
  await page.close();
  return load;
}
