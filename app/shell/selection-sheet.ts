/*
 * Lets the learner set a hidden select through a button and a dialog of options. Opening builds an
 * overlay from the select's current options and appends it to the modal or page that holds the
 * button; choosing writes the value back to the select and fires a change event there. One module
 * variable holds the open sheet, and opening, choosing, closing and key handling all go through
 * it. A sheet acts only while its account and its elements are still in place, and moments that
 * change the page or the account close it.
 */
import { type AccountContext, accountContext, currentAccountContext } from "./account-context";
import type { Area } from "./area";
import { $, elementFromMarkup } from "./dom";
import { trapTab } from "./focus";
import { html, type Markup, noMarkup } from "./html";
import { tr } from "./i18n";
import { svgIcon } from "./icons";
import { id } from "./text";

/**
 * Choices that are drawn as a button and a sheet of options. The select control behind them stays hidden; a
 * choice reaches it as a change event, like any other select.
 */

/** The only controls that may open a sheet. */
const CONTROL_IDS = ["favorite-sentences-filter", "word-language-select", "favorite-word-language-select"];

interface SelectionSheet {
  /**
   * Taken when the sheet opens, so that a choice made after an account switch can be told apart
   * and dropped.
   */
  context: AccountContext;
  control: HTMLSelectElement;
  overlay: HTMLElement;
  /** The modal page that holds the trigger, else the tab's page. */
  surface: HTMLElement;
  trigger: HTMLElement;
  title: string;
}

/**
 * Holds at most one sheet: opening closes the earlier one first, and closing clears this before it
 * touches the page.
 */
let open: SelectionSheet | undefined;

/**
 * Also serves as a comparison: a trigger and a select with the same host belong to the same page.
 */
const hostOf = (element: HTMLElement) => element.closest<HTMLElement>(".modal") ?? $("#app");

/**
 * The ID comes from a data attribute and ends up in a selector, so it is looked up only when it is
 * in the list. An empty or unlisted ID gives undefined, and then no sheet opens.
 */
const findControl = (controlID: string): HTMLSelectElement | undefined =>
  CONTROL_IDS.includes(controlID) ? $<HTMLSelectElement>(`select#${controlID}`) : undefined;

/**
 * An option without text still shows something if it has a label or a value.
 */
const optionLabel = (option: HTMLOptionElement): string => option.text || option.label || option.value;

/**
 * The button's ID is the select's ID plus `-trigger`; that fixed pairing is how the focus finds
 * the new button after a redraw. `valueLabel` must be the label of the option selected in
 * `options`, since nothing here compares the two.
 */
export function selectionTriggerHTML(
  controlID: string,
  title: string,
  valueLabel: string,
  options: Markup,
  className = "",
  leading: Markup = noMarkup,
): Markup {
  return html`<button type="button" id="${controlID}-trigger" class="selection-trigger ${className}"
      data-action="open-selection-sheet" data-selection-control="${controlID}" data-selection-title="${title}"
      aria-label="${title}: ${valueLabel}" aria-haspopup="dialog" aria-expanded="false">
      ${leading}<span class="selection-trigger-label">${valueLabel}</span>
      <span class="selection-trigger-chevron">${svgIcon("chevronDown")}</span>
    </button><select id="${controlID}" class="selection-native-control" aria-label="${title}" tabindex="-1" hidden>${options}</select>`;
}

function sheetMarkup(sheetID: string, title: string, control: HTMLSelectElement): Markup {
  const cancel = tr("取消", "Cancel", "Cancelar");
  return html`<div class="layer selection-sheet-overlay" data-selection-sheet="${sheetID}">
    <button type="button" class="layer selection-sheet-backdrop" tabindex="-1" data-action="close-selection-sheet" aria-label="${cancel}"></button>
    <section id="${sheetID}" class="selection-sheet" role="dialog" aria-modal="true" aria-labelledby="${sheetID}-title">
      <div class="selection-sheet-handle" aria-hidden="true"></div>
      <header class="selection-sheet-header">
        <h2 id="${sheetID}-title" class="selection-sheet-title">${title}</h2>
        <button type="button" class="selection-sheet-cancel" data-action="close-selection-sheet">${cancel}</button>
      </header>
      <div class="selection-sheet-list">${Array.from(
        control.options,
        (
          option,
        ) => html`<button type="button" class="selection-sheet-option" data-action="select-selection-sheet-option"
          data-selection-value="${option.value}" aria-pressed="${option.value === control.value}">
          <span class="selection-sheet-option-copy">${optionLabel(option)}</span>
          <span class="selection-sheet-check" aria-hidden="true">✓</span>
        </button>`,
      )}</div>
    </section>
  </div>`;
}

/** False once the account changed or the page under the sheet was replaced: such a sheet changes nothing. */
function isCurrent(sheet = open): sheet is SelectionSheet {
  // Comparing with `open` rules out a sheet that was closed or replaced while a frame callback was
  // waiting. Without an argument the open sheet itself is checked.
  if (!sheet || sheet !== open || !currentAccountContext(sheet.context)) return false;
  const { overlay, trigger, control, surface } = sheet;
  // Being connected is not enough: an element can move into or out of a modal and stay in the
  // document, so the hosts are compared with the surface once more.
  return (
    [overlay, trigger, control, surface].every((element) => element.isConnected) &&
    hostOf(trigger) === surface &&
    hostOf(control) === surface
  );
}

function openSelectionSheet(trigger: HTMLElement): void {
  // The earlier sheet goes even if the checks below then refuse to open a new one. It doesn't give
  // the focus back, as the new sheet is about to take it.
  closeSelectionSheet(false);
  const control = findControl(trigger.dataset.selectionControl ?? "");
  const surface = hostOf(trigger);
  if (!control?.options.length || !surface?.isConnected || !trigger.isConnected) return;

  const title = trigger.dataset.selectionTitle || control.getAttribute("aria-label") || "";
  const sheetID = `selection-sheet-${id()}`;
  const overlay = elementFromMarkup(sheetMarkup(sheetID, title, control));
  surface.append(overlay);
  const sheet = { context: accountContext(), control, overlay, surface, trigger, title };
  open = sheet;
  trigger.setAttribute("aria-expanded", "true");
  trigger.setAttribute("aria-controls", sheetID);
  // The focus moves a frame later, and by then the sheet may be closed. It goes to the option that
  // matches the select's value, or to the first option when none matches.
  requestAnimationFrame(() => {
    if (!isCurrent(sheet)) return;
    const chosen = $('[aria-pressed="true"]', overlay) ?? $(".selection-sheet-option", overlay);
    chosen?.focus();
  });
}

function closeSelectionSheet(restoreFocus = true): void {
  const sheet = open;
  // Cleared before the page is touched, so a second call finds no sheet and does nothing.
  open = undefined;
  if (!sheet) return;
  sheet.overlay.remove();
  // A redraw may have taken the trigger away already; then there are no attributes to reset and
  // nothing to focus.
  if (!sheet.trigger.isConnected) return;
  sheet.trigger.setAttribute("aria-expanded", "false");
  sheet.trigger.removeAttribute("aria-controls");
  if (restoreFocus) sheet.trigger.focus({ preventScroll: true });
}

function selectSelectionSheetOption(value: string): void {
  const sheet = open;
  if (!isCurrent(sheet)) {
    closeSelectionSheet(false);
    return;
  }
  const { control, trigger, title, context } = sheet;
  const option = Array.from(control.options).find((candidate) => candidate.value === value);
  // A value that the select doesn't offer changes nothing and leaves the sheet open.
  if (!option) return;
  // Choosing the value that is already set only closes the sheet. No change event is sent, so the
  // page's change handling doesn't run.
  if (control.value === value) {
    closeSelectionSheet();
    return;
  }
  // Setting the value from a script fires no event, so the button's label is updated by hand here
  // and the change event is sent below. It bubbles because the page listens for changes on the
  // document.
  control.value = value;
  const label = $(".selection-trigger-label", trigger);
  if (label) label.textContent = optionLabel(option);
  trigger.setAttribute("aria-label", `${title}: ${optionLabel(option)}`);
  // The sheet closes before the change handlers run. The focus is left to the frame below, since
  // those handlers may replace the trigger.
  closeSelectionSheet(false);
  control.dispatchEvent(new Event("change", { bubbles: true }));

  // The change usually redraws the page: the focus goes to the trigger that stands there now.
  requestAnimationFrame(() => {
    // The old elements may be detached by now, so both are looked up again by ID. The focus stays
    // where it is if the account changed, if either is gone, or if the two no longer share a page.
    if (!currentAccountContext(context)) return;
    const nextTrigger = $(`#${trigger.id}`);
    const nextControl = findControl(control.id);
    if (!nextTrigger || !nextControl || nextTrigger.dataset.selectionControl !== control.id) return;
    if (hostOf(nextTrigger) === hostOf(nextControl)) nextTrigger.focus({ preventScroll: true });
  });
}

/** Keeps Tab inside the open sheet and closes it with Escape. Answers whether it handled the key. */
function handleSelectionSheetKeydown(event: KeyboardEvent): boolean {
  if (!open) return false;
  if (event.key === "Escape") {
    event.preventDefault();
    event.stopPropagation();
    closeSelectionSheet();
    return true;
  }
  if (event.key !== "Tab") return false;
  // Tab is trapped only in a current sheet. A leftover one is closed instead, and the key still
  // counts as handled.
  if (!isCurrent()) {
    closeSelectionSheet(false);
    return true;
  }
  trapTab(event, open.overlay);
  return true;
}

/**
 * The page itself is changing at these moments, so the focus isn't sent back to the trigger.
 */
const closeWithPage = () => closeSelectionSheet(false);

/** What the selection sheet contributes to the page. No sheet outlives the page under it. */
export const selectionSheetArea: Area = {
  name: "selection-sheet",
  actions: {
    "open-selection-sheet": openSelectionSheet,
    "close-selection-sheet": () => closeSelectionSheet(),
    "select-selection-sheet-option": (button) =>
      selectSelectionSheetOption(button.dataset.selectionValue ?? ""),
  },
  layers: { "selection-sheet": { isOpen: () => open !== undefined, close: closeSelectionSheet } },
  moments: {
    accountLeaving: { "selection-sheet": closeWithPage },
    rendering: { "selection-sheet": closeWithPage },
    pageOpening: { "selection-sheet": closeWithPage },
    pageClosing: { "selection-sheet": closeWithPage },
    keyPressed: { "selection-sheet": handleSelectionSheetKeydown },
  },
};
