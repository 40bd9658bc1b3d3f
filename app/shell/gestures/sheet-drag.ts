import { $, closestElement } from "../dom";
import { closeModal } from "../modal";
import { sheetCloses } from "./pull-math";

const RETURN_MS = 230;
const HANDLE = ".sheet-drag-handle";
const draggable = new WeakSet<HTMLElement>();

/** Lets a bottom sheet be dragged away by its handle, or by its header when it has none. */
export function installBottomSheetGesture(sheet: HTMLElement, close: () => void = closeModal): void {
  if (draggable.has(sheet) || !$(`${HANDLE}, header`, sheet)) return;
  draggable.add(sheet);
  sheet.classList.add("draggable-sheet");
  let start: { y: number; time: number } | undefined;
  let distance = 0;

  const springBack = () => {
    start = undefined;
    sheet.style.transition = "transform .22s ease";
    sheet.style.removeProperty("transform");
    setTimeout(() => {
      if (!start) sheet.style.removeProperty("transition");
    }, RETURN_MS);
  };

  // On the sheet, not on the handle: a sheet that is drawn again has a new one.
  const passive = { passive: true };
  sheet.addEventListener(
    "touchstart",
    ({ target, touches: [finger] }) => {
      const handle = closestElement(target, $(HANDLE, sheet) ? HANDLE : "header");
      if (!finger || !handle) return;
      start = { y: finger.clientY, time: performance.now() };
      distance = 0;
      sheet.style.transition = "none";
    },
    passive,
  );
  sheet.addEventListener(
    "touchmove",
    ({ touches: [finger] }) => {
      if (!start || !finger) return;
      distance = Math.max(0, finger.clientY - start.y);
      sheet.style.transform = `translateY(${distance}px)`;
    },
    passive,
  );
  sheet.addEventListener(
    "touchend",
    () => {
      if (!start) return;
      if (!sheetCloses(distance, performance.now() - start.time)) {
        springBack();
        return;
      }
      start = undefined;
      close();
      // A sheet that only closed its topmost content stays.
      if (sheet.isConnected) springBack();
    },
    passive,
  );
  sheet.addEventListener("touchcancel", () => start && springBack(), passive);
}
