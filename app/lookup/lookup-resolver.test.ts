/*
 * Runs the word resolver and the imported lookup against a fake server that replaces `fetch`. Each
 * test fills `server`, may set `failing` or `hold`, and then judges the result together with the
 * `requests` log, which shows what was answered from memory. The state of the modules outlives a
 * test, so it is reset before each one.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { exactHeadwords, forgetExactHeadwords } from "../dictionaries/exact-headwords";
import type { ImportedLexemeDetail } from "../dictionaries/lexeme-records";
import { dictionaries } from "../dictionaries/state";
import { wordInflections } from "../dictionaries/word-inflections";
import { videoDictionaryIdentity } from "../shared/headword-keys";
import { publishWordIndex } from "../words/word-index";
import { videoLookupLanguageOrder } from "./formal-words";
import { loadVideoImportedLookup } from "./imported-lookup";
import { resolveVideoWordLookup } from "./lookup-resolver";
import { lookup } from "./state";

// Publishing the word index in the set-up would otherwise refresh real surfaces.
vi.mock("../words/surfaces", () => ({ refreshVocabularySurfaces: () => {} }));

/**
 * The fake server recognises the app's own words by the `own-` prefix of the ID.
 */
const own = (word: string, more = {}) => ({
  id: `own-${word}`,
  word,
  letter: "",
  tags: ["名词"],
  levels: [],
  shard: "cloud",
  ...more,
});

/** An imported entry as the server keeps it. */
function imported(word: string, language: string, more: Partial<ImportedLexemeDetail> = {}) {
  // The definition text matters: an entry read by its ID is refused when no source defines
  // anything.
  const source = { id: `${word}-1`, dictionaryID: "d", dictionaryName: "d", definitionText: `about ${word}` };
  const id = videoDictionaryIdentity(word, language)?.id ?? "";
  return { id, headword: word, languageTag: language, sources: [source], ...more };
}

let server: ImportedLexemeDetail[];
/**
 * Status codes by language or by the last part of the path.
 */
let failing: Record<string, number>;
let requests: string[];
/**
 * While this promise is pending, requests are logged but not answered.
 */
let hold: Promise<unknown> | undefined;

beforeEach(() => {
  server = [];
  failing = {};
  requests = [];
  hold = undefined;
  forgetExactHeadwords();
  dictionaries.importedLexemeByID.clear();
  // The lookup cache compares the catalogue by reference, so a new empty array is enough to give
  // each test empty caches.
  dictionaries.dictionaryCatalog = [];
  lookup.wordDetails.clear();
  // One word with a meaning and one without, since only the first can have a preview.
  publishWordIndex([own("casa", { meaning: "房子" }), own("rua")]);
  vi.spyOn(wordInflections, "candidates").mockImplementation(async (raw) =>
    raw === "running" ? ["run", "running"] : [],
  );
  vi.stubGlobal("fetch", async (address: string) => {
    const url = new URL(address);
    const language = url.searchParams.get("language") ?? "";
    const last = url.pathname.split("/").at(-1) ?? "";
    const query = url.searchParams.get("q") ?? "";
    requests.push(last === "search" ? `${language}:${query}` : last);
    await hold;
    const status = failing[language] ?? failing[last];
    if (status) return Response.json({ error: `failed ${status}` }, { status });
    if (last === "search") {
      const items = server.filter((entry) => entry.languageTag === language && entry.headword === query);
      // Carries all that provesAbsence demands, so an empty result counts as a sure absence.
      const page = {
        identity: "accent-v1",
        languageTag: language,
        query,
        total: items.length,
        nextCursor: null,
      };
      return Response.json({ ...page, items });
    }
    const word = last.startsWith("own-") ? last.slice(4) : undefined;
    if (word)
      return Response.json({ item: { id: last, word, tags: ["名词"], levels: [] }, notion: { blocks: [] } });
    const detail = server.find((entry) => entry.id === last);
    return detail ? Response.json(detail) : Response.json({ error: "none" }, { status: 404 });
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

// The area's language leads, followed by that of the subtitles. "ALL" names no language, so
// Spanish subtitles put Spanish first, whereas the unsupported "fr" still starts with Portuguese.
it.each([
  ["BR", undefined, "pt es en"],
  ["EN", "es-ES", "en es pt"],
  ["ES", undefined, "es pt en"],
  ["en", "pt-BR", "en pt es"],
  ["fr", "EN", "pt en es"],
  ["ALL", "es-ES", "es pt en"],
  [undefined, undefined, "pt es en"],
])("from %s with subtitles in %s the languages are %s", (area, source, order) => {
  expect(videoLookupLanguageOrder(area, source).join(" ")).toBe(order);
});

it("shows one of the app's own words at once and its explanation later", async () => {
  const found = await resolveVideoWordLookup("«casas!»", "BR");
  expect(found).toMatchObject({ imported: false, surface: "casas", resolvedLanguage: "pt" });
  expect(found?.detail).toMatchObject({ videoPreview: true, item: { word: "casa", meaning: "房子" } });
  // The preview comes from the published index alone; only bodyRequest asks the server.
  expect(requests).toEqual([]);
  const whole = await (found?.imported === false ? found.bodyRequest?.() : undefined);
  expect(whole?.detail).not.toHaveProperty("videoPreview");
  // Without a known meaning there is nothing to show before the explanation is there.
  const rua = await resolveVideoWordLookup("rua", "BR");
  expect(rua?.detail).toMatchObject({ item: { word: "rua" }, notion: { blocks: [] } });
  expect(requests).toEqual(["own-casa", "own-rua"]);
});

it("finds the base form in an imported dictionary and remembers the way", async () => {
  server = [imported("run", "en")];
  expect(await resolveVideoWordLookup("running", "EN")).toMatchObject({
    imported: true,
    resolvedLanguage: "en",
    detail: { headword: "run" },
  });
  const before = requests.length;
  expect(await resolveVideoWordLookup("running", "EN")).toMatchObject({ detail: { headword: "run" } });
  // The way from "running" to "run" and the entry itself are both in memory by now.
  expect(requests.length).toBe(before);
});

it("prefers another language to a Portuguese entry that only the bilingual dictionary has", async () => {
  // With this as its only source, a Portuguese entry isn't proof that the word is Portuguese. It
  // is kept as a fallback: "pie" goes to English, while "xyz" has no other entry and returns to
  // Portuguese.
  const bilingual = { id: "b", dictionaryID: "d", dictionaryName: "葡英英葡词典", definitionText: "x" };
  server = [imported("pie", "pt", { sources: [bilingual] }), imported("pie", "en")];
  expect(await resolveVideoWordLookup("pie", "BR")).toMatchObject({ resolvedLanguage: "en" });
  server = [imported("xyz", "pt", { sources: [bilingual] })];
  expect(await resolveVideoWordLookup("xyz", "BR")).toMatchObject({ resolvedLanguage: "pt" });
});

it("a failing language doesn't hide the others, a refused sign-in ends the lookup", async () => {
  server = [imported("pie", "en")];
  failing = { pt: 503 };
  expect(await resolveVideoWordLookup("pie", "BR")).toMatchObject({ resolvedLanguage: "en" });
  // No language has this word, so the failure that was passed over for "pie" now comes out.
  await expect(resolveVideoWordLookup("nada", "BR")).rejects.toThrow("failed 503");
  failing = { pt: 401 };
  const asked = requests.length;
  await expect(resolveVideoWordLookup("nunca", "BR")).rejects.toThrow("failed 401");
  // One request more means that the refusal stopped the lookup before another language was asked.
  expect(requests.length).toBe(asked + 1);
});

it("runs again when new dictionaries cut it off, and ends quietly when nobody waits", async () => {
  server = [imported("pie", "pt")];
  let release = () => {};
  hold = new Promise<void>((resolve) => {
    release = resolve;
  });
  const found = resolveVideoWordLookup("pie", "BR");
  await vi.waitFor(() => expect(requests.length).toBe(1));
  // Equal in content but a different object, which makes the waiting lookup's cache outdated. Its
  // answer is then dropped with an abort error and the step runs a second time; `hold` is resolved
  // by then and no longer delays it.
  dictionaries.dictionaryCatalog = [];
  release();
  expect(await found).toMatchObject({ detail: { headword: "pie" } });
  let isWanted = true;
  const dropped = resolveVideoWordLookup("outro", "BR", undefined, () => isWanted);
  // Changes while the lookup is still under way, so the abort error reaches the caller instead of
  // starting another attempt.
  isWanted = false;
  await expect(dropped).rejects.toMatchObject({ name: "AbortError" });
});

it("sends at most 24 lookups at once and remembers an absence only on full evidence", async () => {
  let release = () => {};
  hold = new Promise<void>((resolve) => {
    release = resolve;
  });
  // Portuguese is used because it skips the read by ID, so each word costs exactly one search.
  const lookups = Array.from({ length: 25 }, (_, index) => loadVideoImportedLookup(`nada${index}`, "pt"));
  // The same word as the 25th lookup, which is still waiting for a place. When one is free, the
  // two must share a request: 25 in all, not 26.
  const joined = loadVideoImportedLookup("nada24", "pt");
  await vi.waitFor(() => expect(requests.length).toBe(24));
  release();
  await Promise.all([...lookups, joined]);
  expect(requests.length).toBe(25);

  // Starts the fake clock at the real time, so that the misses just stored keep a sensible age.
  vi.useFakeTimers({ now: Date.now() });
  await loadVideoImportedLookup("nada1", "pt");
  expect(requests.length).toBe(25);
  // Exactly the lifetime of a miss, which is already too old at that age.
  vi.advanceTimersByTime(15_000);
  await loadVideoImportedLookup("nada1", "pt");
  expect(requests.length).toBe(26);
  // Absences must leave no trace among the known headwords.
  expect(exactHeadwords().size).toBe(0);
});

it("an entry under the asked ID must be the asked word", async () => {
  // Keeps the ID derived from "pie" under another headword. The ID derived again from "cake"
  // differs, and the lookup must fail rather than go on to search.
  server = [{ ...imported("pie", "en"), headword: "cake" }];
  await expect(loadVideoImportedLookup("pie", "en")).rejects.toThrow("词条身份校验失败");
});
