/*
 * Routes a tapped subtitle word to one of three lookups, after pausing saved-sentence audio. While
 * a player session and its page both exist, the player's own peek answers; otherwise a video
 * context leads to the dictionary peek and its absence to the reader lookup.
 */
import { $ } from "../shell/dom";
import { savedSentencesPort, wordLookupPort } from "./ports";
import { player } from "./state";

/** A tap on a word of any subtitle sentence. */
export async function lookUpSubtitleWord(element: HTMLElement): Promise<void> {
  const { word = "", language: languageTag = "pt", videoArea, videoSource } = element.dataset;
  savedSentencesPort.pauseAudio();
  if (player.session && $(".player-page")) {
    await wordLookupPort.openPlayerWordPeek(word);
    return;
  }
  // An element that names its area brings its own context, and the port is asked only when it
  // doesn't.
  const videoLookupContext = videoArea
    ? { enteredArea: videoArea, subtitleSource: videoSource || undefined }
    : wordLookupPort.peekLookupContext(element);
  if (videoLookupContext)
    await wordLookupPort.openDictionaryWordPeek(word, { languageTag, videoLookupContext });
  else await wordLookupPort.lookupReaderWord(word, { languageTag });
}
