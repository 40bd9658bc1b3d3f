import type { AccountContext } from "../shell/account-context";
import { readText } from "../shell/storage";
import { createWordForms, type WordForms } from "./word-forms";

/** The app's own Portuguese words as its data file has them, usable before the server's list arrives. */
export interface BundledWordIndex extends WordForms {
  /** The account for which the file was read. */
  owner: AccountContext;
}

/**
 * The words tab and its vocabulary. The vocabulary itself (`words` and its maps) is replaced as a whole by
 * `publishWordIndex` and never changed in place, so whoever holds one of its lists holds a consistent one.
 */
export interface WordsState extends WordForms {
  /** False until the first publication; lists then show that they load. */
  wordsLoaded: boolean;
  loadingWords: boolean;
  /** Settles as soon as the running load has read the app's own file; nothing when that failed. */
  videoBundledWordsReadyPromise: Promise<BundledWordIndex | undefined> | undefined;
  /** As stored; readers pass it through `dictionaryLearningLanguage`. */
  wordLanguageTag: string;
  wordSection: string;
}

export const words: WordsState = {
  ...createWordForms([], () => false),
  wordsLoaded: false,
  loadingWords: false,
  videoBundledWordsReadyPromise: undefined,
  wordLanguageTag: readText("veltrana.wordLanguageTag") || "pt",
  wordSection: "hub",
};
