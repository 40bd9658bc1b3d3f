/*
 * Pins down which texts count as words that can be looked up, up to which length, and which words
 * are taken out of a definition's text.
 */
import { expect, test } from "vitest";
import {
  definitionWords,
  dictionaryDefinitionLookupToken,
  dictionaryLookupTokenAllowed,
} from "./lookup-token";

// The length limit is inclusive, so 320 letters pass and 321 don't. Digits are enough in Japanese,
// but a language written in Latin letters needs at least one of them, which "2024" lacks.
test.each([
  ["casa", "pt-BR", true],
  ["葡萄", "pt", false],
  ["葡萄", "ja", true],
  ["2024", "ja", true],
  ["2024", "en", false],
  ["…", "ja", false],
  ["  ", "pt", false],
  ["a".repeat(320), "en", true],
  ["a".repeat(321), "en", false],
])("%s may be looked up in %s: %s", (token, language, allowed) => {
  expect(dictionaryLookupTokenAllowed(token, language)).toBe(allowed);
});

test("a word of a definition may be shorter only", () => {
  expect(dictionaryDefinitionLookupToken("a".repeat(96), "en")).toBe(true);
  expect(dictionaryDefinitionLookupToken("a".repeat(97), "en")).toBe(false);
});

test("words are found in mixed text, and by their letters where the language has no rules", () => {
  const found = (text: string, language: string) => definitionWords(text, language).map(({ word }) => word);
  // The Chinese words are dropped because Portuguese asks for a Latin letter.
  expect(found("葡萄 (uva), 房子 (casa)", "pt")).toEqual(["uva", "casa"]);
  // An unknown language: a hyphen or an apostrophe joins letters only between them.
  expect(found("well-being, l’eau pre- 'tis", "not a language")).toEqual([
    "well-being",
    "l’eau",
    "pre",
    "tis",
  ]);
});
