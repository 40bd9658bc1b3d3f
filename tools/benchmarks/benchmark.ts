import type { Browser, BrowserContext } from "playwright-core";
import type { PlatformServer } from "../../platform/server";

/** Measures one thing against the built app and gives the lines to print. */
export type Benchmark = (given: { server: PlatformServer; browser: Browser }) => Promise<string[]>;

export function median(values: number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  const middle = Math.floor(sorted.length / 2);
  const upper = sorted[middle] ?? Number.NaN;
  return sorted.length % 2 ? upper : (upper + (sorted[middle - 1] ?? Number.NaN)) / 2;
}

export const milliseconds = (value: number): string => `${value.toFixed(1)} ms`;
export const kilobytes = (bytes: number): string => `${(bytes / 1024).toFixed(1)} KB`;

/** A fresh browser profile on a phone, with local storage as a former visit left it. */
export async function phoneContext(
  browser: Browser,
  origin: string,
  storage: Record<string, string> = {},
): Promise<BrowserContext> {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, isMobile: true });
  // Large values need a while to leave the page that stores them.
  const visit = await context.newPage();
  await visit.goto(`${origin}/brand.png`);
  await visit.evaluate((values) => {
    for (const [name, value] of Object.entries(values)) localStorage.setItem(name, value);
  }, storage);
  const check = await context.newPage();
  await check.goto(`${origin}/brand.png`);
  await check.waitForFunction((count) => localStorage.length === count, Object.keys(storage).length);
  await Promise.all([visit.close(), check.close()]);
  return context;
}

interface PaintOptions {
  /** A body of its own in place of the app's; styles and fonts stay. */
  body?: string;
  /** Local storage before the start. */
  storage?: Record<string, string>;
}

/** The time from the request to the first painted content of #app, in a fresh browser profile. */
export async function paintTime(
  browser: Browser,
  origin: string,
  options: PaintOptions = {},
): Promise<number> {
  const { body, storage } = options;
  const context = await phoneContext(browser, origin, storage);
  const page = await context.newPage();
  // All pages take the way through the test driver, so that it costs them the same.
  await page.route("**/?bridge=off", async (route) => {
    const text = await (await route.fetch()).text();
    await route.fulfill({
      contentType: "text/html; charset=utf-8",
      body: body ? withBody(text, body) : text,
    });
  });
  await page.addInitScript(reportPaint);
  await page.goto(`${origin}/?bridge=off`);
  const painted = await page.waitForFunction(() => (window as PaintReport).paintedAt);
  const time = await painted.jsonValue();
  await context.close();
  return time ?? Number.NaN;
}

export interface PaintReport {
  paintedAt?: number;
}

const withBody = (page: string, body: string): string =>
  page
    .replace(/<script type="module"[^>]*><\/script>/, "")
    .replace(/<link rel="modulepreload"[^>]*>/g, "")
    .replace(/<body>[\s\S]*<\/body>/, () => `<body>${body}</body>`);

/** Notes the time of the frame after #app got its content. Runs in the page. */
export function reportPaint(): void {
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
