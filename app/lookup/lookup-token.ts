import { dictionaryPrimaryLanguage } from "../shared/learning-language";

const LATIN_LANGUAGES = new Set(["pt", "en", "es", "fr", "it", "de"]);
const DEFINITION_WORD_LENGTH = 96;

/** Whether a tapped or selected text may be looked up: a word of its language, not punctuation or a paragraph. */
export function dictionaryLookupTokenAllowed(
  token: string,
  languageTag: string,
  maximumLength = 320,
): boolean {
  const word = token.trim();
  if (!word || word.length > maximumLength || !/[\p{L}\p{N}]/u.test(word)) return false;
  return !LATIN_LANGUAGES.has(dictionaryPrimaryLanguage(languageTag)) || /\p{Script=Latin}/u.test(word);
}

/** The same test for the words of a definition, which decides what can be tapped there. */
export function dictionaryDefinitionLookupToken(token: string, languageTag: string): boolean {
  return dictionaryLookupTokenAllowed(token, languageTag, DEFINITION_WORD_LENGTH);
}

export interface WordMatch {
  word: string;
  start: number;
}

/** Runs of letters and digits; an apostrophe or a hyphen joins two runs when it stands between them. */
const LETTER_RUNS = /[\p{L}\p{M}\p{Nd}]+(?:['’-][\p{L}\p{M}\p{Nd}]+)*/gu;

function segmentedWords(text: string, languageTag: string): WordMatch[] {
  try {
    const segmenter = new Intl.Segmenter(languageTag, { granularity: "word" });
    return [...segmenter.segment(text)]
      .filter((part) => part.isWordLike)
      .map((part) => ({ word: part.segment, start: part.index }));
  } catch {
    return [];
  }
}

/** The words of a definition's text that can be looked up, with their places. */
export function definitionWords(text: string, languageTag: string): WordMatch[] {
  const allowed = (match: WordMatch) => dictionaryDefinitionLookupToken(match.word, languageTag);
  const segmented = segmentedWords(text, languageTag).filter(allowed);
  if (segmented.length > 0) return segmented;
  return [...text.matchAll(LETTER_RUNS)]
    .map((match) => ({ word: match[0], start: match.index }))
    .filter(allowed);
}

/** Whether a word of a Portuguese text may as well be English: plain letters, joined by hyphens or apostrophes. */
export const isASCIIEnglishLookupCandidate = (value: string): boolean =>
  /^[a-z]+(?:[-'’][a-z]+)*$/i.test(value.trim());
