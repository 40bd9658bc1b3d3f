/**
 * Brings a scroller back to where it was read. What it holds may still grow, as dictionary frames do while they
 * load: the place is then reached step by step, unless the learner scrolls first.
 */

/** Places that were asked for and are out of reach so far. */
const awaited = new WeakMap<Element, number>();

export const scrollPlaceOf = (scroller: Element | undefined): number =>
  scroller ? (awaited.get(scroller) ?? scroller.scrollTop) : 0;

export function returnToPlace(scroller: HTMLElement, place: number): void {
  const isReached = () => {
    scroller.scrollTop = place;
    return scroller.scrollTop >= place - 1;
  };
  if (isReached()) return;
  awaited.set(scroller, place);
  const growth = new ResizeObserver(() => {
    if (!scroller.isConnected || isReached()) stop();
  });
  const stop = () => {
    awaited.delete(scroller);
    growth.disconnect();
  };
  for (const part of scroller.children) growth.observe(part);
  for (const touch of ["pointerdown", "wheel", "keydown"])
    scroller.addEventListener(touch, stop, { once: true, passive: true });
}
