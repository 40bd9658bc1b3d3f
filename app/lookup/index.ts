import { wordLookupPort } from "../player/ports";
import { player } from "../player/state";
import type { Area } from "../shell/area";
import { $ } from "../shell/dom";
import { connectPort } from "../shell/ports";
import { followImageTrack } from "./detail-body";
import { dictionaryLookupTokenAllowed } from "./lookup-token";
import { crossReferencePort } from "./ports";
import { lookup } from "./state";
import { closeWord, openWordFrom } from "./word-page";
import {
  closePlayerWordPeek,
  discardWordPeeks,
  openDictionaryWordPeek,
  openPlayerWordPeek,
  openWordPeek,
  peekLookupContext,
} from "./word-peek";
import { speakDictionaryWord } from "./word-speech";

/** Looks a word up on the surface that the learner is on: nothing ever replaces the player. */
async function lookUpHere(
  word: string,
  languageTag: string | undefined,
  element: HTMLElement,
): Promise<void> {
  if (player.session && $(".player-page")) await openPlayerWordPeek(word);
  else await openDictionaryWordPeek(word, { languageTag, videoLookupContext: peekLookupContext(element) });
}

function lookUpTapped(element: HTMLElement): Promise<void> {
  const { word = "", language } = element.dataset;
  const page = element.closest<HTMLElement>(".word-page");
  return lookUpHere(word, language || page?.dataset.dictionaryEntryLanguage, element);
}

async function openCrossReference(word: string, languageTag: string, origin: HTMLElement): Promise<void> {
  if (origin.isConnected && dictionaryLookupTokenAllowed(word, languageTag))
    await lookUpHere(word, languageTag, origin);
}

connectPort(crossReferencePort, { open: openCrossReference });
connectPort(wordLookupPort, {
  async openPlayerWordPeek(word) {
    await openPlayerWordPeek(word);
  },
  async openDictionaryWordPeek(word, options) {
    await openDictionaryWordPeek(word, options);
  },
  async lookupReaderWord(word, options) {
    await openDictionaryWordPeek(word, options);
  },
  peekLookupContext,
});

/** Pages of other kinds end the load of a word page. */
function leaveWordPage(className = ""): void {
  if (!className.includes("word-page")) lookup.wordDetailRequestID += 1;
}

/** Every word leads to its entry. */
export const lookupArea: Area = {
  name: "lookup",
  actions: {
    "open-word": openWordFrom,
    "close-word": closeWord,
    "word-inline-lookup": lookUpTapped,
    "dictionary-cross-reference": (element) =>
      openCrossReference(element.dataset.word ?? "", element.dataset.language ?? "", element),
    "speak-word": ({ dataset }) => speakDictionaryWord(dataset.word ?? "", dataset.locale),
    "close-player-word-peek": (button) => {
      const sheet = button.closest<HTMLElement>(".player-word-peek") ?? undefined;
      closePlayerWordPeek(true, sheet);
    },
  },
  scroll: [{ match: ".word-image-track", run: followImageTrack }],
  layers: {
    "word-peek": {
      isOpen: () => openWordPeek() !== undefined,
      close: () => closePlayerWordPeek(true, openWordPeek()),
    },
  },
  moments: {
    pageOpening: { "word-peeks": discardWordPeeks, "word-detail": leaveWordPage },
    pageClosing: { "word-peeks": discardWordPeeks, "word-detail": () => leaveWordPage() },
  },
};
