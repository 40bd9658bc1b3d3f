import { $ } from "./dom";
import { installAppTouchActivity, touchBusyUntil } from "./gestures/touch-activity";
import { typingBusyUntil } from "./routing/typing";
import { shell } from "./state";

/**
 * Background work that ends while the learner touches, scrolls or types waits here, and redraws the tab when
 * nothing would be torn from under the finger. A redraw that the learner causes does not wait, and replaces it.
 */

const SHEET_RETRY_MS = 300;

let pending: { tab: string; patch: (() => void) | undefined } | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;
let renderTab: () => void = () => {};

function flushIn(delayMs: number): void {
  clearTimeout(timer);
  timer = setTimeout(flushPassivePageRender, delayMs);
}

/** Queues a full redraw of the current tab, or a patch of its results. A queued full redraw outranks a patch. */
export function schedulePassiveRender(patch?: () => void): void {
  const keepsFull = pending !== undefined && pending.patch === undefined && pending.tab === shell.tab;
  pending = { tab: shell.tab, patch: keepsFull ? undefined : patch };
  if (timer === undefined) flushIn(0);
}

export function cancelPassivePageRender(): void {
  clearTimeout(timer);
  timer = undefined;
  pending = undefined;
}

/** A full redraw would also take away an open sheet and the field that the learner types in; a patch doesn't. */
function pageInUseUntil(): number {
  return $('#app [aria-modal="true"]') ? Date.now() + SHEET_RETRY_MS : typingBusyUntil($("#app"));
}

/** Whether the learner's finger is busy with the page, for lists that patch themselves. */
export const shouldDeferPassivePageRender = (): boolean => touchBusyUntil() > Date.now();

function flushPassivePageRender(): void {
  clearTimeout(timer);
  timer = undefined;
  if (!pending) return;
  if (pending.tab !== shell.tab) {
    pending = undefined;
    return;
  }
  const wait = Math.max(touchBusyUntil(), pending.patch ? 0 : pageInUseUntil()) - Date.now();
  if (wait > 0) {
    // A finger that is down queues the next try itself, when it lifts.
    if (wait !== Number.POSITIVE_INFINITY) flushIn(wait + 1);
    return;
  }
  const { patch } = pending;
  pending = undefined;
  if (patch) patch();
  else renderTab();
}

export function installPassiveRender(render: () => void): void {
  renderTab = render;
  installAppTouchActivity((delayMs) => {
    if (pending) flushIn(delayMs);
  });
}
