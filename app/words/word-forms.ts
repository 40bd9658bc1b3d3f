import { normalizeWordSearch, wordHeadwordIdentity } from "../shared/headword-keys";
import type { WordIndexEntry } from "./word-records";

/** A vocabulary with the maps by which a written Portuguese form finds its entry. Never changed once made. */
export interface WordForms {
  readonly words: readonly WordIndexEntry[];
  readonly wordMap: ReadonlyMap<string, WordIndexEntry>;
  /** Headword as written, in lower case. Where several entries share one, the first of the list has it. */
  readonly wordExactFormMap: ReadonlyMap<string, WordIndexEntry>;
  /** The same without accents. */
  readonly wordFormMap: ReadonlyMap<string, WordIndexEntry>;
  /** What the lemmatizer found for a form, `undefined` for nothing. Its answers hold for these maps only. */
  readonly wordLookupCache: Map<string, WordIndexEntry | undefined>;
}

/** Whether the forms of a word are looked up as Portuguese. */
function hasPortugueseForms(entry: WordIndexEntry): boolean {
  return !entry.deleted && /^(?:pt|pt-br|pt-pt)$/i.test(entry.languageTag ?? "pt");
}

export function createWordForms(words: readonly WordIndexEntry[]): WordForms {
  const wordMap = new Map<string, WordIndexEntry>();
  const wordExactFormMap = new Map<string, WordIndexEntry>();
  const wordFormMap = new Map<string, WordIndexEntry>();
  const put = (map: Map<string, WordIndexEntry>, key: string, entry: WordIndexEntry) => {
    if (key && !map.has(key)) map.set(key, entry);
  };
  for (const entry of words) {
    wordMap.set(entry.id, entry);
    if (!hasPortugueseForms(entry)) continue;
    put(wordExactFormMap, wordHeadwordIdentity(entry.word), entry);
    put(wordFormMap, normalizeWordSearch(entry.word), entry);
  }
  return { words, wordMap, wordExactFormMap, wordFormMap, wordLookupCache: new Map() };
}
