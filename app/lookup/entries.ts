import { dictionaries } from "../dictionaries/state";
import { player } from "../player/state";
import { $ } from "../shell/dom";
import { connectPort } from "../shell/ports";
import { words } from "../words/state";
import { dictionaryLookupTokenAllowed } from "./lookup-token";
import { crossReferencePort } from "./ports";
import { openWord } from "./word-page";
import { openDictionaryWordPeek, openPlayerWordPeek, peekLookupContext } from "./word-peek";

/** The pages and sheets of words: everything behind a tap on a word. They load as one. */

export { followImageTrack } from "./detail-body";
export { closeWord } from "./word-page";
export {
  closePlayerWordPeek,
  discardWordPeeks,
  openDictionaryWordPeek,
  openPlayerWordPeek,
  openWordPeek,
  peekLookupContext,
  retryWordPeek,
} from "./word-peek";
export { speakDictionaryWord } from "./word-speech";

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

export function lookUpTapped(element: HTMLElement): Promise<void> {
  const { word = "", language } = element.dataset;
  const entry = element.closest<HTMLElement>("[data-dictionary-entry-language]");
  return lookUpHere(word, language || entry?.dataset.dictionaryEntryLanguage, element);
}

/** A word of a list opens as a page, but not from a sheet that belongs to a video: the learner stays there. */
export function openListedWord(element: HTMLElement): Promise<void> {
  const { importedId, id = "" } = element.dataset;
  const wordID = importedId || id;
  const staysInSheet =
    element.closest(".player-word-peek") && (playerIsShown() || peekLookupContext(element) !== undefined);
  if (!staysInSheet) return openWord(wordID);
  const entry = words.wordMap.get(wordID) ?? dictionaries.importedLexemeByID.get(wordID);
  return lookUpHere(element.dataset.word || entry?.word || "", undefined, element);
}

export async function openCrossReference(
  word: string,
  languageTag: string,
  origin: HTMLElement,
): Promise<void> {
  if (origin.isConnected && dictionaryLookupTokenAllowed(word, languageTag))
    await lookUpHere(word, languageTag, origin);
}

connectPort(crossReferencePort, { open: openCrossReference });
