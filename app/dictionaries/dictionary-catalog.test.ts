/*
 * Drives the real catalog loader with a fake clock and a fake `fetch`, which answers from `pages`
 * or fails like a broken network while `pages` is unset. The loader's state lives in its module
 * and carries over from one test to the next.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import {
  dictionaryCatalogHasLanguage,
  dictionaryCatalogRequestDue,
  loadDictionaryCatalog,
} from "./dictionary-catalog";
import { dictionaries } from "./state";

const surfaces = vi.hoisted(() => ({ drawn: () => {} }));
vi.mock("../words/surfaces", () => ({ refreshVocabularySurfaces: () => surfaces.drawn() }));

let pages: ((cursor: string | null) => object) | undefined;
const requestedAt: number[] = [];

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  vi.stubGlobal("fetch", async (address: string) => {
    requestedAt.push(Date.now());
    if (!pages) throw new TypeError("Failed to fetch");
    return Response.json(pages(new URL(address).searchParams.get("cursor")));
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("tries again ever more slowly, and a screen drawn meanwhile starts nothing", async () => {
  // Checked at both redraws of each attempt: at the first the load is running, at the second the
  // retry timer is already set.
  surfaces.drawn = () => expect(dictionaryCatalogRequestDue()).toBe(false);
  await loadDictionaryCatalog();
  await vi.advanceTimersByTimeAsync(183_000);
  const waits = requestedAt.slice(1).map((time, index) => (time - (requestedAt[index] ?? 0)) / 1000);
  // Requests go out at 0, 1, 3, 7, 15, 31, 63, 123 and 183 seconds: nine requests, eight waits.
  expect(waits).toEqual([1, 2, 4, 8, 16, 32, 60, 60]);
  surfaces.drawn = () => {};
});

it("keeps what is published of twenty pages, also when a refresh fails", async () => {
  const item = { id: "1", languageTag: "es_ES", status: "published" };
  // The cursor never runs out: null leads to "1", "1" to "2". Only the page limit ends the load,
  // with one published entry kept from each page.
  pages = (cursor) => ({
    items: [
      { ...item, id: cursor ?? "0" },
      { ...item, status: "hidden" },
    ],
    nextCursor: String(Number(cursor) + 1),
  });
  await loadDictionaryCatalog(true);
  expect([dictionaries.dictionaryCatalog.length, dictionaryCatalogHasLanguage("es-MX")]).toEqual([20, true]);
  expect([dictionaryCatalogRequestDue(), dictionaryCatalogRequestDue(Date.now() + 60_001)]).toEqual([
    false,
    true,
  ]);

  pages = undefined;
  await loadDictionaryCatalog(true);
  expect(dictionaries.dictionaryCatalogError).toContain("网络");
  expect(dictionaries.dictionaryCatalog.length).toBe(20);
});
