/*
 * Plugs the vocabulary into the account, media and player ports as a side effect of being
 * imported, so those areas reach its words without importing it.
 */
import { wordsPort as accountWords } from "../account/ports";
import { wordsPort as mediaWords } from "../media/ports";
import { wordListPort } from "../player/ports";
import type { Area } from "../shell/area";
import { connectPort } from "../shell/ports";
import { words } from "./state";
import { loadWords, requestWords } from "./word-index";
import { findWords, wordRow } from "./word-rows";

connectPort(accountWords, {
  formalWord: (id) => words.wordMap.get(id),
  needWords: requestWords,
});

connectPort(mediaWords, {
  // Loaded is tested first: a reload over an existing list still reports "ready".
  wordListState: () => (words.wordsLoaded ? "ready" : words.loadingWords ? "loading" : "idle"),
  loadWords,
  findWords: (query, limit) => findWords(query, limit).map(wordRow),
});
connectPort(wordListPort, { prefetchWords: requestWords });

/** The app's own vocabulary. */
export const wordsArea: Area = { name: "words" };
