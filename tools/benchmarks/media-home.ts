/*
 * Measures the media home with a large stored catalog: its first paint, a tap on a level filter
 * and a refresh that brings nothing new. The catalog is made once and put into local storage
 * before each start. A bare list with the same titles goes through the same paint and filter
 * measurements, to show what the browser alone needs. Taps and refresh share one page, in that
 * order.
 */
import type { Page } from "playwright-core";
import type { MediaResource } from "../../app/media/types";
import { type Benchmark, median, milliseconds, paintTime, phoneContext } from "./benchmark";

const count = 2000;
const runs = 9;

/** The home with 2,000 titles from the last start, beside a plain list of the same titles. */
export const benchmark: Benchmark = async ({ server, browser }) => {
  const storage = snapshot(server.origin);
  const home: number[] = [];
  const plain: number[] = [];
  for (let run = 0; run < runs; run++) {
    // Home and list take turns, so a machine that slows down over time burdens both alike. The
    // list also gets the full storage, and reads its titles from it.
    home.push(await paintTime(browser, server.origin, { storage }));
    plain.push(await paintTime(browser, server.origin, { storage, body: plainList }));
  }

  const context = await phoneContext(browser, server.origin, storage);
  // The runner of this file names functions through a helper that the page lacks.
  await context.addInitScript({ content: "globalThis.__name = (value) => value" });
  const page = await context.newPage();
  // The server's answer is replaced by the stored catalog itself. Without this a refresh would
  // bring other titles, and the count of changes for an unchanged one would mean nothing.
  await page.route("**/api/native/shared-resources", (route) =>
    route.fulfill({ json: { items: JSON.parse(storage["veltrana.sharedResources"] ?? "") } }),
  );
  await page.goto(`${server.origin}/?bridge=off`);
  await page.locator(".media-card").first().waitFor();
  const taps = await tapTimes(page);
  // Runs after the taps, which end on the empty level, so no single level is still chosen.
  const { changes, time } = await idleRefresh(page);
  await context.close();

  return [
    `first painted home   ${milliseconds(median(home))}`,
    `first plain list     ${milliseconds(median(plain))}`,
    `filter tap           ${milliseconds(median(taps.home))}, longest ${milliseconds(Math.max(...taps.home))}`,
    `plain list filtered  ${milliseconds(median(taps.plain))}`,
    `unchanged refresh    ${milliseconds(time)} of work, ${changes} changes in the page`,
  ];
};

function snapshot(origin: string): Record<string, string> {
  const levels = ["A1", "A2", "B1", "B2", "C1", "C2"];
  // The remainders spread the titles over the filters: index 7 becomes an "A2" title in "PT" under
  // "影视". Each level gets 333 or 334 of the 2,000 titles.
  const resources = Array.from({ length: count }, (_, index): MediaResource => {
    const id = `00000000-0000-4000-8000-${String(index).padStart(12, "0")}`;
    return {
      id,
      title: `Conversa número ${index}`,
      summary: "每天一段真实对话，从问候到点餐，一步一步听懂。",
      mainCategory: index % 3 ? "影视" : "教学",
      subcategories: index % 3 ? ["剧集"] : [],
      levels: [levels[index % 6] ?? ""],
      mediaLanguages: [index % 2 ? "PT" : "BR"],
      processingStatus: "ready",
      moderationStatus: "approved",
      isShared: true,
      coverURL: `${origin}/brand.png?sign=${Math.floor(Date.now() / 1000)}-${index}`,
      videoFileNames: ["1", "2", "3", "4"],
      videoObjectKeys: [1, 2, 3, 4].map((episode) => `${id}/${episode}.mp4`),
      subtitleTracks: [0, 1, 2, 3].map((episodeIndex) => ({
        mediaType: "video",
        episodeIndex,
        language: index % 2 ? "PT" : "BR",
        fileName: `${episodeIndex}.vtt`,
        objectKey: `${id}/${episodeIndex}.vtt`,
      })),
    };
  });
  return {
    "veltrana.sharedResources": JSON.stringify(resources),
    "veltrana.mediaLoadedAt": String(Date.now()),
    "veltrana.mediaCacheVersion": "2",
    "veltrana.mediaLoadedContext": "anonymous",
  };
}

/**
 * Takes the place of the app's body. It fills an element that is also called #app, because the
 * paint measurement waits for content there; the inline script stays, as only module scripts are
 * taken out of the page.
 */
const plainList = `<main id="app"></main><script>
  const titles = JSON.parse(localStorage.getItem("veltrana.sharedResources")).map((item) => item.title);
  document.querySelector("#app").innerHTML = "<ul>" + titles.map((title) => "<li>" + title + "</li>").join("") + "</ul>";
</script>`;

/** The work of the frame that answers a tap on a level, and of one that filters a plain list. */
function tapTimes(page: Page): Promise<{ home: number[]; plain: number[] }> {
  return page.evaluate(async () => {
    // Adds the time of the action itself to the work of the next frame and leaves out the wait
    // between them. An action of 2 ms, followed 10 ms later by a frame with 5 ms of work, counts
    // as 7.
    const frameWork = (act: () => void) =>
      new Promise<number>((resolve) => {
        let started = 0;
        // Frame callbacks run in the order of their request. This one is requested before the
        // action, so it notes the time ahead of any callback that the action asks for; the one
        // requested after the action runs behind those.
        requestAnimationFrame(() => {
          started = performance.now();
        });
        const before = performance.now();
        act();
        const pressed = performance.now() - before;
        requestAnimationFrame(() => {
          // Reading a box forces the pending style and layout work, which would otherwise fall
          // after the clock has stopped.
          document.body.getBoundingClientRect();
          resolve(pressed + performance.now() - started);
        });
      });

    const items = JSON.parse(localStorage.getItem("veltrana.sharedResources") ?? "") as MediaResource[];
    const list = document.createElement("ul");
    document.body.append(list);
    const times = { home: [] as number[], plain: [] as number[] };
    // Each level comes once, and the empty one after every pair, so both narrowing the grid and
    // filling it again are measured.
    for (const level of ["B1", "C2", "", "A1", "B2", "", "A2", "C1", ""]) {
      // Searched anew each time, since a tap may redraw the chips, and outside the measured work.
      const chip = document.querySelector<HTMLElement>(`[data-action="media-level"][data-value="${level}"]`);
      times.home.push(await frameWork(() => chip?.click()));
      times.plain.push(
        await frameWork(() => {
          const shown = items.filter((item) => !level || item.levels?.includes(level));
          list.innerHTML = shown.map((item) => `<li>${item.title}</li>`).join("");
        }),
      );
    }
    // The refresh measured next on this page shouldn't carry the extra list.
    list.remove();
    return times;
  });
}

/** What a refresh does that brings the same catalog again. */
function idleRefresh(page: Page): Promise<{ changes: number; time: number }> {
  return page.evaluate(async () => {
    let changes = 0;
    const grid = document.querySelector("#media-filtered-grid .media-grid") as Element;
    const observer = new MutationObserver((records) => {
      // Counts records, not nodes: one record can stand for several added or removed nodes.
      changes += records.length;
    });
    observer.observe(grid, { subtree: true, childList: true, attributes: true, characterData: true });
    let time = 0;
    const tasks = new PerformanceObserver((entries) => {
      // Keeps the longest single task, not the sum. The browser reports only tasks of 50 ms or
      // more here, so 0 means that none was that long.
      for (const entry of entries.getEntries()) time = Math.max(time, entry.duration);
    });
    tasks.observe({ type: "longtask" });
    const button = document.createElement("button");
    button.dataset.action = "refresh-media";
    document.body.append(button);
    button.click();
    // A refresh without changes gives no sign to wait for, and both observers report late, so a
    // fixed time has to do.
    await new Promise((resolve) => setTimeout(resolve, 2000));
    return { changes, time };
  });
}
