import { findWordEntryMatchingSurface } from "../../app/lookup/portuguese-lemmatizer";
import type { MediaLanguage } from "../../app/shared/constants";
import { createWordForms } from "../../app/words/word-forms";
import type { WordIndexEntry } from "../../app/words/word-records";
import type { Series } from "../media/dialogues";

/** Every word spoken in one of the languages, as written, with the line where it comes first. */
export function spokenWords(series: Series[], languages: MediaLanguage[]): Map<string, string> {
  const words = new Map<string, string>();
  const lines = series
    .flatMap(({ resources }) => resources.flatMap(({ episodes }) => episodes))
    .flatMap((e) => e.lines);
  for (const { text } of lines) {
    for (const language of languages) {
      const line = text[language] ?? "";
      for (const [word] of line.matchAll(/\p{L}+(?:[-'’]\p{L}+)*/gu))
        if (!words.has(word)) words.set(word, line);
    }
  }
  return words;
}

/** The entry that the app opens for each spoken Portuguese word. */
export function openedEntries(
  spoken: Iterable<string>,
  entries: WordIndexEntry[],
): Map<string, WordIndexEntry | undefined> {
  const forms = createWordForms(entries);
  return new Map(Array.from(spoken, (word) => [word, findWordEntryMatchingSurface(word, forms)]));
}
