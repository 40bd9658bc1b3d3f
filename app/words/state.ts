import { readText } from "../shell/storage";
import { createWordForms, type WordForms } from "./word-forms";

/**
 * The words tab and its vocabulary. The vocabulary itself (`words` and its maps) is replaced as a whole by
 * `publishWordIndex` and never changed in place, so whoever holds one of its lists holds a consistent one.
 */
export interface WordsState extends WordForms {
  /** False until the first publication; lists then show that they load. */
  wordsLoaded: boolean;
  loadingWords: boolean;
  /** As stored; readers pass it through `dictionaryLearningLanguage`. */
  wordLanguageTag: string;
  wordSection: string;
}

export const words: WordsState = {
  ...createWordForms([]),
  wordsLoaded: false,
  loadingWords: false,
  wordLanguageTag: readText("veltrana.wordLanguageTag") || "pt",
  wordSection: "hub",
};
