import { inflectionCandidateCompatible } from "../dictionaries/inflection-fit";
import { wordInflections } from "../dictionaries/word-inflections";
import { videoTokenHeadwordIdentity, wordHeadwordIdentity } from "../shared/headword-keys";
import { dictionaryLearningLanguage, formalWordLanguage } from "../shared/learning-language";
import { abortError } from "../shell/problems";
import { words } from "../words/state";
import { isFormalWord } from "../words/word-index-merge";
import type { WordIndexEntry } from "../words/word-records";
import { findWordEntryMatchingSurface } from "./portuguese-lemmatizer";

/** The languages in which a tapped word is looked up. */
export type LookupLanguage = "pt" | "es" | "en";

const LOOKUP_LANGUAGES: readonly LookupLanguage[] = ["pt", "es", "en"];

function lookupLanguage(value: unknown): LookupLanguage | undefined {
  // "BR" is the app's code for Brazilian media; as a language tag it would be Breton.
  const language = /^br$/i.test(String(value)) ? "pt" : dictionaryLearningLanguage(value);
  return LOOKUP_LANGUAGES.find((known) => known === language);
}

/**
 * The order in which languages are tried: where the learner came from, what the subtitles are in, then the
 * rest. Both values may be a media language (BR, PT, EN, ES) or a language tag.
 */
export function videoLookupLanguageOrder(enteredArea: unknown, subtitleSource?: unknown): LookupLanguage[] {
  // A title picked among those of all languages is looked up in its own: "no" means one thing in Spanish, another
  // in Portuguese.
  const area = enteredArea === "ALL" ? subtitleSource : enteredArea;
  const first = lookupLanguage(area) ?? "pt";
  const second = lookupLanguage(subtitleSource) ?? first;
  return [...new Set([first, second, ...LOOKUP_LANGUAGES])];
}

interface HeadwordMaps {
  headwords: Map<string, WordIndexEntry>;
  /** Headwords written with punctuation (etc.), by what a tap leaves of them. */
  tokens: Map<string, WordIndexEntry>;
}

/** A vocabulary is published as a new list whenever anything in it changes, so the list is key enough. */
const mapsByVocabulary = new WeakMap<readonly WordIndexEntry[], Map<string, HeadwordMaps>>();

function headwordMaps(vocabulary: readonly WordIndexEntry[]): Map<string, HeadwordMaps> {
  const known = mapsByVocabulary.get(vocabulary);
  if (known) return known;
  const languages = new Map<string, HeadwordMaps>();
  mapsByVocabulary.set(vocabulary, languages);
  for (const entry of vocabulary) {
    if (!isFormalWord(entry)) continue;
    const language = formalWordLanguage(entry);
    let maps = languages.get(language);
    if (!maps) {
      maps = { headwords: new Map(), tokens: new Map() };
      languages.set(language, maps);
    }
    const headword = wordHeadwordIdentity(entry.word);
    const token = videoTokenHeadwordIdentity(headword);
    if (!maps.headwords.has(headword)) maps.headwords.set(headword, entry);
    if (token && token !== headword && !maps.tokens.has(token)) maps.tokens.set(token, entry);
  }
  return languages;
}

/** The app's own words of a learning language by headword. */
export function videoFormalWordMap(language: string): ReadonlyMap<string, WordIndexEntry> | undefined {
  return headwordMaps(words.words).get(language)?.headwords;
}

/** The app's own entry of a word in any of its forms, in one language. */
export async function videoFormalEntryForSurface(
  surface: string,
  language: LookupLanguage,
  isCurrent: () => boolean,
): Promise<WordIndexEntry | undefined> {
  const maps = headwordMaps(words.words).get(language);
  if (!maps) return undefined;
  const exact =
    maps.headwords.get(wordHeadwordIdentity(surface)) ?? maps.tokens.get(videoTokenHeadwordIdentity(surface));
  if (exact) return exact;
  if (language === "pt") return findWordEntryMatchingSurface(surface, words);

  // Without readable data there are no base forms to try; the dictionaries may still have the word.
  const candidates = await wordInflections.candidates(surface, language).catch(() => []);
  if (!isCurrent()) throw abortError();
  for (const candidate of candidates) {
    const entry = maps.headwords.get(wordHeadwordIdentity(candidate));
    if (entry && inflectionCandidateCompatible(entry, surface, candidate, language)) return entry;
  }
  return undefined;
}
