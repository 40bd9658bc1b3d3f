/*
 * Checks which phonetic spellings are taken out of English definitions, and which buttons, in what
 * order and with which one active, a language tag leads to.
 */
import { expect, test } from "vitest";
import { importedDictionaryPronunciations, importedDictionaryPronunciationsHTML } from "./word-speech";

test("an English definition gives its first two different pronunciations", () => {
  const sources = [
    { definitionHTML: "<b>BrE</b>&nbsp;/ˈwɔː tə/ NAmE&#xA0;<i>/ˈwɔːtər/</i> BrE /ˈwɔːtə/" },
    { definitionText: "BrE /ˈwɒtə/" },
  ];
  expect(importedDictionaryPronunciations(sources)).toEqual([
    { label: "BrE", phonetic: "/ˈwɔːtə/" },
    { label: "NAmE", phonetic: "/ˈwɔːtər/" },
  ]);
  // The first pair of slashes has a line break between them, and the later slashes follow no
  // label, so nothing matches.
  expect(importedDictionaryPronunciations([{ definitionText: "bre /a\nb/ nothing // and/or" }])).toEqual([]);
});

// The underscore form counts as European Portuguese only once its tag has been made canonical.
test.each([
  ["pt", ["pt-BR active", "pt-PT"]],
  ["pt_pt", ["pt-BR", "pt-PT active"]],
  ["en-GB", ["en-US", "en-GB"]],
  ["es", ["es-ES"]],
  ["fr", ["fr"]],
])("a word in %s is spoken as %j", (languageTag, spoken) => {
  const markup = importedDictionaryPronunciationsHTML({ languageTag, headword: "a" }, "buttons").toString();
  const buttons = [...markup.matchAll(/class="([^"]*)"[^>]*data-locale="([^"]*)"/g)];
  expect(
    buttons.map(([, names = "", locale]) => (/\bactive\b/.test(names) ? `${locale} active` : locale)),
  ).toEqual(spoken);
});
