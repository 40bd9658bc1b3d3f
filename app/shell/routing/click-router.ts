import { trackAnalytics } from "../analytics";
import type { ActionHandler } from "../area";
import { assembly, runMoment } from "../assembly";
import { wordEntryPort } from "../connections";
import { $, $$, closestElement } from "../dom";
import { render } from "../frame";
import { closeModal, modalRoot } from "../modal";
import { shell } from "../state";
import { storeText } from "../storage";
import { runHandler } from "./run-handler";

/** Inside the full-page word entry these look the word up on that page, instead of opening another. */
const INNER_LOOKUPS = new Set([
  "word-inline-lookup",
  "dictionary-cross-reference",
  "open-word",
  "open-dictionary-browser-word",
  "subtitle-word",
]);

/** Shows a tab. Pressing the current one closes what lies above it. */
export function openTab(tab: string): void {
  const isCovered = modalRoot().hasChildNodes() || $(".player-word-peek") !== undefined;
  if (tab === shell.tab && !isCovered) return;
  runMoment("tabLeaving", tab);
  shell.tab = tab;
  trackAnalytics("tab_view", undefined, tab);
  storeText("veltrana.tab", tab);
  closeModal();
  render();
  requestAnimationFrame(() => window.scrollTo({ top: 0, behavior: "instant" }));
  runMoment("tabEntered", tab);
}

function actionHandler(action: string): ActionHandler | undefined {
  const { actions, actionFamilies } = assembly();
  const family = [...actionFamilies.keys()].find((beginning) => action.startsWith(beginning));
  return actions.get(action) ?? (family === undefined ? undefined : actionFamilies.get(family));
}

const topDialog = (): HTMLElement | undefined => $$('[aria-modal="true"]').at(-1);

/** What lay on top at the last click that wasn't the second one of a double tap. */
let meantDialog: HTMLElement | undefined;

/** The second half of a double tap isn't meant for what the first one has opened or uncovered there. */
function isStrayTap({ detail }: MouseEvent): boolean {
  const dialog = topDialog();
  // A page that was drawn anew is still the same to the learner.
  if (detail > 1) return dialog !== meantDialog && dialog?.className !== meantDialog?.className;
  meantDialog = dialog;
  return false;
}

/** Routes a click by the innermost element that offers an action. */
export async function routeClick(event: MouseEvent): Promise<void> {
  if (isStrayTap(event)) {
    event.preventDefault();
    return;
  }
  // Found before the first step, which may take the pressed element out of the page.
  const tabButton = closestElement(event.target, "[data-tab]");
  const element = closestElement(event.target, "[data-action]");
  runMoment("clicking", event);
  if (tabButton?.dataset.tab) {
    openTab(tabButton.dataset.tab);
    return;
  }
  const action = element?.dataset.action;
  if (!element || !action) return;
  if (INNER_LOOKUPS.has(action) && element.closest(".word-entry-full-route")) {
    event.preventDefault();
    await runHandler(() => wordEntryPort.lookUpInside(element));
  } else {
    await runHandler(() => actionHandler(action)?.(element, event));
  }
}
