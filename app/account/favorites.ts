/*
 * Turns favorites on and off in the account's two sets, one for media and one for words, and saves
 * after each change. The handlers at the end read their IDs from the pressed element, change the
 * set and then bring the visible stars and pages up to date. The media set mixes plain IDs, which
 * are simply added or deleted, with episode markers, which are replaced by a newer marker. A word
 * can be known under several IDs, so its IDs are gathered before the set is touched.
 */
import { isImportedLexemeID } from "../shared/headword-keys";
import { $ } from "../shell/dom";
import { render } from "../shell/frame";
import { persistLocalAccountState } from "./account-state";
import { scheduleAccountStateUpload } from "./account-upload";
import {
  type EpisodeFavoriteMarker,
  episodeFavoritePrefix,
  nextEpisodeMarker,
  winningEpisodeMarker,
} from "./episode-marker";
import { updateWordFavoriteControls } from "./favorite-controls";
import { dictionariesPort, favoritesPort, mediaPort, wordsPort } from "./ports";
import { account } from "./state";

/** Keeps a changed set of favorites, here and for the learner's other devices. */
export function persistFavorites(): void {
  persistLocalAccountState();
  scheduleAccountStateUpload();
}

export function episodeFavoriteSelection(
  itemID: string,
  episodeID: string,
): EpisodeFavoriteMarker | undefined {
  return winningEpisodeMarker(account.favoritesMedia, episodeFavoritePrefix(itemID, episodeID));
}

/**
 * False both for an episode without a marker and for one whose winning marker says it was taken
 * away.
 */
export function isFavoriteEpisode(itemID: string, episodeID: string): boolean {
  return episodeFavoriteSelection(itemID, episodeID)?.selected === true;
}

export function toggleEpisodeFavorite(itemID: string, episodeID: string): void {
  const prefix = episodeFavoritePrefix(itemID, episodeID);
  // The new time must exceed that of the prior marker, even if this device's clock is behind. With
  // a prior "500:1" and a clock at 400, the result is "501:0".
  const marker = nextEpisodeMarker(prefix, winningEpisodeMarker(account.favoritesMedia, prefix), Date.now());
  // Every older marker of this episode goes, not just the winner, and the new one is put in even
  // when it means "taken away". Deleting it instead would let an older "set" from another device
  // come back.
  const others = [...account.favoritesMedia].filter((value) => !value.startsWith(prefix));
  account.favoritesMedia = new Set([...others, marker]);
  persistFavorites();
}

export function toggleMediaFavorite(mediaID: string): void {
  if (!account.favoritesMedia.delete(mediaID)) account.favoritesMedia.add(mediaID);
  persistFavorites();
}

/** The ID under which a word is saved, and every other one under which it may have been saved before. */
function savedUnder(wordID: string): { id: string; others: readonly string[] } {
  const word = wordsPort.formalWord(wordID);
  const source = word?.sourceImportedLexemeID;
  if (word && source && dictionariesPort.isPromoted(word)) {
    // A promoted word is saved under the ID of its imported source. Its own ID and the source's
    // older IDs are still looked up, so that a star saved under one of them is found.
    return { id: source, others: [wordID, ...savedUnder(source).others] };
  }
  const entry = isImportedLexemeID(wordID) ? dictionariesPort.importedEntry(wordID) : undefined;
  return { id: wordID, others: entry?.legacyIDs ?? [] };
}

export function toggleWordFavorite(wordID: string): void {
  const { id, others } = savedUnder(wordID);
  // One press must clear all the IDs that are held. If a word were held under its current and an
  // older ID and just one were deleted, its star would still count as set. A new star is stored
  // under the one current ID.
  const held = [id, ...others].filter((each) => account.favoritesWords.has(each));
  for (const each of held) account.favoritesWords.delete(each);
  if (held.length === 0) {
    account.favoritesWords.add(id);
    if (isImportedLexemeID(id)) dictionariesPort.favoriteAdded(id.toLowerCase());
  }
  persistFavorites();
  wordsPort.favoritesChanged();
}

function toggleEpisode({ dataset }: HTMLElement): void {
  const { media = "", variant = "", episode = "" } = dataset;
  // The marker belongs to the variant, while the media ID serves to reopen the page on which the
  // star was pressed.
  toggleEpisodeFavorite(variant, episode);
  render();
  if ($(".favorite-media-page")) favoritesPort.refreshOpenPage();
  else if ($(".media-page")) mediaPort.openMedia(media, variant);
}

function toggleWord({ dataset }: HTMLElement): void {
  const wordID = dataset.id ?? "";
  // Read before the list is refreshed, so that the refresh does not cost the learner their place.
  // With no list open, the remembered position stays.
  account.favoriteWordsScrollTop = $(".favorite-words-scroll")?.scrollTop ?? account.favoriteWordsScrollTop;
  toggleWordFavorite(wordID);
  updateWordFavoriteControls(wordID);
  if ($(".favorite-words-page")) favoritesPort.refreshOpenPage();
}

export const favoriteActions = {
  "toggle-media-favorite": ({ dataset }: HTMLElement) => {
    const { id = "", series } = dataset;
    toggleMediaFavorite(id);
    // An empty series counts as none, which is why this is not "??"; the item is then opened under
    // its own ID.
    mediaPort.openMedia(series || id, id);
  },
  "toggle-episode-favorite": toggleEpisode,
  "toggle-word-favorite": toggleWord,
};
