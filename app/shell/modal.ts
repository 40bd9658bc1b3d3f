import { runMoment } from "./assembly";
import { grammarPort } from "./connections";
import { $, setMarkup } from "./dom";
import { html, type Markup, type MarkupValue, noMarkup } from "./html";
import { backdropClasses, PAGE_SCROLLERS, startsAtTop } from "./modal-kinds";

export const modalRoot = (): HTMLElement => $("#modal-root") as HTMLElement;

/** The modal page shown, or none. */
export const modalPage = (): HTMLElement | undefined => $(".modal", modalRoot());

/** What had the focus before the layer opened, to give it back. */
let opener: HTMLElement | undefined;

/** The tab under a modal page takes no focus and is not read out. */
function coverTab(isCovered: boolean): void {
  const page = $("#app");
  if (page) page.inert = isCovered;
}

/** Shows a modal page. It replaces the page shown before, whose running parts are stopped first. */
export function openModal(content: Markup, className = ""): void {
  runMoment("pageOpening", className);
  const root = modalRoot();
  const isOpening = !root.hasChildNodes();
  if (isOpening && document.activeElement instanceof HTMLElement) opener = document.activeElement;
  const kinds = backdropClasses(className, grammarPort.openedFromReader());
  if (isOpening) kinds.push("opening");
  setMarkup(
    root,
    html`<div class="modal-backdrop ${kinds.join(" ")}" data-action="backdrop-close">
      <section class="modal ${className}" role="dialog" aria-modal="true" tabindex="-1">${content}</section>
    </div>`,
  );
  coverTab(true);
  modalPage()?.focus({ preventScroll: true });
  requestAnimationFrame(() => {
    runMoment("pageChanged");
    if (startsAtTop(className)) $(PAGE_SCROLLERS)?.scrollTo(0, 0);
  });
}

/** Closes the modal layer and everything that runs in it, the player included. */
export function closeModal(): void {
  runMoment("pageClosing");
  modalRoot().replaceChildren();
  coverTab(false);
  if (opener?.isConnected) opener.focus({ preventScroll: true });
  opener = undefined;
  requestAnimationFrame(() => runMoment("pageChanged"));
}

/** The head of a simple modal page. */
export function modalHead(title: string): Markup {
  return html`<header class="modal-head">
    <h2>${title}</h2>
    <button type="button" class="modal-close" data-action="close-modal" aria-label="关闭">×</button>
  </header>`;
}

/** The head of the tab pages and of some modal pages. */
export function brandHeader(title: string, eyebrow = "VELTRANA", extra: MarkupValue = noMarkup): Markup {
  return html`<header class="brand-header">
    <img src="brand.png" alt="VELTRANA" width="44" height="44">
    <div><p class="kicker">${eyebrow}</p><h1>${title}</h1></div>
    ${extra}
  </header>`;
}
