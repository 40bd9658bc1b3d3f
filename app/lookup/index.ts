/*
 * Connects word lookup to the shell and to the player's port, while the code that does the work
 * sits behind a dynamic import. Actions and port calls that open something go through `entries`.
 * Questions about the present state and clean-up go through `entries.loaded`, which does nothing
 * before the module is there.
 */
import { wordLookupPort } from "../player/ports";
import type { Area } from "../shell/area";
import { later } from "../shell/later";
import { connectPort } from "../shell/ports";
import { lookup } from "./state";

/** Until they are there, no word is open. */
const entries = later(() => import("./entries"));

connectPort(wordLookupPort, {
  async openPlayerWordPeek(word) {
    await entries.openPlayerWordPeek(word);
  },
  async openDictionaryWordPeek(word, options) {
    await entries.openDictionaryWordPeek(word, options);
  },
  async lookupReaderWord(word, options) {
    await entries.openDictionaryWordPeek(word, options);
  },
  // Answers at once rather than with a promise, so it can't wait for the module and gives
  // undefined without it.
  peekLookupContext: (element) => entries.loaded?.peekLookupContext(element),
});

/** Pages of other kinds end the load of a word page. */
function leaveWordPage(className = ""): void {
  // A changed number marks the running load as outdated. Closing a page passes no class name and
  // therefore always counts up.
  if (!className.includes("word-page")) lookup.wordDetailRequestID += 1;
}

/** Every word leads to its entry. */
export const lookupArea: Area = {
  name: "lookup",
  actions: {
    "open-word": entries.openListedWord,
    "close-word": entries.closeWord,
    "word-inline-lookup": entries.lookUpTapped,
    "dictionary-cross-reference": (element) =>
      entries.openCrossReference(element.dataset.word ?? "", element.dataset.language ?? "", element),
    "speak-word": ({ dataset }) => entries.speakDictionaryWord(dataset.word ?? "", dataset.locale),
    "close-player-word-peek": (button) => {
      const sheet = button.closest<HTMLElement>(".player-word-peek") ?? undefined;
      entries.closePlayerWordPeek(true, sheet);
    },
    "leave-word-peek": (sheet, event) => {
      // Clicks inside the sheet bubble up to here too; only one on the sheet element itself closes
      // it.
      if (event.target === sheet) entries.closePlayerWordPeek(true, sheet);
    },
    "retry-word-peek": entries.retryWordPeek,
  },
  scroll: [{ match: ".word-image-track", run: entries.followImageTrack }],
  layers: {
    "word-peek": {
      // Without the module both sides are undefined, which correctly reads as closed.
      isOpen: () => entries.loaded?.openWordPeek() !== undefined,
      close: () => entries.loaded?.closePlayerWordPeek(true, entries.loaded.openWordPeek()),
    },
  },
  moments: {
    pageOpening: { "word-peeks": () => entries.loaded?.discardWordPeeks(), "word-detail": leaveWordPage },
    pageClosing: {
      "word-peeks": () => entries.loaded?.discardWordPeeks(),
      "word-detail": () => leaveWordPage(),
    },
  },
};
