/*
 * Turns a one-finger swipe on a carousel into a smooth scroll to a single card, for web views
 * without mandatory scroll snapping. Touch start records the finger and the nearest card, and
 * touch end picks the target from the distance moved. Installing may be repeated after every
 * redraw, because carousels already equipped are skipped.
 */
import { $$ } from "../dom";
import { nearestCard, swipeTarget } from "./pull-math";

/** Web views that snap by themselves own the fling; a second scroll at finger-up would race theirs. */
const snapsNatively = () => CSS.supports("scroll-snap-type", "x mandatory");

/**
 * Held weakly, so carousels that a redraw discards can be collected.
 */
const paged = new WeakSet<HTMLElement>();

function cardPositions(carousel: HTMLElement): number[] {
  // Offsets count from the first card, so cards at 16, 316 and 616 give 0, 300 and 600, which
  // serve as scrollLeft values.
  const cards = $$(".hero-card", carousel);
  const first = cards[0]?.offsetLeft ?? 0;
  return cards.map((card) => card.offsetLeft - first);
}

function installPaging(carousel: HTMLElement): void {
  let start: { x: number; y: number; card: number } | undefined;
  const passive = { passive: true };
  carousel.addEventListener(
    "touchstart",
    ({ touches }) => {
      const [finger] = touches;
      // A second finger clears the start, so a pinch never pages.
      start =
        touches.length === 1 && finger
          ? {
              x: finger.clientX,
              y: finger.clientY,
              card: nearestCard(carousel.scrollLeft, cardPositions(carousel)),
            }
          : undefined;
    },
    passive,
  );
  carousel.addEventListener(
    "touchend",
    ({ changedTouches: [finger] }) => {
      if (!start || !finger) return;
      // Measured again, as the layout may have changed since the touch began.
      const positions = cardPositions(carousel);
      const { x, y, card } = start;
      start = undefined;
      const target = swipeTarget(card, finger.clientX - x, finger.clientY - y, positions.length);
      if (target === undefined) return;
      const isCalm = matchMedia("(prefers-reduced-motion: reduce)").matches;
      requestAnimationFrame(() =>
        carousel.scrollTo({ left: positions[target] ?? 0, behavior: isCalm ? "auto" : "smooth" }),
      );
    },
    passive,
  );
  carousel.addEventListener(
    "touchcancel",
    () => {
      start = undefined;
    },
    passive,
  );
}

/** Pages the carousels of the tab card by card where the web view can't snap to them. */
export function installCarouselPaging(): void {
  if (snapsNatively()) return;
  for (const carousel of $$(".hero-carousel")) {
    if (paged.has(carousel)) continue;
    paged.add(carousel);
    installPaging(carousel);
  }
}
