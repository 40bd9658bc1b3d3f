/*
 * Builds the sign-in sheets as markup and answers the buttons on them. openAuth shows the home
 * page or one of three forms, whose ids lead to their submit handlers; the buttons carry
 * data-action names that authActions maps to functions. Consent to the terms lives in the shared
 * account state, so the locked buttons on the home page, the tab switch, Google sign-in and code
 * requests go by the same flag. Texts are looked up while a sheet is built, so an open sheet has
 * to be built again to show another language.
 */
import { api } from "../shell/api";
import { $ } from "../shell/dom";
import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { closeModal, modalHead, openModal, pageHead } from "../shell/modal";
import { NATIVE } from "../shell/native";
import { shell } from "../shell/state";
import { showFailure, showToast } from "../shell/toast";
import { account } from "./state";

type AuthTab = "login" | "register" | "reset";

export function askForTerms(): void {
  showToast(
    tr(
      "请先阅读并同意隐私政策和用户协议",
      "Accept the Privacy Policy and User Agreement first",
      "Aceite primeiro a Política de Privacidade e os Termos de Uso",
      "Aceite primeiro a Política de Privacidade e os Termos de Utilização",
    ),
  );
}

/**
 * The tick and aria-checked are drawn from the flag at build time, so a flip shows only after the
 * sheet is built again, which toggleTerms sees to.
 */
function termsConsent(): Markup {
  const { acceptedTerms } = account;
  return html`<div class="terms-consent">
    <button type="button" class="terms-check ${acceptedTerms && "accepted"}" data-action="toggle-terms"
      role="checkbox" aria-checked="${String(acceptedTerms)}"
      aria-label="${tr("同意协议", "Accept terms", "Aceitar os termos")}"><span>${acceptedTerms && "✓"}</span></button>
    <p>${tr("我已阅读并同意", "I have read and agree to", "Li e aceito a")}
      <button type="button" data-action="open-legal" data-page="privacy">${tr("《隐私政策》", "Privacy Policy", "Política de Privacidade")}</button>
      ${tr("和", "and", "e os")}
      <button type="button" data-action="open-legal" data-page="terms">${tr("《用户协议》", "User Agreement", "Termos de Uso", "Termos de Utilização")}</button></p>
  </div>`;
}

const formTitle = (tab: AuthTab): string =>
  ({
    login: tr("邮箱登录", "Email sign in", "Entrar com e-mail", "Iniciar sessão com e-mail"),
    register: tr("邮箱注册", "Email registration", "Cadastro com e-mail", "Registo com e-mail"),
    reset: tr("忘记密码", "Forgot password", "Esqueci a senha", "Repor palavra-passe"),
  })[tab];

/**
 * A function and not a constant, because tr has to run at build time: a text fixed when the module
 * loads would keep the language of that moment.
 */
const passwordLabel = () => tr("密码", "Password", "Senha", "Palavra-passe");

function field(label: string, input: Markup): Markup {
  return html`<label class="field"><span class="visually-hidden">${label}</span>${input}</label>`;
}

function emailField(value = ""): Markup {
  const label = tr("邮箱", "Email", "E-mail");
  return field(
    label,
    html`<input name="email" type="email" required autocomplete="email" autocapitalize="none" spellcheck="false"
      placeholder="${label}" value="${value}">`,
  );
}

function passwordField(
  name: string,
  label: string,
  autocomplete: "current-password" | "new-password",
): Markup {
  // The minimum of eight characters applies to new passwords only. At login the field just has to
  // be filled, and the server judges what was typed.
  const isNew = autocomplete === "new-password";
  return field(
    label,
    isNew
      ? html`<input name="${name}" type="password" required minlength="8" autocomplete="new-password" placeholder="${label}">`
      : html`<input name="${name}" type="password" required autocomplete="current-password" placeholder="${label}">`,
  );
}

/**
 * The purpose goes to the server with the request. formID tells sendCode whose email field to
 * read, so it must equal the id of the form around the button.
 */
function sendCodeButton(purpose: "register" | "reset" | "bind", formID: string): Markup {
  return html`<button type="button" class="button" data-action="send-code" data-purpose="${purpose}"
    data-form="${formID}">${tr("发送验证码", "Send code", "Enviar código")}</button>`;
}

/**
 * Starts empty and holds no text, so one constant can serve the forms in any language. It is found
 * by its auth-error class when a failure has to be written.
 */
const errorLine = html`<p class="auth-error field-error" role="alert"></p>`;

function loginForm(): Markup {
  return html`<form id="login-form" class="auth-form">
    ${emailField()} ${passwordField("password", passwordLabel(), "current-password")} ${errorLine}
    <p class="field-hint">${tr(
      "仅已注册或已绑定邮箱密码的账户可直接登录。登录令牌会安全保存到 Android Keystore。",
      "Direct sign-in is available for accounts with an email password. The token is stored securely in Android Keystore.",
      "O acesso direto vale para contas com senha de e-mail. O token fica guardado com segurança no Android Keystore.",
      "O início de sessão direto é para contas com palavra-passe de e-mail. O token fica guardado com segurança no Android Keystore.",
    )}</p>
    <button type="submit" class="button button-primary button-wide">${tr("登录", "Sign in", "Entrar", "Iniciar sessão")}</button>
  </form>`;
}

/** What differs between the forms that an e-mail code opens. */
const codeFormTexts = {
  register: () => ({
    password: passwordLabel(),
    hint: tr(
      "验证码 10 分钟内有效。密码至少 8 个字符；注册成功后会自动登录。",
      "The code is valid for 10 minutes. Use at least 8 password characters.",
      "O código vale por 10 minutos. Use pelo menos 8 caracteres na senha.",
      "O código é válido durante 10 minutos. Use pelo menos 8 caracteres na palavra-passe.",
    ),
    submit: tr(
      "验证邮箱并注册",
      "Verify email and register",
      "Verificar e-mail e cadastrar",
      "Verificar e-mail e registar",
    ),
  }),
  reset: () => ({
    password: tr("新密码", "New password", "Nova senha", "Nova palavra-passe"),
    hint: tr(
      "验证码发送到已注册邮箱。验证后可设置新密码。",
      "A code will be sent to the registered email before you set a new password.",
      "Um código será enviado ao e-mail cadastrado antes de você definir a nova senha.",
      "Será enviado um código para o e-mail registado antes de definir a nova palavra-passe.",
    ),
    submit: tr(
      "验证邮箱并重置密码",
      "Verify and reset password",
      "Verificar e redefinir a senha",
      "Verificar e repor a palavra-passe",
    ),
  }),
};

function codeForm(tab: "register" | "reset"): Markup {
  const texts = codeFormTexts[tab]();
  // Registration offers a display name and starts with an empty e-mail. The reset form is filled
  // with the session's e-mail, for a learner who came from the account page; signed out, there is
  // none to fill in.
  const isNew = tab === "register";
  const codeLabel = tr("6 位邮箱验证码", "6-digit email code", "Código de 6 dígitos");
  const nameLabel = tr(
    "显示名称（可选）",
    "Display name (optional)",
    "Nome exibido (opcional)",
    "Nome a apresentar (opcional)",
  );
  // The id comes from the tab, giving register-form and reset-form. These are keys in the table of
  // submit handlers, so neither side can be renamed alone.
  return html`<form id="${tab}-form" class="auth-form">
    ${emailField(isNew ? "" : shell.session?.email)}
    <div class="code-row">
      ${field(
        codeLabel,
        html`<input name="code" required inputmode="numeric" maxlength="6" autocomplete="one-time-code" placeholder="${codeLabel}">`,
      )}
      ${sendCodeButton(tab, `${tab}-form`)}
    </div>
    ${isNew && field(nameLabel, html`<input name="displayName" autocomplete="nickname" placeholder="${nameLabel}">`)}
    ${passwordField("password", texts.password, "new-password")}
    ${passwordField(
      "passwordConfirmation",
      tr("确认密码", "Confirm password", "Confirme a senha", "Confirme a palavra-passe"),
      "new-password",
    )}
    ${errorLine}
    <p class="field-hint">${texts.hint}</p>
    <button type="submit" class="button button-primary button-wide">${texts.submit}</button>
  </form>`;
}

function authForm(tab: AuthTab): Markup {
  return tab === "login" ? loginForm() : codeForm(tab);
}

function authHome(): Markup {
  // Until the terms are accepted, the Google button and the three form choices are drawn disabled.
  // Their handlers check the flag too, so the rule does not rest on the attribute alone.
  const locked = !account.acceptedTerms && html`disabled`;
  const choice = (tab: AuthTab, label: string) =>
    html`<button type="button" class="text-button" data-action="auth-tab" data-value="${tab}" ${locked}>${label}</button>`;
  return html`<header class="page-head auth-head">
      <button type="button" class="text-button" data-action="cancel-auth">${tr("取消", "Cancel", "Cancelar")}</button>
      <b>VELTRANA</b><span></span>
    </header>
    <div class="page-scroll"><div class="auth-home">
      <img src="brand.png" alt="VELTRANA" width="88" height="88">
      <h1>${tr("登录 / 注册", "Sign in / Sign up", "Entrar / Cadastrar-se", "Iniciar sessão / Registar-se")}</h1>
      <p>${tr(
        "登录后，收藏和学习记录会在你的设备之间保持同步。",
        "Sign in to keep your favorites and learning history in sync on all your devices.",
        "Entre para manter favoritos e histórico de estudo em dia em todos os seus aparelhos.",
        "Inicie sessão para manter os favoritos e o histórico de estudo em dia em todos os seus dispositivos.",
      )}</p>
      <p id="auth-error-home" class="field-error" role="alert"></p>
      <button type="button" class="button button-outline button-wide" data-action="google-login" ${locked}>
        <b class="auth-mark" aria-hidden="true">G</b>${tr("使用 Google 账号登录", "Continue with Google", "Continuar com o Google")}</button>
      <button type="button" class="button button-primary button-wide" data-action="auth-tab" data-value="login" ${locked}>
        <b class="auth-mark" aria-hidden="true">✉</b>${tr("通过邮箱登录", "Continue with email", "Continuar com e-mail")}</button>
      <div class="auth-links">${choice("register", formTitle("register"))}<span aria-hidden="true">·</span>${choice("reset", formTitle("reset"))}</div>
      ${termsConsent()}
    </div></div>`;
}

/** Opens the sign-in sheet on its home page or on one of its forms. */
export function openAuth(tab = "home"): void {
  if (tab === "home") {
    openModal(authHome(), "auth-sheet");
    return;
  }
  // A name other than login, register or home ends at the reset form, not at the home page. The
  // comparison also narrows the plain string to AuthTab for the calls below.
  const form = tab === "login" || tab === "register" ? tab : "reset";
  // A learner who is signed in has come here from the account page to change the password.
  const back = shell.session ? "account-profile" : "open-auth";
  openModal(
    html`${pageHead(html`<h1>${formTitle(form)}</h1>`, back)}
      <div class="page-scroll">${authForm(form)}</div>`,
    "auth-sheet",
  );
}

/** The page that adds an e-mail password to an account first opened another way. */
export function openBindEmail(): void {
  const label = (text: string, input: Markup) =>
    html`<label class="field"><span>${text}</span>${input}</label>`;
  // This form has no confirmation field and no auth-error line, so runAuthForm compares no
  // passwords here and reports failures as toasts. Its id exempts it from the question about
  // terms.
  openModal(
    html`${modalHead(tr("绑定邮箱登录", "Enable email sign-in", "Ativar acesso por e-mail", "Ativar início de sessão por e-mail"))}
      <form id="bind-email-form" class="sheet-body auth-form">
        ${label(
          tr("邮箱", "Email", "E-mail"),
          html`<input name="email" type="email" required autocomplete="email" value="${shell.session?.email}">`,
        )}
        ${sendCodeButton("bind", "bind-email-form")}
        ${label(
          tr("验证码", "Verification code", "Código de verificação"),
          html`<input name="code" required inputmode="numeric" maxlength="6" autocomplete="one-time-code">`,
        )}
        ${label(
          tr("设置密码", "Set password", "Definir senha", "Definir palavra-passe"),
          html`<input name="password" type="password" required minlength="8" autocomplete="new-password">`,
        )}
        <button type="submit" class="button button-primary button-wide">${tr("完成绑定", "Finish", "Concluir")}</button>
      </form>`,
  );
}

/** Flips the consent. The page shown is built anew; what was typed into it stays. */
function toggleTerms(): void {
  account.acceptedTerms = !account.acceptedTerms;
  const form = $<HTMLFormElement>("#login-form, #register-form, #reset-form");
  // Copied before openAuth builds the sheet anew; read afterwards, the new form would give only
  // its initial values.
  const typed = form && new FormData(form);
  // The tab is the form's id without its ending: "register-form" opens "register". Where no form
  // is found, the home page is drawn.
  openAuth(form ? form.id.replace("-form", "") : "home");
  for (const [name, value] of typed ?? []) {
    const input = $<HTMLInputElement>(`.auth-form [name="${name}"]`);
    // FormData can also hold files, so only strings are written back, and a name that the new form
    // lacks is skipped.
    if (input && typeof value === "string") input.value = value;
  }
}

function showAuthTab(tab: string): void {
  // The home page opens without consent because the checkbox is there; the forms need it first.
  if (tab !== "home" && !account.acceptedTerms) askForTerms();
  else openAuth(tab);
}

function startGoogleLogin(): void {
  // Consent is checked first, then the native bridge. Where the bridge or its method is missing,
  // nothing starts and a toast points to the APK. The outcome of the native call is not awaited
  // here.
  if (!account.acceptedTerms) askForTerms();
  else if (NATIVE?.startGoogleSignIn) NATIVE.startGoogleSignIn();
  else showToast("Google native sign-in is available in the APK");
}

const RESEND_SECONDS = 60;

/** Asks for an e-mail code; the button comes back when another one may be sent. */
async function sendCode(button: HTMLButtonElement): Promise<void> {
  const { purpose = "", form: formID = "" } = button.dataset;
  // Linking acts on an existing account, so its request is authorized and needs no consent. The
  // other purposes are sent without authorization, even when a signed-in learner resets the
  // password.
  const isBinding = purpose === "bind";
  if (!isBinding && !shell.session && !account.acceptedTerms) {
    askForTerms();
    return;
  }
  // This button does not submit the form, so the browser's own checks on the field do not run.
  // Only an empty value is caught here; a malformed address is left to the server.
  const email = $<HTMLInputElement>(`#${formID} [name="email"]`)?.value ?? "";
  if (!email) {
    showToast(
      tr(
        "请先填写邮箱",
        "Enter your email first",
        "Digite primeiro o seu e-mail",
        "Introduza primeiro o seu e-mail",
      ),
    );
    return;
  }
  // Disabled before the request, so a second tap cannot ask for another code while the first
  // request is pending.
  button.disabled = true;
  try {
    const answer = await api<{ resendAfter?: number }>("api/native/auth/email/send-code", {
      method: "POST",
      body: { email, purpose },
      auth: isBinding,
    });
    // A resendAfter of 0 is kept, because ?? replaces only null and undefined. With 90 the toast
    // names 90 seconds and the timer below runs for 90000 ms; with no value both use 60.
    const seconds = answer?.resendAfter ?? RESEND_SECONDS;
    showToast(
      tr(
        `验证码已发送，${seconds} 秒后可重发`,
        `Code sent; retry in ${seconds}s`,
        `Código enviado; reenvie em ${seconds} s`,
        `Código enviado; reenvie dentro de ${seconds} s`,
      ),
    );
    setTimeout(() => {
      button.disabled = false;
    }, seconds * 1000);
  } catch (error) {
    // A failure brings no waiting time: the button comes back at once, so the learner can correct
    // the e-mail or try again.
    button.disabled = false;
    showFailure(error);
  }
}

/**
 * The keys have to match the data-action values in the markup, among them open-auth, which the
 * forms use as the way back to the home page when nobody is signed in.
 */
export const authActions = {
  "open-auth": () => openAuth(),
  "auth-tab": (button: HTMLElement) => showAuthTab(button.dataset.value ?? "home"),
  "toggle-terms": toggleTerms,
  "google-login": startGoogleLogin,
  "send-code": (button: HTMLElement) => sendCode(button as HTMLButtonElement),
  "cancel-auth": () => {
    account.pendingSignInMedia = "";
    closeModal();
  },
};
