import { dictionaries } from "../dictionaries/state";
import { wordLookupPort } from "../player/ports";
import { player } from "../player/state";
import type { Area } from "../shell/area";
import { $ } from "../shell/dom";
import { connectPort } from "../shell/ports";
import { words } from "../words/state";
import { followImageTrack } from "./detail-body";
import { dictionaryLookupTokenAllowed } from "./lookup-token";
import { crossReferencePort } from "./ports";
import { lookup } from "./state";
import { closeWord, openWord } from "./word-page";
import {
  closePlayerWordPeek,
  discardWordPeeks,
  openDictionaryWordPeek,
  openPlayerWordPeek,
  openWordPeek,
  peekLookupContext,
  retryWordPeek,
} from "./word-peek";
import { speakDictionaryWord } from "./word-speech";

const playerIsShown = (): boolean => player.session !== undefined && $(".player-page") !== undefined;

/** Looks a word up on the surface that the learner is on: nothing ever replaces the player. */
async function lookUpHere(
  word: string,
  languageTag: string | undefined,
  element: HTMLElement,
): Promise<void> {
  if (playerIsShown()) await openPlayerWordPeek(word);
  else await openDictionaryWordPeek(word, { languageTag, videoLookupContext: peekLookupContext(element) });
}

function lookUpTapped(element: HTMLElement): Promise<void> {
  const { word = "", language } = element.dataset;
  const entry = element.closest<HTMLElement>("[data-dictionary-entry-language]");
  return lookUpHere(word, language || entry?.dataset.dictionaryEntryLanguage, element);
}

/** A word of a list opens as a page, but not from a sheet that belongs to a video: the learner stays there. */
function openListedWord(element: HTMLElement): Promise<void> {
  const { importedId, id = "" } = element.dataset;
  const wordID = importedId || id;
  const staysInSheet =
    element.closest(".player-word-peek") && (playerIsShown() || peekLookupContext(element) !== undefined);
  if (!staysInSheet) return openWord(wordID);
  const entry = words.wordMap.get(wordID) ?? dictionaries.importedLexemeByID.get(wordID);
  return lookUpHere(element.dataset.word || entry?.word || "", undefined, element);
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
    "open-word": openListedWord,
    "close-word": closeWord,
    "word-inline-lookup": lookUpTapped,
    "dictionary-cross-reference": (element) =>
      openCrossReference(element.dataset.word ?? "", element.dataset.language ?? "", element),
    "speak-word": ({ dataset }) => speakDictionaryWord(dataset.word ?? "", dataset.locale),
    "close-player-word-peek": (button) => {
      const sheet = button.closest<HTMLElement>(".player-word-peek") ?? undefined;
      closePlayerWordPeek(true, sheet);
    },
    "leave-word-peek": (sheet, event) => {
      if (event.target === sheet) closePlayerWordPeek(true, sheet);
    },
    "retry-word-peek": retryWordPeek,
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
