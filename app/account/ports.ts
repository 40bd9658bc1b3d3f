import type { AccountContext } from "../shell/account-context";
import { type Markup, noMarkup } from "../shell/html";
import { definePort } from "../shell/ports";

/**
 * What accounts, favorites and the history ask of later areas. Until an area connects its port, each function
 * answers as if there were nothing of its kind. What an area does when an account signs in or out, or when the
 * learner's state is replaced, it hands the shell as steps of `accountLeaving`, `accountChanged` and
 * `learnerStateApplied`.
 */

export interface CatalogItem {
  id: string;
  title: string;
  episodes: readonly { id: string }[];
  seasonNumber?: number | undefined;
  uploaderName?: string | undefined;
}

export type CatalogSeries = CatalogItem & { variants?: readonly CatalogItem[] };

/** An uploader whose shared media the learner does not want to see. */
export interface BlockedUser {
  id: string;
  displayName: string;
  blockedAt: string;
}

export const mediaPort = definePort({
  /** The series that has this ID, or a variant with it. */
  findMediaSeries: (_id: string): CatalogSeries | undefined => undefined,
  /** Card of the first series of the catalog, videos before podcasts, that the test accepts by one of its IDs. */
  firstSeriesCard: (_accepts: (id: string) => boolean): Markup | undefined => undefined,
  /** Opens the detail page, or draws the open one again, in the language context of the one shown last. */
  openMedia: (_seriesID: string, _variantID?: string): void => {},
  blockedUsers: (): readonly BlockedUser[] => [],
  /** Adds a blocked uploader, and stores and applies the list. */
  blockUser: (_user: BlockedUser): void => {},
  unblockUser: (_id: string): void => {},
  /** The entry to the review center, for reviewers. */
  reviewCenterEntry: (): Markup => noMarkup,
  /** The account is no reviewer any more. */
  reviewerRightsLost: (): void => {},
});

/** Where playback from the history begins. */
export interface HistoryResume {
  itemID: string;
  episodeID: string;
  position: number;
  context: AccountContext;
}

export const playerPort = definePort({
  /** Plays an entry of the history; closing the player returns to the history. */
  resumeEpisode: async (
    _seriesID: string,
    _index: number,
    _variantID: string,
    _resume: HistoryResume,
  ): Promise<void> => {},
});

/** What decides whether a word is saved: it may have been saved under another of its IDs. */
export interface FavoriteWordEntry {
  id: string;
  /** The imported entry from which a word of the app was made. */
  sourceImportedLexemeID?: string | undefined;
  legacyIDs?: readonly string[] | undefined;
}

export const wordsPort = definePort({
  /** The app's own word with this ID. */
  formalWord: (_id: string): FavoriteWordEntry | undefined => undefined,
  /** Number of words whose next review is due, and the language that they belong to. */
  dueWords: (): { count: number; language: string } => ({ count: 0, language: "pt" }),
  /** Loads the word list unless it is there or on its way. */
  needWords: (): void => {},
  /** The letter filters are kept per account ID, which has just become known. */
  accountIdentified: (): void => {},
  /** What a row of the word list was drawn from, so that the list leaves it alone. */
  rowSignature: (_id: string): string | undefined => undefined,
  /** The saved words changed: an open deck of them and a list that is filtered by them follow. */
  favoritesChanged: (): void => {},
});

export const dictionariesPort = definePort({
  /** The entry of imported dictionaries with this ID, as far as the device knows it. */
  importedEntry: (_id: string): FavoriteWordEntry | undefined => undefined,
  /** Whether the word was made from that entry, and not merely linked to it. */
  isPromoted: (_word: FavoriteWordEntry): boolean => false,
  /** An imported entry was saved: show it among the saved words. */
  favoriteAdded: (_id: string): void => {},
  /** Loads what the lists of saved words need, where it is missing. */
  needFavorites: (): void => {},
  /** Removes the study decks of a deleted account. */
  removeStudyData: async (_accountID: string): Promise<void> => {},
});

/** The pages that list what the learner saved. */
export const favoritesPort = definePort({
  /** The first saved episode as a list of one row, when there is one. */
  firstFavoriteEpisode: (): Markup | undefined => undefined,
  savedWordCount: (): number => 0,
  /** Draws an open page of saved media or words again where it stands. */
  refreshOpenPage: (): void => {},
  /** The saved-words page that is kept aside while a word page covers it. */
  backingSurface: (): Element | undefined => undefined,
  /** Removes the saved sentences of the account that is about to be deleted. */
  forgetSentences: (): void => {},
});
