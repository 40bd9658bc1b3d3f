/*
 * Checks the rules for imported entries on small literal inputs, from single headwords and
 * language tags up to merged entries, study definitions and related dictionaries. Most cases call
 * pure functions and compare whole results, so order and duplicates count too. The last one passes
 * in its own page fetcher and detail loader, so it needs no server.
 */
import { expect, test } from "vitest";
import { catalogLanguages, compare, learningHeadwordAllowed, mergeSummary, thin } from "./imported-rules";
import { relatedHeadwordMatch, relatedSources } from "./related-entries";
import { definitions, numbered } from "./study-definitions";

test("what may be studied", () => {
  const allowed = (word: string, language: string) => learningHeadwordAllowed(word, language);
  // Han text is refused for English and Spanish only, so "书" passes for "pt"; "es-MX" is cut to
  // "es" before the rules apply.
  expect([allowed("书", "en"), allowed("书", "pt"), allowed("niño", "es-MX")]).toEqual([false, true, true]);
  // In turn: a question mark between letters, text decoded twice, no Latin letter at all, and a
  // control character.
  for (const word of ["ni?o", "niÃ±o", "1984", "a\u0007"]) expect(allowed(word, "es"), word).toBe(false);
});

test("a dictionary belongs to the languages it names, a private one to none", () => {
  const languages = (languageTag: string, ...others: string[]) =>
    catalogLanguages({ languageTag, languages: others });
  // "es_ES" and "es" both become "es" and count once, while the private "pt-x-legal" is dropped.
  expect(languages("es_ES", "en-GB", "es", "pt-x-legal")).toEqual(["es", "en"]);
  // A private tag of its own ends the matter, whatever other languages are listed.
  expect(languages("es-x-custom", "es")).toEqual([]);
});

test("words come before phrases", () => {
  const sorted = ["a casa", "casa", "Ábaco", "bar"]
    .map((word) => thin({ id: word, headword: word }))
    .sort(compare);
  // The sort key keeps accents, so "ábaco" follows "casa" by character code; only the index letter
  // loses its accent.
  expect(sorted.map((entry) => entry.word)).toEqual(["bar", "casa", "Ábaco", "a casa"]);
  expect(sorted[2]?.letter).toBe("A");
});

test("merging keeps what either side knows and trusts the better levels", () => {
  const old = { id: "1", levels: ["B1"], gradeSource: "dictionary", sceneCategoryIDs: ["imported-general"] };
  const fresh = { id: "1", levels: ["A1"], sceneCategoryIDs: ["food"], studyDefinitions: ["casa"] };
  // "dictionary" ranks 3 and levels without a source rank 2, so B1 wins. The fallback scene gives
  // way to a real one.
  expect(mergeSummary(old, fresh, "es")).toMatchObject({
    levels: ["B1"],
    sceneCategoryIDs: ["food"],
    studyDefinitions: ["casa"],
  });
});

test("definitions come prepared, once each and numbered anew", () => {
  const source = { id: "s", dictionaryID: "d", studyDefinitions: [" casa ", "", "casa", "lar"] };
  expect(definitions({ id: "1", sources: [source] })).toEqual(["casa", "lar"]);
  // An empty list of the entry's own still counts as prepared, so the sources aren't consulted.
  expect(definitions({ id: "1", studyDefinitions: [], sources: [source] })).toEqual([]);
  // Old numbers go before duplicates are compared, which makes "1. uno" and "uno" one definition.
  expect(numbered(["1. uno", "uno", "2) dos"])).toBe("1. uno\n\n2. dos");
});

test("a headword is the same word with its part of speech behind it", () => {
  const match = (candidate: string) => relatedHeadwordMatch(candidate, "banco");
  // 2 is the same word whatever its case, 1 the word plus a part of speech, 0 no match; "(plural)"
  // is not accepted as one.
  expect(["Banco", "banco (m.)", "banco (m / f)", "banco (plural)", "banca"].map(match)).toEqual([
    2, 1, 1, 0, 0,
  ]);
});

test("other dictionaries of the language supply, miss or fail on their own", async () => {
  const dictionary = (id: string) => ({ id, displayName: id, languageTag: "es", currentRevisionID: "new" });
  const source = (revisionID: string) => ({ id: `banco-${revisionID}`, dictionaryID: "has", revisionID });
  const detail = { id: "1", headword: "banco", languageTag: "es" };
  const result = await relatedSources({
    detail,
    catalog: [...["has", "lacks", "fails"].map(dictionary), { ...dictionary("other"), languageTag: "en" }],
    async fetchPage(_language, _query, dictionaryID) {
      if (dictionaryID === "fails") throw new Error("503");
      return { items: dictionaryID === "has" ? [{ id: "1", headword: "Banco", languageTag: "es" }] : [] };
    },
    // The copy at hand is of an older revision.
    loadDetail: async (_id, force) => ({ ...detail, sources: [source(force ? "new" : "old")] }),
  });
  // Getting the "new" source takes a forced load, since the unforced copy has the old revision.
  // The English dictionary must not appear under missing.
  expect(result).toMatchObject({ sources: [source("new")], missing: ["lacks"] });
  expect([...(result?.errors ?? [])]).toEqual([["fails", "503"]]);
});
