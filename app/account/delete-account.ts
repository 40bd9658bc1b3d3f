/*
 * Deletes the account on the server, then clears what this device holds of it. Until the server
 * has agreed, nothing local is touched, so a failure leaves the learner signed in. The account
 * context is compared again after each successful wait, and the flow stops if it is no longer
 * current.
 */
import { accountContext, currentAccountContext } from "../shell/account-context";
import { api } from "../shell/api";
import { tr } from "../shell/i18n";
import { closeModal } from "../shell/modal";
import { attempt, reportProblem } from "../shell/problems";
import { shell } from "../shell/state";
import { showFailure, showToast } from "../shell/toast";
import { currentEngine, forgetAccountLocalData } from "./account-state";
import { openAuth } from "./auth-sheets";
import { dictionariesPort } from "./ports";
import { signOut } from "./sign-in";

export async function deleteAccount(): Promise<void> {
  const { session } = shell;
  if (!session) {
    openAuth();
    return;
  }
  const isConfirmed = confirm(
    tr(
      "永久删除账户及云端数据？此操作无法撤销。",
      "Permanently delete the account and cloud data? This cannot be undone.",
      "Excluir para sempre a conta e os dados na nuvem? Esta ação não pode ser desfeita.",
      "Eliminar para sempre a conta e os dados na nuvem? Esta ação não pode ser anulada.",
    ),
  );
  if (!isConfirmed) return;
  const context = accountContext();
  // The engine's record stands in when the session has no identifier. If neither has one, the text
  // is empty and the removal of study data is skipped.
  const accountID = session.accountID || (currentEngine()?.record.accountID ?? "");
  try {
    await api("api/native/account", { method: "DELETE", auth: true });
  } catch (error) {
    showFailure(error);
    return;
  }
  if (!currentAccountContext(context)) return;
  // The account is gone. Nothing that fails on this device may keep the learner signed in to it.
  if (accountID) await dictionariesPort.removeStudyData(accountID).catch(reportProblem);
  if (!currentAccountContext(context)) return;
  attempt(closeModal);
  attempt(() => signOut("", true));
  // Works from the session captured at the start, since signOut has been called by now.
  attempt(() => forgetAccountLocalData(session.email, accountID));
  showToast(tr("账户已删除", "Account deleted", "Conta excluída", "Conta eliminada"));
}
