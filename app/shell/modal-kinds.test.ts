/*
 * Checks backdropClasses with rows of a page's class text, the grammar-over-reader flag and the
 * expected classes.
 */
import { expect, it } from "vitest";
import { backdropClasses } from "./modal-kinds";

// The "reader-word-page" row contains "word-page", so it is full screen, yet it loses
// "content-page-backdrop" because OVER_NAVIGATION wins.
it.each([
  ["", false, []],
  ["player-page", false, ["full-screen", "native-player-backdrop"]],
  ["word-page", false, ["full-screen", "content-page-backdrop"]],
  ["word-page reader-word-page", false, ["full-screen"]],
  ["word-page favorite-word-detail-page", false, ["full-screen", "favorite-words-backdrop"]],
  ["favorite-media-page", false, ["full-screen", "content-page-backdrop"]],
  ["word-page reader-search-sheet", false, ["content-page-backdrop", "reader-search-backdrop"]],
  ["grammar-page", false, ["full-screen", "content-page-backdrop"]],
  ["grammar-page", true, ["full-screen"]],
])(
  "gives a page of the classes %j (over a book: %j) its kind of backdrop",
  (className, overBook, classes) => {
    // Order counts here: it follows the kinds list.
    expect(backdropClasses(className, overBook)).toEqual(classes);
  },
);
