import { runMoment } from "./assembly";
import { grammarPort } from "./connections";
import { $, $$, setMarkup } from "./dom";
import { rememberFocus } from "./focus";
import { html, type Markup, type MarkupValue, noMarkup } from "./html";
import { tr } from "./i18n";
import { svgIcon } from "./icons";
import { backdropClasses, PAGE_SCROLLERS, startsAtTop } from "./modal-kinds";

export const modalRoot = (): HTMLElement => $("#modal-root") as HTMLElement;

/** The modal page shown, or none. */
export const modalPage = (): HTMLElement | undefined => $(".modal", modalRoot());

/** Gives the focus back to what opened the layer. */
let giveFocusBack: (() => boolean) | undefined;
let shownClassName = "";

/** Shows a modal page. It replaces the page shown before, whose running parts are stopped first. */
export function openModal(content: Markup, className = ""): void {
  runMoment("pageOpening", className);
  const root = modalRoot();
  const isOpening = !root.hasChildNodes();
  if (isOpening) giveFocusBack = rememberFocus(document.body);
  const keepFocus = shownClassName === className ? rememberFocus(root) : undefined;
  shownClassName = className;
  const kinds = backdropClasses(className, grammarPort.openedFromReader());
  setMarkup(
    root,
    html`<div class="layer modal-backdrop ${kinds.join(" ")} ${isOpening && "opening"}" data-action="backdrop-close">
      <section class="modal ${className}" role="dialog" aria-modal="true" tabindex="-1">${content}</section>
    </div>`,
  );
  // What lies under the page takes no focus and is not read out.
  $("#app")?.toggleAttribute("inert", true);
  $("#bottom-nav")?.toggleAttribute("inert", !kinds.includes("content-page-backdrop"));
  if (!keepFocus?.()) modalPage()?.focus({ preventScroll: true });
  requestAnimationFrame(() => {
    runMoment("pageChanged");
    if (startsAtTop(className)) $(PAGE_SCROLLERS)?.scrollTo(0, 0);
  });
}

/** Closes the modal layer and everything that runs in it, the player included. */
export function closeModal(): void {
  runMoment("pageClosing");
  const root = modalRoot();
  const hadFocus = document.activeElement === document.body || root.contains(document.activeElement);
  root.replaceChildren();
  for (const element of $$("#app, #bottom-nav")) element.removeAttribute("inert");
  if (hadFocus) giveFocusBack?.();
  giveFocusBack = undefined;
  requestAnimationFrame(() => runMoment("pageChanged"));
}

/** The head of a simple modal page. */
export function modalHead(title: string): Markup {
  return html`<header class="modal-head">
    <h2>${title}</h2>
    <button type="button" class="modal-close" data-action="close-modal" aria-label="关闭">×</button>
  </header>`;
}

export const closeButton = (action = "close-modal"): Markup =>
  html`<button type="button" class="modal-close" data-action="${action}" aria-label="${tr("关闭", "Close", "Fechar")}">×</button>`;

export const backButton = (action = "close-modal"): Markup =>
  html`<button type="button" class="icon-button" data-action="${action}" aria-label="${tr("返回", "Back", "Voltar")}">${svgIcon("chevronLeft")}</button>`;

/** The head of a full page: the way back, and what the page is called. */
export const pageHead = (heading: MarkupValue = noMarkup, action?: string): Markup =>
  html`<header class="page-head">${backButton(action)}${heading}</header>`;

/** The head of the tab pages and of some modal pages. */
export function brandHeader(title: string, eyebrow = "VELTRANA", extra: MarkupValue = noMarkup): Markup {
  return html`<header class="brand-header">
    <img src="brand.png" alt="VELTRANA" width="44" height="44">
    <div><p class="kicker">${eyebrow}</p><h1>${title}</h1></div>
    ${extra}
  </header>`;
}
