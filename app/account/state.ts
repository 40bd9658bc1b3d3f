import { readStore } from "../shell/storage";
import { GLOBAL_COPIES } from "./account-keys";
import * as AccountSync from "./document";

/** What this device shows before an account's own copy is loaded: a guest's favorites and history. */
const restored = AccountSync.normalized({
  favoriteMedia: readStore(GLOBAL_COPIES.favoriteMedia, []),
  favoriteWords: readStore(GLOBAL_COPIES.favoriteWords, []),
  history: readStore(GLOBAL_COPIES.history, []),
  wordStudyMemory: readStore(GLOBAL_COPIES.wordStudyMemory, {}),
});

/**
 * The learner's part of the page's state. Whoever changes favorites, history or study memory calls
 * `persistLocalAccountState` and then `scheduleAccountStateUpload`.
 */
export const account = {
  /** IDs of media, and the markers of single episodes. */
  favoritesMedia: new Set(restored.favoriteMedia),
  favoritesWords: new Set(restored.favoriteWords),
  /** Newest first. */
  history: restored.history,
  wordStudyMemory: restored.wordStudyMemory,

  favoriteWordCollapsedLetters: new Set<string>(),
  favoriteWordCollapsedInitialized: false,
  favoriteWordsScrollTop: 0,
  /** A word page was opened from the saved words, and closing it returns there. */
  returnToFavoriteWords: false,

  /** The consent of the sign-in sheet, for this run of the page only. */
  acceptedTerms: false,
  /** The media page to open after the next sign-in. */
  pendingSignInMedia: "",
  sessionExpiring: false,
};
