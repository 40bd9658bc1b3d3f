/*
 * Runs the lookup, the detail cache and the promoted words against a small fake server made of
 * `entries`. Each test fills that list, and `requests` notes what was asked, so the tests can
 * check how often the network was used as well as what was found. Remembered headwords and known
 * summaries are cleared before each test, because they live in modules that the tests share. The
 * tests of base forms bypass the server and pass in their own `loadExact`.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { words } from "../words/state";
import { publishWordIndex } from "../words/word-index";
import { exactHeadwords, forgetExactHeadwords } from "./exact-headwords";
import { loadExactImportedDetailForWord, loadLanguageAwareImportedDetailForWord } from "./imported-lookups";
import { cachedImportedDetail, cacheImportedLexemeDetail, loadImportedLexemeDetail } from "./lexeme-details";
import type { ImportedLexemeDetail } from "./lexeme-records";
import { formalStudyEntry, formalWordForImportedEntry, importedFormalWordID } from "./promoted-words";
import { dictionaries } from "./state";
import { wordInflections } from "./word-inflections";

vi.mock("../words/surfaces", () => ({ refreshVocabularySurfaces: () => {} }));

const hex = (digit: string) => digit.repeat(64);
/** The server's entries and the requests that it got. */
let entries: ImportedLexemeDetail[];
let requests: string[];

beforeEach(() => {
  entries = [];
  requests = [];
  forgetExactHeadwords();
  dictionaries.importedLexemeByID.clear();
  vi.stubGlobal("fetch", async (address: string) => {
    const url = new URL(address);
    // A search is noted by its query, such as "avó", and an entry by the last four characters of
    // its ID, such as "bbbb". The length of the list counts both kinds.
    requests.push(
      url.pathname.includes("search") ? (url.searchParams.get("q") ?? "") : url.pathname.slice(-4),
    );
    if (url.pathname.endsWith("search")) return Response.json({ items: entries });
    const id = url.pathname.split("/").at(-1) ?? "";
    const detail = entries.find((entry) => entry.id === id || entry.legacyIDs?.includes(id));
    return detail ? Response.json(detail) : Response.json({ error: "none" }, { status: 404 });
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

it("finds a headword with its accents, once for all who ask", async () => {
  entries = [
    { id: hex("a"), headword: "avo", languageTag: "pt" },
    { id: hex("b"), headword: "Avó", languageTag: "pt-BR" },
  ];
  const both = await Promise.all([
    loadExactImportedDetailForWord("avó"),
    loadExactImportedDetailForWord(" AVÓ "),
  ]);
  // The entry "avo" comes first in the answer and must lose, since accents count while case and
  // outer spaces don't.
  expect(both.map((detail) => detail?.id)).toEqual([hex("b"), hex("b")]);
  // One search and one detail request, although two callers asked at the same time.
  expect(requests.length).toBe(2);
  // A miss is remembered until the dictionaries change.
  expect(await loadExactImportedDetailForWord("avô")).toBeUndefined();
  expect(await loadExactImportedDetailForWord("avô")).toBeUndefined();
  expect(requests.length).toBe(3);
  // One hit and one miss, both kept under their own key.
  expect(exactHeadwords().size).toBe(2);
});

it("asks for twelve base forms, three at a time, and keeps a weak one for the end", async () => {
  // Thirteen forms, "forma" to "formm", one more than the lookup is willing to ask for.
  const forms = Array.from({ length: 13 }, (_, index) => `form${String.fromCharCode(97 + index)}`);
  vi.spyOn(wordInflections, "candidates").mockResolvedValue(forms);
  vi.spyOn(wordInflections, "candidateKind").mockReturnValue("nominal");
  const asked: string[] = [];
  let active = 0;
  let most = 0;
  const loadExact = async (word: string) => {
    asked.push(word);
    active += 1;
    most = Math.max(most, active);
    // Keeps each call open for a timer turn, so that the calls of one batch overlap and `most` can
    // count them.
    await new Promise((resolve) => setTimeout(resolve));
    active -= 1;
    // Neither of these two entries ends the search. The other forms are still asked, and "formb"
    // is returned at the end with its mark.
    if (word === "formb") return { id: hex("b"), partOfSpeech: ["proper noun"] };
    return word === "formc" ? { id: hex("c"), partOfSpeech: ["verb"] } : undefined;
  };
  const found = await loadLanguageAwareImportedDetailForWord("forms", "en", { loadExact });
  expect(found).toMatchObject({ id: hex("b"), _lookupWeakInflection: true });
  // The written form and twelve base forms make 13.
  expect([asked.length, asked[0], most]).toEqual([13, "forms", 3]);
});

it("Portuguese is asked for the written form only", async () => {
  const loadExact = vi.fn(async () => undefined);
  await loadLanguageAwareImportedDetailForWord("casas", "pt-BR", { loadExact });
  expect(loadExact.mock.calls).toEqual([["casas", "pt"]]);
});

it("keeps six details of 2 MiB, and none that is larger", async () => {
  const detail = (digit: string, bytes: number) => {
    const empty = { id: hex(digit), headword: "" };
    // "é" takes two bytes in UTF-8, hence the division. The empty form has 87 characters, so the
    // count for 2 MiB ends in a half, which `repeat` drops: the JSON has 2,097,151 bytes, one
    // below 2 MiB. With `size + 2` it has 2,097,153 and is too large.
    return { ...empty, headword: "é".repeat((bytes - JSON.stringify(empty).length) / 2) };
  };
  const size = 2 * 1024 * 1024;
  for (const digit of "1234567")
    expect(cacheImportedLexemeDetail(hex(digit), detail(digit, size))).toBe(true);
  expect([..."1234567"].filter((digit) => cachedImportedDetail(hex(digit))).join("")).toBe("234567");
  // "7" was in the cache until now. The refused detail also removes the older one under the same
  // ID.
  expect(cacheImportedLexemeDetail(hex("7"), detail("7", size + 2))).toBe(false);
  expect(cachedImportedDetail(hex("7"))).toBeUndefined();
});

it("loads an entry once, also by an old ID, and keeps the labels of its list form", async () => {
  const id = hex("c");
  entries = [{ id, legacyIDs: [hex("d")], headword: "run", languageTag: "en", sources: [] }];
  const summary = { ...entries[0], word: "run", letter: "R", levels: ["A1"], tags: ["verb"], imported: true };
  dictionaries.importedLexemeByID.set(id, summary as never);
  // The ID is an old one and in upper case, while the fake server knows it only in lower case. Ten
  // callers at once still make a single request.
  await Promise.all(Array.from({ length: 10 }, () => loadImportedLexemeDetail(hex("D"))));
  expect(requests.length).toBe(1);
  expect(dictionaries.importedLexemeByID.get(id)).toMatchObject({ levels: ["A1"], tags: ["verb"] });
  // One character is not a full ID of 64, so the promise rejects.
  await expect(loadImportedLexemeDetail("d")).rejects.toThrow();
});

it("a word made from an imported entry stands for it as long as the headword is the same", () => {
  const source = "f34d8f84c2f4f76398743b1c5db6f9e5e6d7261111b258118f2274d45213636a";
  const id = importedFormalWordID("en", source);
  expect([id, importedFormalWordID("es", source)]).toEqual([
    "ca458cca-0a59-8684-bc0a-91776cdd985b",
    "48641bbe-9257-8c58-9fbe-23c626170717",
  ]);
  expect([importedFormalWordID("pt", source), importedFormalWordID("en", source.toUpperCase())]).toEqual([
    "",
    "",
  ]);
  const word = { id, word: "café", letter: "C", tags: [], levels: [], shard: "cloud", languageTag: "en" };
  publishWordIndex([{ ...word, sourceImportedLexemeID: source }]);
  const entry = { id: source, languageTag: "en-GB" };
  // An "e" with a combining accent equals "é" here, and "en-GB" matches "en". Case does count,
  // unlike in the headword lookup: "Café" is a different word.
  expect(formalWordForImportedEntry({ ...entry, headword: "cafe\u0301" })?.id).toBe(id);
  expect(formalWordForImportedEntry({ ...entry, headword: "Café" })).toBeUndefined();
  expect(words.words.map(formalStudyEntry)[0]).toMatchObject({ id: source, formalWordID: id });
});
