import { html, type Markup, type MarkupValue, noMarkup } from "./html";
import { tr } from "./i18n";
import { svgIcon } from "./icons";

export const retryLabel = (): string => tr("重试", "Try again", "Tentar novamente");

/** Does once more what has failed. */
export const retryButton = (action: string, id?: string): Markup =>
  html`<button type="button" class="button button-small" data-action="${action}"${id && html` data-id="${id}"`}>${retryLabel()}</button>`;

/** What stands where there is nothing to show, with what can be done about it. */
export function stateCard(icon: string, title: string, text = "", actions: MarkupValue = noMarkup): Markup {
  return html`<div class="state-card" role="status">
    ${svgIcon(icon)}<b>${title}</b>${text && html`<p>${text}</p>`}${actions}
  </div>`;
}
