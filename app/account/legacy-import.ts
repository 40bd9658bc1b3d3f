/*
 * Offers the learner data that was kept on this device but is not part of the account, and imports
 * it once they agree. The card function draws the offers on each render from the engine's record
 * and the unclaimed data; their buttons lead to the two import functions. Both ask for
 * confirmation, change the account's state through the current engine and end in the same step,
 * which shows the result and schedules the upload. Unclaimed data is marked with its claimer
 * afterwards, which ends its offer.
 */
import { accountContext, currentAccountContext } from "../shell/account-context";
import { render } from "../shell/frame";
import { html, type Markup, noMarkup } from "../shell/html";
import { tr } from "../shell/i18n";
import { shell } from "../shell/state";
import { showToast } from "../shell/toast";
import { normalizedAccountEmail } from "./account-keys";
import { applySynchronizedAccountState, currentEngine, loadAccountLocalState } from "./account-state";
import { scheduleAccountStateUpload } from "./account-upload";
import { openAuth } from "./auth-sheets";
import { joined, storeUnclaimedData, unclaimedData } from "./local-copies";

const UPLOAD_DELAY_MS = 250;

/**
 * Without a button the card is a mere notice; the one for deferred queues uses this, as it points
 * to support and offers no import.
 */
function card(text: string, button?: { action: string; label: string }): Markup {
  return html`<div class="card preserved-data">
    <p>${text}</p>
    ${button && html`<button type="button" class="button button-small" data-action="${button.action}">${button.label}</button>`}
  </div>`;
}

/** Data that lies on this device and waits for the learner's decision. */
export function legacyAccountImportCard(): Markup {
  // Without a session there is no account to import into, so nothing is offered.
  if (!shell.session) return noMarkup;
  const record = currentEngine()?.record;
  const unclaimed = unclaimedData();
  // The three conditions are independent, so up to three cards can appear together. The last one
  // goes as soon as the data has a claimer, though the data itself is still stored.
  return html`${
    record?.recoveredOperations.length
      ? card(
          tr(
            "此账户的另一份本机修改与现有待同步数据重叠，原始数据已保留。可确认后导入这些修改。",
            "Another local copy has overlapping pending changes. The originals were preserved; import only after confirmation.",
            "Outra cópia local tem alterações pendentes que se sobrepõem. Os originais foram preservados; importe só depois de confirmar.",
          ),
          {
            action: "import-recovered-account",
            label: tr("查看并导入保留的修改", "Review preserved changes", "Ver alterações preservadas"),
          },
        )
      : noMarkup
  }${
    record?.deferredQueues.length
      ? card(
          tr(
            "此账户有另一份同步结果未确认的本机队列，已完整保留，未覆盖当前数据。请联系客服协助恢复，避免重复提交。",
            "Another local sync queue has an unconfirmed result. It was preserved without replacing current data. Contact support for recovery to avoid duplicate submission.",
            "Outra fila de sincronização local tem resultado não confirmado. Ela foi preservada sem substituir os dados atuais. Fale com o atendimento para recuperá-la sem envio duplicado.",
            "Outra fila de sincronização local tem um resultado por confirmar. Foi preservada sem substituir os dados atuais. Contacte o apoio ao cliente para a recuperar sem envio duplicado.",
          ),
        )
      : noMarkup
  }${
    unclaimed && !unclaimed.claimedBy
      ? card(
          tr(
            "发现尚未确认所属账户的本机旧收藏和学习记录，已安全保留。确认是你的数据后，可导入当前账户。",
            "Local favorites and learning records with unconfirmed ownership were preserved. Import only if they belong to you.",
            "Há favoritos e registros de estudo neste aparelho sem dono confirmado. Eles foram preservados; importe só se forem seus.",
            "Há favoritos e registos de estudo neste dispositivo sem dono confirmado. Foram preservados; importe-os só se forem seus.",
          ),
          {
            action: "import-legacy-account",
            label: tr("导入本机旧学习数据", "Import local learning data", "Importar dados de estudo locais"),
          },
        )
      : noMarkup
  }`;
}

/** Shows what was imported and sends it. The card goes, also when the account had everything already. */
function takeOver(): void {
  // The imported state has to be applied before the redraw, or the tab would be drawn from the old
  // favorites.
  applySynchronizedAccountState();
  render();
  scheduleAccountStateUpload(UPLOAD_DELAY_MS);
}

/** Adds the data that nobody owned to the account that claims it. What the account has, it keeps. */
function importOwnedLegacyAccountData(): void {
  const { session } = shell;
  if (!session) {
    // The import does not go on by itself after signing in; the learner has to press the button
    // again.
    openAuth();
    return;
  }
  const unclaimed = unclaimedData();
  // Data that has a claimer is not imported a second time, even if a card drawn earlier is still
  // on screen.
  if (!unclaimed || unclaimed.claimedBy) return;
  // Taken before the question and compared after it, so that a yes given for one account is not
  // carried out on another.
  const context = accountContext();
  const isConfirmed = confirm(
    tr(
      "确认这些本机旧收藏和学习记录属于你，并导入当前登录账户？不会上传私人书籍。",
      "Confirm these local favorites and learning records belong to you and import them into this account? Private books are not uploaded.",
      "Confirma que estes favoritos e registros de estudo são seus e devem ir para esta conta? Livros particulares não são enviados.",
      "Confirma que estes favoritos e registos de estudo são seus e devem ir para esta conta? Os livros privados não são enviados.",
    ),
  );
  if (!isConfirmed || !currentAccountContext(context)) return;
  // Loads the state of the account that was asked about, so that the engine fetched next is the
  // one for this email. If there is none, the import stops and the data stays unclaimed.
  loadAccountLocalState(session.email);
  const engine = currentEngine();
  if (!engine) return;
  // Edits the joined view first and marks the data as claimed second. In the other order, a
  // failing edit would leave data that is marked as taken but was not imported, and its card would
  // be gone.
  engine.edit(joined(engine.view(), unclaimed.document));
  storeUnclaimedData({
    ...unclaimed,
    claimedBy: session.accountID || normalizedAccountEmail(session.email),
  });
  takeOver();
  showToast(
    tr(
      "已导入当前账户，等待同步。",
      "Imported into this account; waiting to sync.",
      "Importado para esta conta; aguardando sincronização.",
      "Importado para esta conta; a aguardar sincronização.",
    ),
  );
}

/**
 * Session and engine are checked before the question, so the learner is not asked about an import
 * that could not run.
 */
function importRecovered(): void {
  const engine = currentEngine();
  if (!shell.session || !engine) return;
  const isConfirmed = confirm(
    tr(
      "确认将保留的本机修改作为新的修改导入当前账户？这可能改变对应的收藏或资料。",
      "Import the preserved local changes as new edits to this account? Corresponding favorites or profile fields may change.",
      "Importar as alterações preservadas como novas edições desta conta? Favoritos ou dados do perfil podem mudar.",
    ),
  );
  if (!isConfirmed) return;
  // The engine holds the recovered operations itself, so nothing is passed in; the shared last
  // step then shows and sends them.
  engine.importRecoveredOperations();
  takeOver();
}

/**
 * The keys must equal the action names given to the cards above, as these become the buttons'
 * data-action.
 */
export const importActions = {
  "import-legacy-account": importOwnedLegacyAccountData,
  "import-recovered-account": importRecovered,
};
