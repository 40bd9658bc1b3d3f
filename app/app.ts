/*
 * Puts the app together from two tables and starts it with them. `areas` holds the area objects
 * themselves, while `order` holds only names: one list for Back and one for each moment. A
 * contributor can therefore stand at a different place in each list; `word-detail`, for example,
 * comes before `sentence-audio` when a page opens and after it when a page closes. Moving an entry
 * in one list leaves the other lists as they were, so a change of sequence has to be thought
 * through for each moment on its own.
 */
import { accountArea } from "./account";
import { dictionariesArea } from "./dictionaries";
import { lookupArea } from "./lookup";
import { mediaArea } from "./media";
import { playerArea } from "./player";
import { shellArea } from "./shell";
import type { Area } from "./shell/area";
import type { Order } from "./shell/assembly";
import { gesturesArea } from "./shell/gestures";
import { later } from "./shell/later";
import { selectionSheetArea } from "./shell/selection-sheet";
import { startApp } from "./shell/start";
import { updaterArea } from "./shell/updater";
import { wordsArea } from "./words";

/** Every area of the app. An area may import those before it; it reaches later ones through ports. */
const areas: Area[] = [
  shellArea,
  selectionSheetArea,
  gesturesArea,
  updaterArea,
  accountArea,
  mediaArea,
  playerArea,
  wordsArea,
  dictionariesArea,
  lookupArea,
];

/** The order in which areas act together. A name without a contributor is an area that isn't built yet. */
const order: Order = {
  // From the topmost layer down: Back closes the first that is open.
  back: [
    "selection-sheet",
    "confirmation",
    "media-menu",
    "scene-editor",
    "word-image-viewer",
    "word-entry",
    "word-video-settings",
    "word-video-lookup",
    "word-videos",
    "sentence-menu",
    "player-settings",
    "word-peek",
    "study-card",
    "favorites-hub",
    "favorite-words",
    "episode-picker",
    "player-landscape",
    "player",
    "dictionary-browser",
    "modal-page",
    "reader",
    "word-collection",
  ],
  moments: {
    starting: [
      "session",
      "account-state",
      "letter-filters",
      "study-layout",
      "pull-refresh",
      "book-long-press",
    ],
    started: ["book-library", "word-video-index", "media-catalog", "analytics", "session", "synchronization"],
    accountCheck: ["session", "synchronization"],
    accountLeaving: ["selection-sheet", "scene-editor", "word-videos", "sentence-audio", "review-center"],
    accountChanged: [
      "letter-filters",
      "media-catalog",
      "word-video-index",
      "word-stars",
      "media-stars",
      "history",
    ],
    learnerStateApplied: [
      "imported-favorites",
      "favorites-study",
      "favorite-pages",
      "word-stars",
      "media-stars",
    ],
    resumed: ["updater", "player-restore", "account-check", "media-catalog", "analytics"],
    hidden: ["word-videos", "sentence-audio", "media-catalog", "player"],
    playerSuspended: ["word-videos", "sentence-audio", "player"],
    tabLeaving: ["pull-refresh", "media-catalog", "dictionary-browser"],
    tabEntered: ["media-catalog", "updater"],
    rendering: ["selection-sheet", "media-home"],
    replacing: ["media-covers"],
    replaced: ["media-covers", "updater"],
    painted: ["pull-refresh", "carousels", "media-home", "imported-rows", "word-list"],
    pageOpening: [
      "selection-sheet",
      "scene-editor",
      "global-search",
      "detail-cover",
      "favorite-words",
      "word-peeks",
      "word-detail",
      "sentence-audio",
      "playback-request",
      "dictionary-browser",
    ],
    pageClosing: [
      "selection-sheet",
      "scene-editor",
      "study-layout",
      "review-center",
      "global-search",
      "detail-cover",
      "downloads",
      "word-videos",
      "favorite-words",
      "word-peeks",
      "sentence-audio",
      "word-image-viewer",
      "playback-request",
      "word-detail",
      "player",
      "dictionary-browser",
    ],
    pageChanged: ["pull-refresh", "sheet-drag"],
    clicking: ["sentence-menu", "media-menus"],
    keyPressed: ["selection-sheet", "player", "back", "search-key"],
  },
};

// The import sits inside a function, so `./globals` is not requested until that function is
// called. As a static import it would be evaluated before the first statement of this module.
// Nothing here reads its exports.
later(() => import("./globals"));
// Has to stay below both tables: they are `const`, and reading them earlier would throw. The area
// modules are static imports, so they have been evaluated by the time this line runs.
startApp(areas, order);
