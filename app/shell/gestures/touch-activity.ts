/*
 * Turns touch, click and scroll events into a time before which the tab's page must not be
 * rebuilt. The document listeners write the shared `touch` record, `touchBusyUntil` reads it, and
 * `onChange` hands the caller a delay when a touch ends, a click arrives or the page scrolls. A
 * finished touch leaves one of two waits behind: for its click if it stayed in place, for
 * scrolling to settle if it moved. The same record lets the click listener drop the click that
 * follows a sideways drag.
 */
import { closestElement } from "../dom";
import { shell } from "../state";

/**
 * Follows the finger on the tab's page, so that background work never rebuilds what is being touched, and so
 * that dragging a row of chips sideways never presses the chip under the lifted finger.
 */

const MOVED_PX = 10;
const CLICK_GRACE_MS = 400;
const SCROLL_GRACE_MS = 140;
const FLING_MS = 1200;
const CONTROL_DRAG_CLICK_MS = 600;
const CONTROL_ROWS = ".vocabulary-filter-row, .category-tabs, .hero-carousel";

const touch = {
  installed: false,
  active: false,
  moved: false,
  tab: "",
  startX: 0,
  startY: 0,
  controlDrag: false,
  controlOwner: undefined as HTMLElement | undefined,
  awaitingClickUntil: 0,
  scrollingUntil: 0,
  lastEnd: 0,
};

const isInTabPage = (target: EventTarget | null): boolean => closestElement(target, "#app") !== undefined;

/** The time until which the page may not be rebuilt; Infinity while a finger is down. */
export function touchBusyUntil(): number {
  return touch.active ? Number.POSITIVE_INFINITY : Math.max(touch.awaitingClickUntil, touch.scrollingUntil);
}

export function installAppTouchActivity(onChange: (delayMs: number) => void): void {
  if (touch.installed) return;
  touch.installed = true;
  const passive = { capture: true, passive: true } as const;

  const end = (event: TouchEvent) => {
    // One touch can arrive here twice, through the document and through its target; the first call
    // clears `active`, so the second does nothing.
    if (!touch.active) return;
    const now = Date.now();
    touch.active = false;
    touch.lastEnd = now;
    if (touch.moved || event.type === "touchcancel") touch.scrollingUntil = now + SCROLL_GRACE_MS;
    else touch.awaitingClickUntil = now + CLICK_GRACE_MS;
    onChange(0);
  };

  document.addEventListener(
    "touchstart",
    (event) => {
      const wasActive = touch.active;
      const [finger] = event.touches;
      const isSingle = event.touches.length === 1 && finger !== undefined;
      touch.active = isSingle && isInTabPage(event.target);
      touch.tab = shell.tab;
      touch.moved = false;
      touch.controlDrag = false;
      touch.awaitingClickUntil = 0;
      touch.scrollingUntil = 0;
      touch.controlOwner = closestElement(event.target, CONTROL_ROWS);
      if (isSingle) {
        touch.startX = finger.clientX;
        touch.startY = finger.clientY;
      }
      // An element that leaves the page under the finger reports the end of its touch to itself alone.
      event.target?.addEventListener("touchend", end as EventListener, { once: true, passive: true });
      // `end` is the same function for every touch, so a cancel listener left over on an element
      // isn't added a second time.
      event.target?.addEventListener("touchcancel", end as EventListener, { once: true, passive: true });
      // A second finger ends the wait here, and the later `end` returns early, so the caller must
      // hear of it now.
      if (wasActive && !touch.active) onChange(0);
    },
    passive,
  );

  document.addEventListener(
    "touchmove",
    (event) => {
      const [finger] = event.touches;
      if (!touch.active || !finger) return;
      const dx = Math.abs(finger.clientX - touch.startX);
      const dy = Math.abs(finger.clientY - touch.startY);
      if (dx > MOVED_PX || dy > MOVED_PX) touch.moved = true;
      // With dx 14 and dy 6 the row is dragged; with dx 14 and dy 20 the touch has only moved.
      if (touch.controlOwner && dx > MOVED_PX && dx > dy) touch.controlDrag = true;
    },
    passive,
  );

  document.addEventListener("touchend", end, passive);
  document.addEventListener("touchcancel", end, passive);

  document.addEventListener(
    "click",
    (event) => {
      // A click from the keyboard or a script has detail 0 and must pass even right after a drag.
      const isFromTouch = (event as PointerEvent).pointerType !== "mouse" && event.detail > 0;
      const endsDrag = touch.controlDrag && Date.now() - touch.lastEnd < CONTROL_DRAG_CLICK_MS;
      if (isFromTouch && endsDrag && touch.controlOwner?.contains(event.target as Node)) {
        event.preventDefault();
        event.stopImmediatePropagation();
        touch.controlDrag = false;
      }
      touch.active = false;
      touch.awaitingClickUntil = 0;
      touch.scrollingUntil = 0;
      onChange(0);
    },
    { capture: true },
  );

  document.addEventListener(
    "scroll",
    (event) => {
      const now = Date.now();
      // Each accepted scroll event extends the wait, so a fling outlasts FLING_MS while its events
      // come less than 140 ms apart.
      const isOurs =
        shell.tab === touch.tab &&
        (touch.active || now - touch.lastEnd <= FLING_MS || now < touch.scrollingUntil) &&
        (event.target === document || isInTabPage(event.target));
      if (!isOurs) return;
      touch.scrollingUntil = now + SCROLL_GRACE_MS;
      // The extra 10 ms let `scrollingUntil` pass before the delay runs out.
      onChange(SCROLL_GRACE_MS + 10);
    },
    passive,
  );
}
