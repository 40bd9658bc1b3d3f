import { $, $$, elementFromMarkup, setMarkup } from "../shell/dom";
import { rememberFocus } from "../shell/focus";
import { installBottomSheetGesture } from "../shell/gestures/sheet-drag";
import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { id } from "../shell/text";
import { fitWordEntryTitles } from "./entry-header";
import { type PeekContext, peekLoadingHTML } from "./peek-markup";
import { returnToPlace } from "./scroll-place";
import { lookup } from "./state";

/** The element of a word sheet: one over the player, one over any other page, each filled word by word. */

export const SHEETS = ".player-word-peek";
export const contextOf = (sheet: HTMLElement): PeekContext =>
  sheet.dataset.peekContext === "player" ? "player" : "dictionary";

export const sheetOf = (context: PeekContext) => $(`${SHEETS}[data-peek-context="${context}"]`);
export const scrollerOf = (sheet: Element | undefined) => sheet && $(".player-word-peek-scroll", sheet);
const sectionOf = (sheet: HTMLElement): HTMLElement => sheet.firstElementChild as HTMLElement;

/** Gives the focus back to what opened a sheet. */
const openers = new WeakMap<HTMLElement, () => boolean>();
/** What each sheet was last filled with: the same content is not drawn again. */
const filledWith = new WeakMap<HTMLElement, string>();

/** A content page with a sheet on it rises above the bottom navigation. */
export function syncWordPeekStacking(): void {
  for (const backdrop of $$(".content-page-backdrop")) {
    backdrop.classList.toggle(
      "word-peek-active",
      $(`${SHEETS}.dictionary-word-peek`, backdrop) !== undefined,
    );
  }
}

/** The sheet to fill. One that is open keeps showing its word until the next is ready. `dragged` closes it. */
export function prepareWordPeek(
  host: HTMLElement,
  context: PeekContext,
  dragged: (sheet: HTMLElement) => void,
): HTMLElement {
  let sheet = sheetOf(context);
  if (sheet && sheet.parentElement !== host) {
    sheet.remove();
    sheet = undefined;
  }
  if (sheet) sheet.classList.add("awaits-word");
  else sheet = openSheet(host, context, dragged);
  sheet.setAttribute("aria-busy", "true");
  syncWordPeekStacking();
  return sheet;
}

function openSheet(
  host: HTMLElement,
  context: PeekContext,
  dragged: (sheet: HTMLElement) => void,
): HTMLElement {
  const sheet = elementFromMarkup(html`<div id="${context}-word-peek-${lookup.wordPeekRequestID}-${id()}"
    class="layer player-word-peek ${context === "dictionary" && "dictionary-word-peek"}" data-peek-context="${context}"
    data-action="leave-word-peek">
    <section role="dialog" aria-modal="true" aria-label="${tr("词条详情", "Word details", "Detalhes da palavra")}" tabindex="-1">${peekLoadingHTML()}</section>
  </div>`);
  const giveFocusBack = rememberFocus(document.body);
  if (giveFocusBack) openers.set(sheet, giveFocusBack);
  host.append(sheet);
  const section = sectionOf(sheet);
  installBottomSheetGesture(section, () => dragged(sheet));
  section.focus({ preventScroll: true });
  return sheet;
}

export function removeSheet(sheet: HTMLElement): void {
  sheet.remove();
  syncWordPeekStacking();
  openers.get(sheet)?.();
}

/** Shows content from a place on. It waits where the content has yet to grow that far. */
export function fillSheet(sheet: HTMLElement, content: Markup, scrollTop = 0): void {
  sheet.classList.remove("awaits-word");
  sheet.removeAttribute("aria-busy");
  const text = content.toString();
  if (filledWith.get(sheet) === text) return;
  filledWith.set(sheet, text);
  const section = sectionOf(sheet);
  const hadFocus = section.contains(document.activeElement);
  const keepFocus = rememberFocus(section);
  setMarkup(section, content);
  if (hadFocus && !keepFocus?.()) section.focus({ preventScroll: true });
  const scroller = scrollerOf(sheet);
  if (scroller) returnToPlace(scroller, scrollTop);
  fitWordEntryTitles(sheet);
}
