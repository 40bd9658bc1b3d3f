import { dropOldest } from "../shared/capped-map";
import { $, $$ } from "./dom";

/** Remembers how far the rows of filter chips are scrolled, so that a redrawn tab shows the same chips. */

const ROWS = [
  ".category-tabs",
  ".scroll-row",
  ".vocabulary-filter-row",
  ".vocabulary-spoken-variant",
  ".word-alphabet",
  ".imported-vocabulary-letters",
].join(", ");

const FILTER_ACTIONS = new Set([
  "media-category",
  "media-film-subcategory",
  "media-accent",
  "media-level",
  "podcast-category",
  "word-picture-topic",
  "word-spoken-category",
  "word-spoken-accent",
  "word-collection-level",
  "word-letter",
  "word-random-letter",
  "word-core-random-letter",
]);

const MEMORY = 128;
const horizontalFilterPositions = new Map<string, number>();

/** The filter rows of a page with the action of their first control, which names them. */
function horizontalFilterRows(page: Element): { row: HTMLElement; action: string }[] {
  return $$(ROWS, page).flatMap((row) => {
    const action = $("[data-action]", row)?.dataset.action ?? "";
    return FILTER_ACTIONS.has(action) ? [{ row, action }] : [];
  });
}

/** Reads the scope from the page itself: the state may already describe the next page. */
export function captureHorizontalFilterPositions(page: HTMLElement): void {
  const scope = page.dataset.horizontalFilterScope;
  if (scope === undefined) return;
  for (const { row, action } of horizontalFilterRows(page)) {
    horizontalFilterPositions.set(`${scope}|${action}`, row.scrollLeft);
  }
  dropOldest(horizontalFilterPositions, MEMORY);
}

export function restoreHorizontalFilterPositions(page: HTMLElement, scope: string): void {
  page.dataset.horizontalFilterScope = scope;
  for (const { row, action } of horizontalFilterRows(page)) {
    const offset = horizontalFilterPositions.get(`${scope}|${action}`);
    if (offset !== undefined) row.scrollLeft = offset;
  }
}
