import type { BrowserContext, Page } from "playwright-core";
import { expect, test } from "vitest";
import { openApp } from "./support/open-app";

/** Text of the page's own state, read at once: later it would have settled. */
const pull = (page: Page) =>
  page.evaluate(() => ({
    top: document.querySelector<HTMLElement>("#app")?.style.top ?? "",
    indicator: document.querySelector("#app-pull-refresh")?.className ?? "",
  }));

const addToPage = (page: Page, markup: string) =>
  page.evaluate((text) => document.querySelector("#app")?.insertAdjacentHTML("afterbegin", text), markup);

/** The touches and clicks that the page's own handlers hear of. */
async function listen(page: Page): Promise<() => Promise<string[]>> {
  interface Heard {
    heard: string[];
  }
  await page.evaluate(() => {
    const heard: string[] = [];
    Object.assign(window, { heard });
    for (const name of ["touchend", "click"]) document.addEventListener(name, () => void heard.push(name));
  });
  return () => page.evaluate(() => (window as unknown as Heard).heard.splice(0));
}

/** On a busy machine frames come late. With a slower clock a page that still glides counts as gliding. */
const slowClock = (_: unknown, context: BrowserContext) =>
  context.addInitScript(() => {
    const now = performance.now.bind(performance);
    performance.now = () => now() / 20;
  });

const longList = `<div id="long">${Array.from({ length: 300 }, (_, row) => `<button class="row">Palavra ${row}</button>`).join("")}</div>`;

const sheetTrigger = `<div id="choice"><button id="word-language-select-trigger" class="selection-trigger"
    data-action="open-selection-sheet" data-selection-control="word-language-select" data-selection-title="Idioma"
    ><span class="selection-trigger-label">Português</span></button>
  <select id="word-language-select" hidden>${Array.from({ length: 40 }, (_, n) => `<option value="${n}">Idioma ${n}</option>`).join("")}</select></div>`;

for (const size of ["phone", "tablet"] as const) {
  test(`on a ${size}, pulling a tab down refreshes it, and leaving the tab ends the pull without a trace`, async () => {
    const { page, touch, server } = await openApp({ size });
    await page.waitForSelector(".media-card");
    const reply = server.faults.hold("GET api/native/shared-resources");

    await touch.down({ x: 200, y: 120 });
    for (const y of [128, 180, 240]) await touch.move({ x: 204, y });
    expect(await pull(page)).toEqual({ top: "56px", indicator: "app-pull-indicator visible ready" });
    await touch.up();
    await reply.arrived;
    expect(await pull(page)).toEqual({ top: "52px", indicator: "app-pull-indicator visible refreshing" });

    await page.tap('[data-tab="podcast"]');
    expect(await pull(page)).toEqual({ top: "", indicator: "app-pull-indicator" });
    reply.release();
    server.faults.clear();

    // Released too early, the page springs back; on the profile there is nothing to pull.
    await touch.drag({ x: 200, y: 120 }, { x: 0, y: 90 });
    await expect.poll(() => pull(page)).toEqual({ top: "", indicator: "app-pull-indicator" });
    await page.tap('[data-tab="profile"]');
    await expect.poll(() => pull(page)).toEqual({ top: "", indicator: "app-pull-indicator disabled" });
  });

  test(`on a ${size}, a finger that stops a fling presses nothing, and its next tap works`, async () => {
    const { page, touch } = await openApp({ size, before: slowClock });
    await page.waitForSelector(".media-card");
    await addToPage(page, longList);
    const heard = await listen(page);
    const middle = { x: 200, y: 400 };

    await touch.fling({ x: 200, y: 700 }, { x: 0, y: -500 });
    await touch.tap(middle);
    const stoppedAt = await page.evaluate(() => scrollY);
    expect(stoppedAt).toBeGreaterThan(400);
    // The end of the fling itself, and nothing of the tap.
    expect(await heard()).toEqual(["touchend"]);
    await touch.tap(middle);
    await expect.poll(heard).toContain("click");
    expect(await page.evaluate(() => scrollY)).toBe(stoppedAt);

    // Scrolling by script is no fling.
    await page.evaluate(() => scrollTo({ top: 9000, behavior: "smooth" }));
    await page.waitForFunction(() => scrollY > 3000);
    await touch.tap(middle);
    await expect.poll(heard).toContain("click");
  });
}

test("a touch in a sandboxed frame stops the page around it without reaching the frame's own controls", async () => {
  const { page, touch } = await openApp({ before: slowClock });
  await page.waitForSelector(".media-card");
  await addToPage(page, longList);
  await page.evaluate(() => {
    const guard = (window as unknown as { VeltranaScrollStopGuard: { inlineSource(): string } })
      .VeltranaScrollStopGuard;
    // Side by side, so that a finger finds one wherever the page stops.
    for (const row of [...document.querySelectorAll("#long > *")].slice(10, 22)) {
      const frame = document.createElement("iframe");
      frame.setAttribute("sandbox", "allow-scripts");
      frame.style.cssText = "display:block;width:100%;height:500px;border:0";
      frame.srcdoc = `<body style="margin:0"><button style="width:100%;height:500px">Palavra</button>
        <script>${guard.inlineSource()}
        document.addEventListener("click", () => parent.postMessage("pressed", "*"))</script>`;
      row.replaceWith(frame);
    }
    Object.assign(window, { pressed: 0 });
    addEventListener("message", ({ data }) => {
      if (data === "pressed") (window as unknown as { pressed: number }).pressed += 1;
    });
  });
  const pressed = () => page.evaluate(() => (window as unknown as { pressed: number }).pressed);
  const frames = page.frames().filter((frame) => frame !== page.mainFrame());
  expect(frames).toHaveLength(12);
  for (const frame of frames) await frame.waitForFunction("document.__veltranaScrollStopGuard");

  await touch.fling({ x: 200, y: 560 }, { x: 0, y: -400 });
  await page.waitForFunction(() => document.elementFromPoint(200, 400)?.tagName === "IFRAME");
  await touch.tap({ x: 200, y: 400 });
  // Long before the fling would end by itself.
  const glides = () =>
    page.evaluate(async () => {
      const from = scrollY;
      await new Promise((resolve) => setTimeout(resolve, 100));
      return scrollY - from;
    });
  await expect.poll(glides, { timeout: 1000 }).toBe(0);
  expect(await pressed()).toBe(0);
  await touch.tap({ x: 200, y: 400 });
  await expect.poll(pressed).toBe(1);
});

test("a sheet of choices works by keyboard, keeps the page behind it still and returns the focus", async () => {
  const { page, touch, back } = await openApp();
  await page.waitForSelector(".media-card");
  await addToPage(page, sheetTrigger);
  // As a tab does on a change: everything is drawn anew.
  await page.evaluate(() => {
    const choice = document.querySelector("#choice");
    document.addEventListener("change", () => {
      const value = choice?.querySelector("select")?.value ?? "";
      if (choice) choice.innerHTML = `${choice.innerHTML}`;
      const select = choice?.querySelector("select");
      if (select) select.value = value;
    });
  });
  const focus = () =>
    page.evaluate(() => document.activeElement?.id || document.activeElement?.textContent?.trim());

  await page.focus("#word-language-select-trigger");
  await page.keyboard.press("Enter");
  await expect.poll(focus).toContain("Idioma 0");
  await page.keyboard.press("Shift+Tab");
  await page.keyboard.press("Shift+Tab");
  expect(await focus()).toContain("Idioma 39");
  await page.keyboard.press("Tab");
  expect(await focus()).toBe("取消");
  await page.keyboard.press("Escape");
  expect(await focus()).toBe("word-language-select-trigger");

  await page.tap("#word-language-select-trigger");
  const list = page.locator(".selection-sheet-list");
  await touch.drag(list, { x: 0, y: -250 });
  const scrolled = () => list.evaluate((element) => element.scrollTop);
  expect(await scrolled()).toBeGreaterThan(100);
  await touch.drag(list, { x: 0, y: 300 });
  await expect.poll(scrolled).toBe(0);
  expect((await pull(page)).top).toBe("");
  expect(await back()).toBe(true);
  expect(await list.count()).toBe(0);

  await page.tap("#word-language-select-trigger");
  await page.tap('[data-selection-value="3"]');
  await expect.poll(focus).toBe("word-language-select-trigger");
  expect(await page.inputValue("#word-language-select")).toBe("3");
  expect(await page.innerText(".selection-trigger-label")).toBe("Idioma 3");
});

test("without native snapping, a swipe pages the carousel by exactly one card", async () => {
  const { page, touch } = await openApp({
    before: (_, context) =>
      void context.addInitScript(() => {
        CSS.supports = () => false;
      }),
  });
  const carousel = page.locator(".hero-carousel");
  await carousel.waitFor();
  await page.addStyleTag({ content: ".hero-carousel { scroll-snap-type: none }" });
  const card = () =>
    carousel.evaluate((element) => {
      const [first, second] = element.querySelectorAll<HTMLElement>(".hero-card");
      return element.scrollLeft / ((second?.offsetLeft ?? 0) - (first?.offsetLeft ?? 0));
    });
  await touch.drag(carousel, { x: -60, y: 4 });
  await expect.poll(card).toBeCloseTo(1, 1);
  await touch.drag(carousel, { x: 60, y: 4 });
  await expect.poll(card).toBeCloseTo(0, 1);
});
