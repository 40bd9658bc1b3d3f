/*
 * Moves a sheet down with the finger that pulls its handle. The start of a touch records position
 * and time, each move shifts the sheet, and the end lets `sheetCloses` decide from distance and
 * duration whether it closes or slides back. `start` is set only while a drag is under way.
 */
import { $ } from "./dom";
import { closeModal } from "./modal";
import { sheetCloses } from "./pull-math";

/**
 * A little longer than the .22s transition, so the style is removed only after the slide has
 * ended.
 */
const RETURN_MS = 230;
const draggable = new WeakSet<HTMLElement>();

/** Lets a bottom sheet be dragged away by its handle, or by its header when it has none. */
export function installBottomSheetGesture(sheet: HTMLElement, close: () => void = closeModal): void {
  const handle = $(".sheet-drag-handle", sheet) ?? $("header", sheet);
  if (!handle || draggable.has(sheet)) return;
  draggable.add(sheet);
  let start: { y: number; time: number } | undefined;
  let distance = 0;

  const springBack = () => {
    start = undefined;
    sheet.style.transition = "transform .22s ease";
    sheet.style.removeProperty("transform");
    setTimeout(() => {
      // A new drag may begin within these 230 ms; its own `none` must then stay, or the sheet
      // would lag behind the finger.
      if (!start) sheet.style.removeProperty("transition");
    }, RETURN_MS);
  };

  const passive = { passive: true };
  handle.addEventListener(
    "touchstart",
    ({ touches: [finger] }) => {
      if (!finger) return;
      start = { y: finger.clientY, time: performance.now() };
      distance = 0;
      sheet.style.transition = "none";
    },
    passive,
  );
  handle.addEventListener(
    "touchmove",
    ({ touches: [finger] }) => {
      if (!start || !finger) return;
      // Upward movement counts as 0: from y 300 to 340 the sheet moves 40px, from 300 to 280 it
      // stays in place.
      distance = Math.max(0, finger.clientY - start.y);
      sheet.style.transform = `translateY(${distance}px)`;
    },
    passive,
  );
  handle.addEventListener(
    "touchend",
    () => {
      if (!start) return;
      if (sheetCloses(distance, performance.now() - start.time)) {
        start = undefined;
        close();
      } else springBack();
    },
    passive,
  );
  handle.addEventListener("touchcancel", () => start && springBack(), passive);
}
