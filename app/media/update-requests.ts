import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";
import { media } from "./state";
import type { MediaItem } from "./types";

const askLabel = (): string => tr("催更", "Request update", "Pedir atualização");
const askedLabel = (): string => tr("已催更", "Update requested", "Atualização pedida");

function captionHTML(requested: boolean): Markup {
  return html`${svgIcon("bell")}<span>${requested ? tr("已催更", "Requested", "Pedido") : askLabel()}</span>`;
}

/** Asks the uploader for more episodes. */
export function updateRequestButtonHTML(variant: MediaItem): Markup {
  const requested = media.updateRequestedResources.has(variant.id);
  return html`<button type="button" class="media-side-button media-update-request-button ${requested && "active"}"
    data-action="request-content-update" data-id="${variant.id}" data-type="${variant.kind}"
    aria-pressed="${String(requested)}" aria-label="${requested ? askedLabel() : askLabel()}">${captionHTML(requested)}</button>`;
}
