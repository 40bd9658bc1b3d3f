/*
 * Shows the uploaders that the learner has blocked, and blocks or unblocks one. The handlers in
 * the action table get the pressed element and read the uploader's identifier from its data
 * attributes. Blocking takes two steps: a question laid over the detail page, then a confirm
 * button that carries the same data on. Both changes go to the server first; the local list behind
 * mediaPort changes only after that succeeds, and the page is rendered after that.
 */
import { api } from "../shell/api";
import { $, elementFromMarkup } from "../shell/dom";
import { render } from "../shell/frame";
import { html } from "../shell/html";
import { tr } from "../shell/i18n";
import { closeModal, modalHead, openModal } from "../shell/modal";
import { stateCard } from "../shell/state-card";
import { showFailure, showToast } from "../shell/toast";
import { mediaPort } from "./ports";

/**
 * POST to this path adds a block; DELETE takes one out, with the identifier as a further step of
 * the path.
 */
const PATH = "api/native/blocked-users";

function showBlockedUsers(): void {
  // The list is read at each call, so unblock can refresh an open sheet by calling this function
  // again.
  const users = mediaPort.blockedUsers();
  openModal(
    html`${modalHead(tr("已屏蔽用户", "Blocked users", "Usuários bloqueados", "Utilizadores bloqueados"))}
      <div class="sheet-body">${
        users.length > 0
          ? html`<div class="row-list">${users.map(
              ({
                id,
                displayName,
              }) => html`<div class="row"><span class="row-copy"><b>${displayName || id}</b></span>
                <button type="button" class="button button-outline button-small" data-action="unblock-user" data-owner="${id}">${tr("解除屏蔽", "Unblock", "Desbloquear")}</button></div>`,
            )}</div>`
          : stateCard(
              "profile",
              tr(
                "暂无已屏蔽用户",
                "No blocked users",
                "Nenhum usuário bloqueado",
                "Nenhum utilizador bloqueado",
              ),
            )
      }</div>`,
  );
}

/** Waits for a change on the server; its failure is told, and nothing else happens. */
async function succeeded(request: Promise<unknown>): Promise<boolean> {
  // The error ends here and becomes false, so a caller must test the result before it touches
  // local state.
  try {
    await request;
    return true;
  } catch (error) {
    showFailure(error);
    return false;
  }
}

async function unblock({ dataset }: HTMLElement): Promise<void> {
  const { owner = "" } = dataset;
  // An identifier such as "a/b" is sent as "a%2Fb"; unencoded, its slash would add a step to the
  // path.
  const path = `${PATH}/${encodeURIComponent(owner)}`;
  if (!(await succeeded(api(path, { method: "DELETE", auth: true })))) return;
  mediaPort.unblockUser(owner);
  // The learner may have left the list meanwhile.
  if ($('[data-action="unblock-user"]')) showBlockedUsers();
  render();
}

/** Asks on the detail page itself, so that declining leaves the learner where they were. */
function requestBlock({ dataset }: HTMLElement): void {
  const page = $(".media-page");
  if (!page) return;
  // A question that is still open goes first, so repeated presses don't stack overlays.
  $(".media-confirm-overlay", page)?.remove();
  const overlay =
    elementFromMarkup(html`<div class="layer media-confirm-overlay" role="alertdialog" aria-modal="true">
    <div class="card">
      <h2>${tr("屏蔽上传者？", "Block uploader?", "Bloquear quem enviou?")}</h2>
      <p>${tr(
        "屏蔽后，这位上传者的共享内容将不再显示。你可以稍后在“我的学习 → 已屏蔽用户”中解除屏蔽。",
        "Their shared content will no longer appear. You can unblock them later under My learning → Blocked users.",
        "O conteúdo compartilhado por essa pessoa não vai mais aparecer. Você pode desbloqueá-la depois em Meus estudos → Usuários bloqueados.",
        "O conteúdo partilhado por essa pessoa deixará de aparecer. Pode desbloqueá-la mais tarde em Os meus estudos → Utilizadores bloqueados.",
      )}</p>
      <div class="button-row">
        <button type="button" class="button" data-action="cancel-media-confirm">${tr("取消", "Cancel", "Cancelar")}</button>
        <button type="button" class="button button-danger" data-action="confirm-block-uploader"
          data-owner="${dataset.owner}" data-name="${dataset.name}">${tr("屏蔽", "Block", "Bloquear")}</button>
      </div>
    </div>
  </div>`);
  page.append(overlay);
  // The first button in the overlay is the one that cancels, so pressing Enter at once declines.
  $("button", overlay)?.focus();
}

async function confirmBlock(button: HTMLElement): Promise<void> {
  const { owner = "", name } = button.dataset;
  const body = { ownerID: owner };
  if (!(await succeeded(api(PATH, { method: "POST", auth: true, body })))) return;
  // The local entry is built here and not taken from the server's answer: its time comes from the
  // device's clock, and an empty name gets a fixed substitute.
  mediaPort.blockUser({ id: owner, displayName: name || "VELTRANA", blockedAt: new Date().toISOString() });
  // The question may have been closed while the request ran. Its button is then out of the page,
  // and closing a modal now could hit one opened since.
  if (button.isConnected) closeModal();
  render();
  showToast(tr("已屏蔽上传者", "Uploader blocked", "Usuário bloqueado", "Utilizador bloqueado"));
}

/** Back answers the question with "no". */
export const blockConfirmation = {
  isOpen: () => $(".media-confirm-overlay") !== undefined,
  // Does nothing when no question is open.
  close: () => $(".media-confirm-overlay")?.remove(),
};

export const blockedUserActions = {
  "show-blocked-users": showBlockedUsers,
  "unblock-user": unblock,
  "request-block-uploader": requestBlock,
  "cancel-media-confirm": blockConfirmation.close,
  "confirm-block-uploader": confirmBlock,
};
