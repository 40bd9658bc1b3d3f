import { gzipSync } from "node:zlib";
import type { Browser } from "playwright-core";
import { type Benchmark, kilobytes, median, milliseconds } from "./benchmark";

const runs = 15;
const ceiling = 200 * 1024;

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
    appTimes.push(await paintTime(browser, server.origin, false));
    emptyTimes.push(await paintTime(browser, server.origin, true));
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

async function paintTime(browser: Browser, origin: string, empty: boolean): Promise<number> {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, isMobile: true });
  const page = await context.newPage();
  // Both pages take the way through the test driver, so that it costs them the same.
  await page.route("**/?bridge=off", async (route) => {
    const body = await (await route.fetch()).text();
    await route.fulfill({ contentType: "text/html; charset=utf-8", body: empty ? emptied(body) : body });
  });
  await page.addInitScript(reportPaint);
  await page.goto(`${origin}/?bridge=off`);
  const painted = await page.waitForFunction(() => (window as PaintReport).paintedAt);
  const time = await painted.jsonValue();
  await context.close();
  return time ?? Number.NaN;
}

type PaintReport = { paintedAt?: number };

const emptied = (page: string): string =>
  page
    .replace(/<script type="module"[^>]*><\/script>/, "")
    .replace(/<link rel="modulepreload"[^>]*>/g, "")
    .replace(/<body>[\s\S]*<\/body>/, '<body><main id="app">Veltrana 视频</main></body>');

/** Notes the time of the frame after #app got its content. Runs in the page. */
function reportPaint(): void {
  const host = window as PaintReport;
  const observer = new MutationObserver(() => {
    if (!document.querySelector("#app")?.firstChild) return;
    observer.disconnect();
    requestAnimationFrame(() => {
      // A task after the frame callback: by then the frame is painted.
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => {
        host.paintedAt = performance.now();
      };
      port2.postMessage("");
    });
  });
  observer.observe(document, { childList: true, subtree: true });
}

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
