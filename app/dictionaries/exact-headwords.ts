import { wordHeadwordIdentity } from "../shared/headword-keys";
import { dictionaryLearningLanguage } from "../shared/learning-language";

/** Which imported entry a headword leads to, as far as it was asked: the entry's ID, or none after a clear miss. */
export type ExactHeadwords = Map<string, string | undefined>;

let index: ExactHeadwords = new Map();

export const importedExactDetailKey = (word: unknown, languageTag: unknown = "pt"): string =>
  `${dictionaryLearningLanguage(languageTag)}\0${wordHeadwordIdentity(word)}`;

/**
 * The answers that hold for the dictionaries of this moment. A lookup takes them once, at its start: what it
 * learns after the catalog has changed then goes nowhere.
 */
export const exactHeadwords = (): ExactHeadwords => index;

/** The dictionaries have changed: ask again. */
export function forgetExactHeadwords(): void {
  index = new Map();
}
