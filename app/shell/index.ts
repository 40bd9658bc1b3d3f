/*
 * Gathers what the frame itself contributes into one Area object: click handlers keyed by
 * data-action, the modal page as a closable layer, and callbacks for start, key presses and
 * resume. The handlers hold little state of their own; they read shell and pass the work on to the
 * modal, language and native modules.
 */
import { trackAnalytics } from "./analytics";
import type { Area } from "./area";
import { runMoment } from "./assembly";
import { wordEntryPort } from "./connections";
import { closestElement } from "./dom";
import { render } from "./frame";
import { chooseLanguage, legalLanguage } from "./i18n";
import { closeModal, modalPage } from "./modal";
import { openOutside } from "./native";
import { systemBack } from "./routing/system-back";
import { API_BASE } from "./settings";
import { shell } from "./state";

/**
 * Ranges, checkboxes and radios carry a value without any typing, a plain checkbox "on", so
 * counting them would block Escape there.
 */
const WRITTEN_FIELDS = 'textarea, input:not([type="range"], [type="checkbox"], [type="radio"])';

/** At a keyboard Escape is the Back key, except in a field that holds text. */
function goBackWithEscape(event: KeyboardEvent): void {
  // While an input method composes, Escape belongs to it; a prevented event was already handled
  // elsewhere.
  if (event.key !== "Escape" || event.isComposing || event.defaultPrevented) return;
  const field = closestElement(event.target, WRITTEN_FIELDS) as HTMLInputElement | undefined;
  // With "abc" in the field Escape is left alone; with an empty field it goes back.
  if (!field?.value && systemBack()) event.preventDefault();
}

/** The search key of a phone's keyboard puts the keyboard away: the results lie under it. */
function showResults({ key, target }: KeyboardEvent): void {
  const field = key === "Enter" && closestElement(target, 'input[type="search"]');
  if (field && matchMedia("(hover: none)").matches) field.blur();
}

/** What the frame itself offers. */
export const shellArea: Area = {
  name: "shell",
  actions: {
    "render-tab": render,
    "backdrop-close": (backdrop, event) => {
      // A click on plain content inside the page also resolves to this action, so only a press on
      // the backdrop itself closes.
      if (event.target === backdrop) closeModal();
    },
    "close-modal": (button) => {
      // The editor is asked first; a truthy answer leaves the modal open.
      if (button.closest(".word-entry-full-editor") && wordEntryPort.closeEditor()) return;
      closeModal();
    },
    "set-language": (button) => {
      chooseLanguage(button.dataset.value);
      render();
    },
    "open-external": (button) => openOutside(button.dataset.url ?? ""),
    "open-legal": (button) =>
      openOutside(
        `${API_BASE}${button.dataset.page === "terms" ? "terms" : "privacy"}?lang=${legalLanguage()}`,
      ),
  },
  layers: {
    "modal-page": { isOpen: () => modalPage() !== undefined, close: closeModal },
  },
  moments: {
    started: {
      analytics: () => {
        trackAnalytics("app_open", undefined, "app_launch");
        trackAnalytics("tab_view", undefined, shell.tab);
      },
    },
    keyPressed: { back: goBackWithEscape, "search-key": showResults },
    resumed: {
      "account-check": () => {
        if (shell.session) runMoment("accountCheck");
      },
      analytics: () => trackAnalytics("app_open", undefined, "app_resume"),
    },
  },
};
