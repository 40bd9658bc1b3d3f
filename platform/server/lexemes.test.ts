/*
 * Checks the lexeme endpoints against a real server on a temporary data folder, shared by all
 * tests here. The first test asks the search over HTTP. The second runs the page's own lookup code
 * over the words of the sample dialogues and expects each to be found in the right language.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { inflectionFiles } from "../../tools/dictionaries/inflection-files";
import { readInflectedForms } from "../../tools/dictionaries/sample-dictionaries";
import { readSeries } from "../../tools/media/dialogues";
import { spokenWords } from "../../tools/words/coverage";
import { createServer, type PlatformServer } from "./index";
import { sampleWords } from "./words-sample";

let dataDir: string;
let server: PlatformServer;

beforeAll(async () => {
  dataDir = mkdtempSync(join(tmpdir(), "veltrana-lexemes-"));
  server = await createServer({ dataDir });
});
afterAll(async () => {
  // Closing comes first, so that the server no longer uses the folder when it is removed.
  await server.close();
  rmSync(dataDir, { recursive: true, force: true });
});

test("the word itself comes first, and an absence is stated completely", async () => {
  const search = async (q: string) => {
    const query = new URLSearchParams({ identity: "accent-v1", language: "en", q, limit: "20" });
    return (await fetch(`${server.origin}/api/native/lexemes/search?${query}`)).json();
  };
  // Many headwords can begin with "a"; the exact one has to lead them.
  expect((await search("a")).items[0].headword).toBe("a");
  expect(await search("xyzzy")).toMatchObject({ query: "xyzzy", items: [], total: 0, nextCursor: null });
});

/** The page's own lookup, with this server behind it. */
async function openLookup() {
  // Set before the imports below, so that the settings exist when the page's modules load.
  vi.stubGlobal("veltranaSettings", { apiBase: `${server.origin}/` });
  const { wordInflections, createResolver } = await import("../../app/dictionaries/word-inflections");
  const files = inflectionFiles(readInflectedForms());
  const loadJSON = async (path: string) => files.get(path.replace("word-inflections/", ""));
  Object.assign(wordInflections, createResolver({ loadJSON }));
  const { publishWordIndex } = await import("../../app/words/word-index");
  publishWordIndex(Array.from(sampleWords().words.values(), ({ entry }) => entry));
  return (await import("../../app/lookup/lookup-resolver")).resolveVideoWordLookup;
}

test("every word of the sample dialogues opens an entry in its own language", async () => {
  const resolve = await openLookup();
  const series = readSeries("content/series");
  // Names of characters are no dictionary words, so the loop skips them.
  const names = new Set([...series.flatMap(({ cast }) => cast.map(({ name }) => name)), "Rosario"]);
  // Collects all failures, so that one run lists every bad word; a word without any entry shows as
  // "undefined".
  const wrong: string[] = [];
  for (const [area, language] of [
    ["BR", "pt"],
    ["PT", "pt"],
    ["EN", "en"],
    ["ES", "es"],
  ] as const) {
    for (const word of spokenWords(series, [area]).keys()) {
      if (names.has(word)) continue;
      const found = await resolve(word, area);
      if (found?.resolvedLanguage !== language) wrong.push(`${area} ${word}: ${found?.resolvedLanguage}`);
    }
  }
  expect(wrong).toEqual([]);
});
