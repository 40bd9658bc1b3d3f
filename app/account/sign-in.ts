/*
 * Switches the page between accounts: a sign-in answer becomes the session, and signing out takes
 * it away again. Both directions keep one order: announce the leaving while the old account is
 * still loaded, drop synchronization and account state, change token and session, then announce
 * the change and render. googleResult feeds completeSignIn, while handleSessionExpired and, on a
 * 401, validateActiveSession end in signOut. The session lives in `shell`; `account` holds the
 * media to open after sign-in and the guard against repeated expiry.
 */
import {
  accountContext,
  currentAccountContext,
  isStaleSession,
  replaceSession,
} from "../shell/account-context";
import { resetAnalytics, trackAnalytics } from "../shell/analytics";
import { ApiError, api } from "../shell/api";
import { runMoment } from "../shell/assembly";
import { mediaPort as catalog } from "../shell/connections";
import { $ } from "../shell/dom";
import { failureText } from "../shell/failure-text";
import { render } from "../shell/frame";
import { tr } from "../shell/i18n";
import { closeModal } from "../shell/modal";
import { NATIVE } from "../shell/native";
import { schedulePassiveRender } from "../shell/passive-render";
import { attempt } from "../shell/problems";
import { type Session, shell } from "../shell/state";
import { hideToast, showToast } from "../shell/toast";
import {
  clearAccountState,
  currentEngine,
  isStored,
  loadAccountLocalState,
  persistLocalAccountState,
  unloadAccountState,
} from "./account-state";
import { resetSynchronization, synchronizeAccountState } from "./account-upload";
import { showAuthError } from "./auth-error";
import { currentDevice } from "./device";
import * as AccountSync from "./document";
import { clearOwnedCopy, removeCurrentCopy } from "./local-copies";
import { favoritesPort, mediaPort } from "./ports";
import { cachedProfile, hasSecureToken, isReviewer, keepToken, storeSession } from "./session-state";
import { account } from "./state";

/**
 * Any field may be missing: completeSignIn insists on the token alone, and sessionFrom has a
 * fallback for each of the others.
 */
export interface SignInResponse {
  token?: string;
  email?: string;
  accountID?: string;
  displayName?: string;
  role?: string;
  authProvider?: string;
  emailPasswordEnabled?: boolean;
}

const MEDIA_PAGE_DELAY_MS = 280;
const NOTICE_DELAY_MS = 80;
const EXPIRY_GUARD_MS = 800;

/**
 * An ID that is not accepted becomes an empty string, which counts as not known:
 * validateActiveSession compares two IDs only when both are non-empty.
 */
const idOrNone = (value: unknown): string => (AccountSync.accountID(value) ? value : "");

function sessionFrom(response: SignInResponse): Session {
  // Lower-cased because it is the key for the cached profile here and for the local state in
  // completeSignIn, so another spelling finds the same data.
  const email = String(response.email ?? "").toLowerCase();
  const known = cachedProfile(email);
  // A cached name wins over the answer's name, and the answer's email, in its own spelling, comes
  // after both. The avatar comes from the cache alone.
  return {
    email,
    accountID: idOrNone(response.accountID),
    displayName: known?.displayName || response.displayName || response.email || "VELTRANA",
    avatarData: known?.avatarData ?? "",
    role: response.role ?? "",
    authProvider: response.authProvider ?? "",
    emailPasswordEnabled: response.emailPasswordEnabled === true,
  };
}

/** Makes a sign-in answer the session, and shows the account with what this device keeps of it. */
export function completeSignIn(response: SignInResponse): void {
  // Checked before anything is torn down, so an answer without a token leaves the former session
  // as it was.
  if (!response?.token) {
    throw new Error(
      tr(
        "登录响应无效",
        "Invalid sign-in response",
        "Resposta de acesso inválida",
        "Resposta de início de sessão inválida",
      ),
    );
  }
  runMoment("accountLeaving");
  resetSynchronization();
  unloadAccountState();
  keepToken(response.token);
  const session = sessionFrom(response);
  replaceSession(session);
  storeSession();
  // Comes before the moment and the render, so that both meet the new account's local state.
  loadAccountLocalState(session.email);
  runMoment("accountChanged");
  trackAnalytics("app_open", undefined, "sign_in");
  render();
  // Put off until the running code has ended, so that googleResult can close its modal before
  // synchronization starts.
  setTimeout(() => synchronizeAccountState(true), 0);
  // Read and cleared at once: the timer keeps its own copy of the ID, and a later sign-in does not
  // open the same page again.
  const mediaID = account.pendingSignInMedia;
  account.pendingSignInMedia = "";
  if (mediaID) setTimeout(() => mediaPort.openMedia(mediaID), MEDIA_PAGE_DELAY_MS);
}

/** What to tell a learner whose last changes neither reached the server nor found room on the device. */
function lostChangesNotice(): string {
  const engine = currentEngine();
  // dirty() counts queued changes as well as a request without an answer. Either is worth a notice
  // only if the store does not hold it.
  if (!engine?.dirty() || isStored(engine)) return "";
  return tr(
    "本机存储空间已满，尚未同步的修改没有保留。",
    "This device's storage is full: changes that were not synchronized yet were not kept.",
    "O armazenamento deste aparelho está cheio: alterações ainda não sincronizadas não foram mantidas.",
    "O armazenamento deste dispositivo está cheio: as alterações ainda não sincronizadas não foram mantidas.",
  );
}

/**
 * Ends the session. Whatever fails on the way, a full store or a shell that refuses, the learner is signed out
 * at the end. The account's own copy and its unsent changes stay on the device for the next sign-in.
 */
export function signOut(message = "", discardDeletedAccount = false): void {
  runMoment("accountLeaving");
  // The state of a deleted account is not persisted; its sentences are forgotten instead.
  attempt(discardDeletedAccount ? favoritesPort.forgetSentences : persistLocalAccountState);
  // Worked out after the attempt to persist and before the account is unloaded, because it asks
  // the leaving account's engine. A message from the caller takes precedence.
  const notice = message || (discardDeletedAccount ? "" : lostChangesNotice());
  resetSynchronization();
  unloadAccountState();
  attempt(() => keepToken(""));
  attempt(() => NATIVE?.signOutGoogle?.());
  replaceSession(undefined);
  storeSession();
  clearAccountState();
  removeCurrentCopy();
  resetAnalytics();
  runMoment("accountChanged");
  render();
  catalog.refreshCatalog(false);
  if (notice) setTimeout(() => showToast(notice), NOTICE_DELAY_MS);
}

/** The server refused the token. Of several refusals at once, only the first counts. */
export function handleSessionExpired(message: string): void {
  if (account.sessionExpiring) return;
  account.sessionExpiring = true;
  try {
    if ($(".account-profile-page")) closeModal();
    signOut(
      message ||
        tr(
          "该账号已在另一台同类型设备登录，本设备已自动退出",
          "This account signed in on another device of the same type. This device was signed out.",
          "Esta conta entrou em outro aparelho do mesmo tipo. A sessão neste aparelho terminou.",
          "Esta conta iniciou sessão noutro dispositivo do mesmo tipo. A sessão neste dispositivo terminou.",
        ),
    );
  } finally {
    // Set in `finally`, so the guard is released even if signOut throws. The time runs from the
    // end of the sign-out: a refusal 500 ms later is ignored, one after 900 ms counts again.
    setTimeout(() => {
      account.sessionExpiring = false;
    }, EXPIRY_GUARD_MS);
  }
}

/** At the start: a session without a token is over, and nothing of its account may show. */
export function restoreSession(): void {
  const { session } = shell;
  if (session && hasSecureToken()) {
    // The kept session is repaired in place: an ID or avatar that fails its check is emptied, and
    // a missing name becomes the email.
    session.accountID = idOrNone(session.accountID);
    session.displayName ||= session.email;
    if (!AccountSync.avatar(session.avatarData)) session.avatarData = "";
    return;
  }
  if (session) {
    replaceSession(undefined);
    storeSession();
  }
  // Also runs when there was no session. If clearOwnedCopy answers false, the favorites and
  // history that `account` started with stay.
  if (clearOwnedCopy()) clearAccountState();
}

/** Asks the server whether the session still holds. Answers true when its reply was taken in. */
export async function validateActiveSession(): Promise<boolean> {
  if (!shell.session || !hasSecureToken()) return false;
  // Taken before the request, so that an answer arriving after a sign-out or a change of account
  // can be recognized and dropped.
  const context = accountContext();
  try {
    const answer = await api<{ accountID?: unknown; role?: string }>("api/native/auth/session", {
      auth: true,
    });
    const { session } = shell;
    if (!currentAccountContext(context) || !session) return false;
    const accountID = idOrNone(answer?.accountID);
    // A different ID rejects the answer before anything is changed. If either side has none, the
    // answer is accepted.
    if (accountID && session.accountID && accountID !== session.accountID) return false;
    const before = JSON.stringify(session);
    // An answer without a valid ID keeps the known one, but an answer without a role empties the
    // role. isReviewer is asked only after that.
    session.accountID = accountID || session.accountID;
    session.role = answer?.role ?? "";
    if (!isReviewer()) mediaPort.reviewerRightsLost();
    if (JSON.stringify(session) !== before) {
      storeSession();
      schedulePassiveRender();
    }
    return true;
  } catch (error) {
    // Only a 401 that belongs to the current session signs the learner out. A lost connection or
    // another status answers false and leaves the session alone.
    const isOver = error instanceof ApiError && error.status === 401;
    if (isOver && currentAccountContext(context) && !isStaleSession(error)) signOut();
    return false;
  }
}

/** The native shell's answer to a Google sign-in. */
export async function googleResult(idToken: string, problem: string): Promise<void> {
  if (problem || !idToken) {
    showAuthError(
      problem ||
        tr(
          "Google 登录未完成",
          "Google sign-in was not completed",
          "O acesso com o Google não foi concluído",
          "O início de sessão com o Google não foi concluído",
        ),
    );
    return;
  }
  showToast(tr("正在登录…", "Signing in…", "Entrando…", "A iniciar sessão…"));
  try {
    const body = { idToken, device: currentDevice() };
    // An answer without a token throws here and reaches the same error display as a failed
    // request.
    completeSignIn(await api<SignInResponse>("api/native/auth/google", { method: "POST", body }));
    closeModal();
    showToast(tr("登录成功", "Signed in", "Você entrou", "Sessão iniciada"));
    await catalog.refreshCatalog(true);
  } catch (error) {
    // The progress toast goes before the error appears. One code is replaced by a sentence; other
    // failures show the text from failureText.
    const message = failureText(error);
    hideToast();
    showAuthError(
      message === "GOOGLE_LOGIN_CERTIFICATE_UNTRUSTED"
        ? tr(
            "无法验证与登录服务器的安全连接，暂时无法完成 Google 登录。",
            "Could not verify a secure connection to the sign-in server. Google sign-in could not be completed.",
            "Não foi possível verificar uma conexão segura com o servidor. O acesso com o Google não foi concluído.",
            "Não foi possível verificar uma ligação segura ao servidor. O início de sessão com o Google não foi concluído.",
          )
        : message,
    );
  }
}
