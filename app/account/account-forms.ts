/*
 * Submits the account forms: sign-in, registration, password reset, e-mail linking and the
 * profile. The first four share a runner that checks consent and matching passwords, disables the
 * button, awaits the request and shows a failure beside the fields or in a toast. Saving the
 * profile works differently: it edits the record in the sync engine on this device and leaves the
 * upload to a timer. It depends on the snapshot that openAccountProfile takes, and is refused as
 * stale without one.
 */
import { currentAccountContext, isStaleSession, staleAccountError } from "../shell/account-context";
import { ApiError, api } from "../shell/api";
import { $ } from "../shell/dom";
import { failureText } from "../shell/failure-text";
import { render } from "../shell/frame";
import { chooseLanguage, tr } from "../shell/i18n";
import { formValues } from "../shell/routing/form-router";
import { shell } from "../shell/state";
import { retryLabel } from "../shell/state-card";
import { showToast } from "../shell/toast";
import { accountPageOpening, openAccountProfile, photoRefusal } from "./account-page";
import { applyProfile, currentEngine, loadAccountLocalState } from "./account-state";
import { scheduleAccountStateUpload } from "./account-upload";
import { writeError } from "./auth-error";
import { askForTerms, openAuth } from "./auth-sheets";
import { currentDevice } from "./device";
import * as AccountSync from "./document";
import { completeSignIn, type SignInResponse } from "./sign-in";
import { account } from "./state";

type Values = Record<string, string>;

/**
 * A 401 from the login form gets its own text, because the account may have been opened through
 * Google or Apple and have no e-mail password yet. A 401 from another form goes to failureText
 * like other failures.
 */
function failureMessage(form: HTMLFormElement, error: unknown): string {
  if (form.id === "login-form" && error instanceof ApiError && error.status === 401) {
    return tr(
      "邮箱或密码错误。若此前使用 Google 或 Apple 登录，请先使用原登录方式，再到账户资料中绑定邮箱密码。",
      "Incorrect email or password. If you previously used Google or Apple, use that method first and then link an email password in Account.",
      "E-mail ou senha incorretos. Se você entrava com Google ou Apple, use primeiro esse método e depois vincule uma senha em Conta.",
      "E-mail ou palavra-passe incorretos. Se iniciava sessão com Google ou Apple, use primeiro esse método e depois associe uma palavra-passe em Conta.",
    );
  }
  return failureText(error);
}

/** Runs a form that proves who the learner is: busy while it waits, with its failure beside the fields. */
async function runAuthForm(
  form: HTMLFormElement,
  send: (values: Values) => Promise<"close" | undefined>,
): Promise<"close" | undefined> {
  // Consent is asked only of someone signed out. A learner who resets the password from the
  // account page has a session, so that form passes even when acceptedTerms is false.
  const needsTerms = form.id !== "bind-email-form" && !shell.session && !account.acceptedTerms;
  if (needsTerms) {
    askForTerms();
    return undefined;
  }
  const values = formValues(form);
  const line = $(".auth-error", form);
  const show = (message: string) => (line ? writeError(line, message) : showToast(message));
  // Registration and reset carry passwordConfirmation; login and linking do not and skip the
  // comparison. It runs before the button is disabled, so this early return has nothing to
  // restore.
  if ("passwordConfirmation" in values && values.password !== values.passwordConfirmation) {
    show(
      tr(
        "两次输入的密码不一致",
        "The passwords do not match",
        "As senhas não são iguais",
        "As palavras-passe não coincidem",
      ),
    );
    return undefined;
  }
  if (line) writeError(line, "");
  const button = $<HTMLButtonElement>("[type=submit]", form);
  const label = button?.textContent ?? "";
  if (button) {
    button.disabled = true;
    button.textContent = tr("正在处理…", "Working…", "Processando…", "A processar…");
  }
  try {
    // The await matters: returning the bare promise would let a rejection pass the catch below,
    // leaving the button disabled and the failure unshown.
    return await send(values);
  } catch (error) {
    if (!isStaleSession(error)) show(failureMessage(form, error));
    if (button) {
      button.disabled = false;
      button.textContent = label || retryLabel();
    }
    return undefined;
  }
}

/** A form whose answer is a session. */
function signInForm(path: string, names: readonly string[], auth = false) {
  return (form: HTMLFormElement) =>
    runAuthForm(form, async (values) => {
      // Only the listed names are sent, so passwordConfirmation stays on the device; a field that
      // the form lacks goes out as an empty string.
      const body = Object.fromEntries(names.map((name) => [name, values[name] ?? ""]));
      const device = currentDevice();
      const options = { method: "POST", auth, body: { ...body, device } } as const;
      completeSignIn(await api<SignInResponse>(`api/native/auth/${path}`, options));
      return "close";
    });
}

function resetPassword(form: HTMLFormElement): Promise<"close" | undefined> {
  return runAuthForm(form, async ({ email, code, password }) => {
    await api("api/native/auth/email/reset-password", { method: "POST", body: { email, code, password } });
    showToast(
      tr(
        "密码已重置，请登录",
        "Password reset; sign in now",
        "Senha redefinida; entre agora",
        "Palavra-passe reposta; inicie sessão",
      ),
    );
    openAuth("login");
    return undefined;
  });
}

/** What the account page changes of the profile: only what differs from the moment it opened. */
function profileChange(values: Values, form: HTMLFormElement): AccountSync.AccountProfile {
  const opening = accountPageOpening(form);
  const wanted = values.displayName?.trim() || shell.session?.email;
  const { displayName } = AccountSync.profile({ displayName: wanted });
  if (displayName === undefined) {
    throw new Error(
      tr(
        "昵称最多 80 个字符，不能含控制字符",
        "Use up to 80 characters without control characters",
        "Use até 80 caracteres, sem caracteres de controle",
        "Use até 80 caracteres, sem caracteres de controlo",
      ),
    );
  }
  const avatarData = opening?.avatarData;
  if (!AccountSync.avatar(avatarData)) throw new Error(photoRefusal());
  // A missing key means no change. Opened as "Ana" and saved as "Ana" without a new photo, the
  // result is an empty object; renamed to "Bia", it holds displayName alone.
  return {
    ...(displayName !== opening?.displayName && { displayName }),
    ...(avatarData && { avatarData }),
  };
}

function saveAccount(form: HTMLFormElement): undefined {
  const { session } = shell;
  if (!session)
    throw new Error(tr("请先登录", "Sign in first", "Entre primeiro na sua conta", "Inicie sessão primeiro"));
  const opening = accountPageOpening(form);
  if (!opening || !currentAccountContext(opening.context)) throw staleAccountError();
  // Must come before currentEngine is read below, since this call sets the engine; it returns at
  // once when this account is already loaded.
  loadAccountLocalState(session.email);
  const values = formValues(form);
  const change = profileChange(values, form);
  // Only what another device changed since the page opened makes this an edit of an old state. The learner's
  // own save a moment ago does not.
  const isUntouched = session.displayName === opening.displayName && session.avatarData === opening.photo;
  // If the page opened at revision 7 and a synchronization has since altered the session's name or
  // photo, the edit is marked as based on 7; otherwise it carries no base.
  const base = isUntouched ? undefined : opening.revision;
  const view = currentEngine()?.edit({ profile: change }, false, base);
  applyProfile(view?.profile ?? change);
  chooseLanguage(values.language);
  scheduleAccountStateUpload(250);
  render();
  // Opening the page again takes a fresh snapshot, so a second save is compared with what was just
  // saved and not with the older state.
  openAccountProfile();
  showToast(tr("账户资料已保存", "Account saved", "Conta salva", "Conta guardada"));
}

export const accountForms = {
  "login-form": signInForm("login", ["email", "password"]),
  "register-form": signInForm("email/register", ["email", "code", "password", "displayName"]),
  "reset-form": resetPassword,
  "bind-email-form": signInForm("email/bind", ["email", "code", "password"], true),
  "account-profile-form": saveAccount,
};
