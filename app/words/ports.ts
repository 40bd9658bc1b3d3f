import { definePort } from "../shell/ports";
import type { WordIndexEntry } from "./word-records";

/** What the vocabulary asks of the screens and caches that are built on it. */
export const vocabularyPort = definePort({
  /** Redraws the results of the words tab. */
  refreshResults: (_keepScroll: boolean): void => {},
  /** Redraws the saved words when they are shown. */
  refreshSavedWords: (): void => {},
  /** Puts the picture topics that reviewers chose onto a newly published vocabulary. */
  applySceneCategories: (): void => {},
  refreshSceneCategories: (_force: boolean): void => {},
  /** Loads short explanations for rows that have none; `force` also renews those of the server's words. */
  hydrateRows: (_force: boolean): void => {},
  /** The same for one changed word, before all others. */
  hydrateRow: (_entry: WordIndexEntry): void => {},
});
