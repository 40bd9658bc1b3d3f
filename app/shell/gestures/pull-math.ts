/** The measures of the touch gestures, apart from the page that they move. All lengths are pixels. */

const CLAIM_PX = 10;
const MAX_DISTANCE = 88;
const MAX_OFFSET = 64;

/** From this distance on, lifting the finger refreshes. */
export const READY_DISTANCE = 56;
/** Where the page rests while it refreshes. */
export const REFRESH_OFFSET = 52;

/** Whether a finger that moved this far pulls the page down, does something else, or hasn't decided yet. */
export function pullIntent(dx: number, dy: number): "undecided" | "pull" | "other" {
  const sideways = Math.abs(dx);
  if (Math.abs(dy) < CLAIM_PX && sideways < CLAIM_PX) return "undecided";
  return dy <= 0 || sideways >= 0.85 * dy ? "other" : "pull";
}

/** The page follows at half the finger's speed. */
export const pullDistance = (dy: number): number => Math.min(MAX_DISTANCE, Math.max(0, dy - 8) * 0.5);

export const pageOffset = (distance: number): number =>
  Math.round(Math.min(MAX_OFFSET, Math.max(0, distance || 0)));

/** The place in a carousel nearest to its scroll position; the first of equals. */
export function nearestCard(scrollLeft: number, positions: readonly number[]): number {
  let nearest = 0;
  positions.forEach((position, index) => {
    const best = positions[nearest] ?? 0;
    if (Math.abs(position - scrollLeft) < Math.abs(best - scrollLeft)) nearest = index;
  });
  return nearest;
}

/** The card that a swipe leads to, or none for a movement that is no sideways swipe. */
export function swipeTarget(start: number, dx: number, dy: number, cards: number): number | undefined {
  if (Math.abs(dx) <= 24 || Math.abs(dy) >= Math.abs(dx)) return undefined;
  return Math.min(cards - 1, Math.max(0, start + (dx < 0 ? 1 : -1)));
}

/** Whether a sheet dragged this far in this time goes away. */
export function sheetCloses(distance: number, elapsedMs: number): boolean {
  return distance > 92 || distance / Math.max(1, elapsedMs) > 0.65;
}
