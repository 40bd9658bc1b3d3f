import { installAppTouchActivity, touchBusyUntil } from "./gestures/touch-activity";
import { isComposing } from "./routing/composition";
import { shell } from "./state";

/**
 * Background work that ends while the learner touches, scrolls or types waits here, and redraws the tab when
 * nothing would be torn from under the finger. A redraw that the learner causes does not wait, and replaces it.
 */

const COMPOSITION_RETRY_MS = 150;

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

export function shouldDeferPassivePageRender(): boolean {
  return isComposing() || touchBusyUntil() > Date.now();
}

export function flushPassivePageRender(): void {
  clearTimeout(timer);
  timer = undefined;
  if (!pending) return;
  if (pending.tab !== shell.tab) {
    pending = undefined;
    return;
  }
  const wait = touchBusyUntil() - Date.now();
  if (wait > 0 || isComposing()) {
    // A finger that is down queues the next try itself, when it lifts.
    if (wait !== Number.POSITIVE_INFINITY) flushIn(wait > 0 ? wait + 1 : COMPOSITION_RETRY_MS);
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
