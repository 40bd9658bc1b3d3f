import { wordsPort as accountWords } from "../account/ports";
import type { Area } from "../shell/area";
import { connectPort } from "../shell/ports";
import { words } from "./state";
import { requestWords } from "./word-index";

connectPort(accountWords, {
  formalWord: (id) => words.wordMap.get(id),
  needWords: requestWords,
});

/** The app's own vocabulary. */
export const wordsArea: Area = { name: "words" };
