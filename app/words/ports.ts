import { definePort } from "../shell/ports";
import type { WordDetail, WordIndexEntry } from "./word-records";

/** What the vocabulary asks of the screens and caches that are built on it. */
export const vocabularyPort = definePort({
  /** Redraws the results of the words tab. */
  refreshResults: (_keepScroll: boolean): void => {},
  /** The short meaning that a list shows for a word, if it has one. */
  entrySummary: (_entry: WordIndexEntry): string => "",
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

/** What the lists of the words tab do with the full entry of a word, whoever loads it. */
export const wordDetailPort = definePort({
  /** An entry is about to be asked for. The answer comes back with what the server sends. */
  requested: (_entry: WordIndexEntry): unknown => undefined,
  /** An entry came in: from the server with the answer above, from the app's own copy without. */
  loaded: (_entry: WordIndexEntry, _detail: WordDetail, _request: unknown): void => {},
});
