/*
 * Checks that the inflection data and the sample dictionaries fit together. The first test takes
 * the words of the dialogues through the page's own resolver, fed from files built in memory, and
 * looks for the results among the headwords. The second one skips the files and compares single
 * forms with their expected bases.
 */
import { expect, it } from "vitest";
import { createResolver } from "../../app/dictionaries/word-inflections";
import { wordHeadwordIdentity } from "../../app/shared/headword-keys";
import { readSeries } from "../media/dialogues";
import { spokenWords } from "../words/coverage";
import { inflectionFiles } from "./inflection-files";
import { readInflectedForms, readSampleDictionaries } from "./sample-dictionaries";

const files = inflectionFiles(readInflectedForms());
const { candidates } = createResolver({
  // The resolver asks for paths inside word-inflections/, while the map knows bare file names.
  loadJSON: async (path: string) => files.get(path.replace("word-inflections/", "")),
});

it("leads every English and Spanish word of the sample dialogues to a dictionary entry", async () => {
  const series = readSeries("content/series");
  // Names of the cast need no entry.
  const names = new Set(series.flatMap(({ cast }) => cast.map(({ name }) => name)));
  const missing: string[] = [];
  for (const { languageTag, entries } of readSampleDictionaries()) {
    const headwords = new Set(entries.map(({ headword }) => wordHeadwordIdentity(headword)));
    const spoken = spokenWords(series, [languageTag === "en" ? "EN" : "ES"]);
    for (const [word, line] of spoken) {
      if (names.has(word) || headwords.has(wordHeadwordIdentity(word))) continue;
      const found = (await candidates(word, languageTag)).some((candidate) => headwords.has(candidate));
      // Keeps the line beside the word, so that a failure shows where it is spoken.
      if (!found) missing.push(`${word}: ${line}`);
    }
  }
  expect(missing).toEqual([]);
});

it.each([
  [
    "en",
    "went stopped making lying children watches happier learned",
    "go stop make lie child watch happy learn",
  ],
  [
    "es",
    "busqué empiece leyó durmió pidiendo conozco sigo hizo",
    "buscar empezar leer dormir pedir conocer seguir hacer",
  ],
  ["es", "hubiera canciones pequeñas felices amiga señora", "haber canción pequeño feliz amigo señor"],
])("knows irregular forms and changes of spelling in %s: %s", (language, forms, bases) => {
  const known = readInflectedForms().get(language);
  // Forms and bases pair up by position, "went" with "go". Only the first base counts, so the
  // order of the candidates is tested too.
  expect(forms.split(" ").map((form) => known?.get(form)?.[0])).toEqual(bases.split(" "));
});
