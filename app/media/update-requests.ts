/*
 * Draws the button that asks for more episodes, sends its request and words the request's status.
 * What was asked for is remembered in media.updateRequestedResources: a successful request adds
 * the ID, and the next drawing of the button reads it. The resource's ID and kind travel from the
 * drawing to the request through the button's data attributes.
 */
import { openAuth } from "../account/auth-sheets";
import { hasSecureToken } from "../account/session-state";
import { account } from "../account/state";
import { api } from "../shell/api";
import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";
import { openModal } from "../shell/modal";
import { shell } from "../shell/state";
import { showFailure, showToast } from "../shell/toast";
import { media } from "./state";
import type { MediaItem } from "./types";

/** Asks the uploader for more episodes. */
export function updateRequestButtonHTML(variant: MediaItem): Markup {
  const requested = media.updateRequestedResources.has(variant.id);
  const ask = tr("催更", "Request update", "Pedir atualização");
  const label = requested ? tr("已催更", "Update requested", "Atualização pedida") : ask;
  const caption = requested ? tr("已催更", "Requested", "Pedido") : ask;
  return html`<button type="button" class="media-side-button media-update-request-button ${requested && "active"}"
    data-action="request-content-update" data-id="${variant.id}" data-type="${variant.kind}"
    aria-pressed="${String(requested)}" aria-label="${label}">${svgIcon("bell")}<span>${caption}</span></button>`;
}

export async function requestContentUpdate(button: HTMLButtonElement): Promise<void> {
  const { id: resourceID = "", type: resourceType } = button.dataset;
  // Both a session and a secure token are needed. Without them nothing is sent; the resource's ID
  // is kept before the sign-in sheet opens.
  if (!shell.session || !hasSecureToken()) {
    account.pendingSignInMedia = resourceID;
    openAuth();
    return;
  }
  // Disabled before the wait, so that a second click cannot send the request twice. Only a failure
  // enables it again.
  button.disabled = true;
  try {
    await api("api/native/update-requests", {
      method: "POST",
      auth: true,
      body: { resourceID, resourceType },
    });
  } catch (error) {
    button.disabled = false;
    showFailure(error);
    return;
  }
  // Reached only after the server has accepted, so a failed request never shows as made.
  media.updateRequestedResources.add(resourceID);
  const done = tr("催更已提交", "Update request sent", "Pedido de atualização enviado");
  // Whoever has gone on meanwhile, perhaps to play an episode, is not called back by a dialog.
  if (!button.isConnected) {
    showToast(done);
    return;
  }
  openModal(html`<div class="sheet-body update-request-sent">${svgIcon("bell")}<h2>${done}</h2>
    <button type="button" class="button button-primary button-wide" data-action="close-modal">OK</button></div>`);
}

/** What became of a request, as the reviewers read it. */
export function updateRequestStatusLabel(status: unknown): string {
  // Any other value, a missing one included, reads as pending.
  if (status === "resolved") return tr("已处理", "Resolved", "Resolvido");
  if (status === "ignored") return tr("已忽略", "Ignored", "Ignorado");
  return tr("待处理", "Pending", "Pendente");
}
