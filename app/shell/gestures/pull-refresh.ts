import { accountContext, currentAccountContext } from "../account-context";
import { assembly } from "../assembly";
import { $, elementFromMarkup } from "../dom";
import { failureText } from "../failure-text";
import { html, type Markup } from "../html";
import { modalRoot } from "../modal";
import { isAbort } from "../problems";
import { shell } from "../state";
import { showToast } from "../toast";
import { pageOffset, pullDistance, pullIntent, READY_DISTANCE, REFRESH_OFFSET } from "./pull-math";

/**
 * Pulling a tab down from its top refreshes it. The listeners lie on the tab's page alone, so that taps on the
 * navigation, in sheets and in readers never wait for them. The page moves by its top edge: a transform would
 * give the whole long page a layer of its own, which older web views can't keep drawn.
 */

const RETURN_MS = 190;

const pull = {
  tracking: false,
  claimed: false,
  startX: 0,
  startY: 0,
  startTab: "",
  distance: 0,
  isShifted: false,
  resetTimer: undefined as ReturnType<typeof setTimeout> | undefined,
  /** The running refresh. Leaving the tab ends it: whatever it still answers is ignored. */
  refresh: undefined as AbortController | undefined,
};
let indicator: HTMLElement | undefined;

export function pullRefreshSpinnerHTML(): Markup {
  const segments = Array.from({ length: 12 }, (_, index) => html`<i style="--segment: ${index}"></i>`);
  return html`<span class="app-pull-spinner">${segments}</span>`;
}

/** A dialog may lie on the tab's page itself: its own list scrolls, and the page behind it stays. */
function pullRefreshIsAvailable(): boolean {
  return (
    assembly().refreshes.has(shell.tab) &&
    !modalRoot().hasChildNodes() &&
    !$('#reader-view, .reader-view, [aria-modal="true"]')
  );
}

function shiftPage(distance: number, isAnimated: boolean): void {
  const page = $("#app");
  const offset = pageOffset(distance);
  if (!page || (offset === 0 && !pull.isShifted)) return;
  if (offset > 0) pull.isShifted = true;
  clearTimeout(pull.resetTimer);
  page.style.transition = isAnimated ? "top .18s ease-out" : "none";
  page.style.position = "relative";
  page.style.top = `${offset}px`;
  if (offset > 0 || !isAnimated) return;
  pull.resetTimer = setTimeout(() => {
    if (!pull.claimed && !pull.refresh) dropShift();
  }, RETURN_MS);
}

function dropShift(): void {
  clearTimeout(pull.resetTimer);
  pull.isShifted = false;
  for (const property of ["transition", "top", "position"]) $("#app")?.style.removeProperty(property);
}

function reset(): void {
  pull.tracking = false;
  pull.claimed = false;
  pull.distance = 0;
  if (pull.refresh) return;
  indicator?.classList.remove("visible", "ready");
  shiftPage(0, true);
}

async function refreshTab(): Promise<void> {
  const refresh = new AbortController();
  const context = accountContext();
  pull.refresh = refresh;
  pull.claimed = false;
  indicator?.classList.add("visible", "refreshing");
  indicator?.classList.remove("ready");
  shiftPage(REFRESH_OFFSET, true);
  try {
    await assembly().refreshes.get(shell.tab)?.(refresh.signal);
  } catch (error) {
    const isWanted = !refresh.signal.aborted && currentAccountContext(context) && !isAbort(error);
    if (isWanted) showToast(failureText(error));
  }
  if (pull.refresh !== refresh) return;
  pull.refresh = undefined;
  indicator?.classList.remove("refreshing");
  reset();
}

function startTouch(event: TouchEvent): void {
  const [finger] = event.touches;
  const scrolled = Math.max(window.scrollY, document.documentElement.scrollTop);
  if (pull.refresh || scrolled > 1 || event.touches.length !== 1 || !finger) return;
  if (!pullRefreshIsAvailable()) return;
  pull.startX = finger.clientX;
  pull.startY = finger.clientY;
  pull.startTab = shell.tab;
  pull.tracking = true;
  pull.claimed = false;
  pull.distance = 0;
}

function moveTouch(event: TouchEvent): void {
  if (!pull.tracking || pull.refresh) return;
  const [finger] = event.touches;
  if (event.touches.length !== 1 || !finger || shell.tab !== pull.startTab || !pullRefreshIsAvailable()) {
    reset();
    return;
  }
  const dy = finger.clientY - pull.startY;
  if (!pull.claimed) {
    const intent = pullIntent(finger.clientX - pull.startX, dy);
    if (intent === "undecided") return;
    pull.claimed = intent === "pull";
  }
  if (!pull.claimed || dy <= 0) {
    reset();
    return;
  }
  pull.distance = pullDistance(dy);
  indicator?.classList.add("visible");
  indicator?.classList.toggle("ready", pull.distance >= READY_DISTANCE);
  shiftPage(pull.distance, false);
  if (event.cancelable) event.preventDefault();
}

function endTouch(): void {
  if (!pull.tracking || pull.refresh) return;
  pull.tracking = false;
  if (!pull.claimed) pull.distance = 0;
  else if (pull.distance < READY_DISTANCE) reset();
  else refreshTab();
}

export function installAppPullToRefresh(): void {
  const page = $("#app");
  if (!page || indicator) return;
  indicator = elementFromMarkup(
    html`<div id="app-pull-refresh" class="app-pull-indicator" aria-hidden="true">${pullRefreshSpinnerHTML()}</div>`,
  );
  document.body.append(indicator);
  page.addEventListener("touchstart", startTouch, { passive: true });
  // The only listener that may hold up scrolling: a pull must keep the page from scrolling natively.
  page.addEventListener("touchmove", moveTouch, { passive: false });
  page.addEventListener("touchend", endTouch, { passive: true });
  page.addEventListener("touchcancel", () => pull.tracking && reset(), { passive: true });
}

/** The touched element left with the old page, and its finger reports no more: the pull is over. */
export function pullPageRebuilt(): void {
  if (pull.claimed) reset();
  updatePullRefreshAvailability();
}

export function updatePullRefreshAvailability(): void {
  const isAvailable = pullRefreshIsAvailable();
  indicator?.classList.toggle("disabled", !isAvailable);
  if (!isAvailable) reset();
}

/** Another page takes the place of the one that was pulled: nothing of the pull may outlive it. */
export function clearPullRefreshForNavigation(): void {
  pull.refresh?.abort();
  pull.refresh = undefined;
  reset();
  indicator?.classList.remove("refreshing");
  dropShift();
}
