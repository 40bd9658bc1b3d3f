/*
 * Builds the account page and remembers, per form element, the state it was opened with.
 * openAccountProfile draws the page from the session and then stores that snapshot, and
 * chooseAvatar adds a resized photo to it. The save handler reads it back through
 * accountPageOpening to tell what the learner changed from what changed underneath. Nothing here
 * writes to the session or the sync engine, so a chosen photo counts only once the form is saved.
 */
import { type AccountContext, accountContext, currentAccountContext } from "../shell/account-context";
import { $ } from "../shell/dom";
import { html, type Markup } from "../shell/html";
import { LANGUAGES, languageIndex, tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";
import { openModal, pageHead } from "../shell/modal";
import { shell } from "../shell/state";
import { showFailure } from "../shell/toast";
import { currentEngine } from "./account-state";
import { openAuth } from "./auth-sheets";
import { resizedAvatarData } from "./avatar";
import * as AccountSync from "./document";

/** What was true when the account page opened: a save is judged by it. */
interface AccountPageOpening {
  context: AccountContext;
  /**
   * The engine's record revision at that moment, used as the base of the edit when the session's
   * name or photo has changed since; 0 when no engine was loaded.
   */
  revision: number;
  displayName: string;
  /**
   * The session's photo at opening. It stays as it was when another one is chosen, so the save can
   * still see whether a synchronization replaced it.
   */
  photo: string;
  /** A photo chosen since. */
  avatarData?: string;
}

/**
 * Keyed by the form element itself: each opening that builds a new form gets its own entry, and
 * the entry of a discarded form can be garbage collected with it.
 */
const openings = new WeakMap<HTMLFormElement, AccountPageOpening>();

export const accountPageOpening = (form: HTMLFormElement): AccountPageOpening | undefined =>
  openings.get(form);

export const accountForm = (): HTMLFormElement | undefined => $<HTMLFormElement>("#account-profile-form");

export const photoRefusal = (): string =>
  tr(
    "头像格式无效或超过 256 KB",
    "Invalid photo or larger than 256 KB",
    "Foto inválida ou maior que 256 KB",
    "Fotografia inválida ou com mais de 256 KB",
  );

function accountProviderDescription(): string {
  // The provider is matched by a part of its name in lower case, so "Google" and "google.com" both
  // count as Google. Other values, or no session, get the plain e-mail text.
  const provider = shell.session?.authProvider.toLowerCase() ?? "";
  const through = (name: string) =>
    tr(
      `当前通过 ${name} 登录。绑定并验证邮箱后，也能使用邮箱和密码登录同一个账户。`,
      `You currently sign in with ${name}. Link and verify an email to use email and password for the same account.`,
      `Você entra com ${name}. Vincule e verifique um e-mail para entrar na mesma conta com e-mail e senha.`,
      `Inicia sessão com ${name}. Associe e verifique um e-mail para usar a mesma conta com e-mail e palavra-passe.`,
    );
  if (provider.includes("google")) return through("Google");
  if (provider.includes("apple")) return through("Apple");
  return tr(
    "你使用此邮箱登录账户。",
    "You sign in to your account with this email.",
    "Você entra na sua conta com este e-mail.",
    "Inicia sessão na sua conta com este e-mail.",
  );
}

/**
 * The same row serves two cases: an account with an e-mail password is led to the reset by code,
 * one without it to linking an e-mail first.
 */
function passwordRow(hasPassword: boolean): Markup {
  const [action, title, note] = hasPassword
    ? [
        "profile-reset-password",
        tr("修改登录密码", "Change password", "Alterar senha", "Alterar palavra-passe"),
        tr(
          "通过邮箱验证码设置新的登录密码",
          "Set a new password with an email code",
          "Defina uma nova senha com um código por e-mail",
          "Defina uma nova palavra-passe com um código por e-mail",
        ),
      ]
    : [
        "bind-email",
        tr("绑定邮箱", "Link email", "Vincular e-mail", "Associar e-mail"),
        tr(
          "验证码验证后设置邮箱登录密码",
          "Verify a code and set an email password",
          "Verifique um código e defina uma senha",
          "Verifique um código e defina uma palavra-passe",
        ),
      ];
  return html`<button type="button" class="row account-password" data-action="${action}">
    <span class="row-copy"><b>${title}</b><small>${note}</small></span>${svgIcon("chevronRight")}
  </button>`;
}

function accountPage(session: NonNullable<typeof shell.session>): Markup {
  const current = LANGUAGES[languageIndex()].value;
  return html`${pageHead()}
    <div class="page-scroll account-profile-scroll"><div class="account-column">
      <small class="kicker">CONTA · VELTRANA</small>
      <h1>${tr("账户资料", "Account", "Conta")}</h1>
      <form id="account-profile-form">
        <div class="card account-photo">
          <img id="account-avatar-preview" src="${session.avatarData || "brand.png"}" alt="VELTRANA" width="96" height="96">
          <label class="button button-small"><span aria-hidden="true">▣</span>${tr("更换头像", "Change photo", "Trocar foto", "Mudar fotografia")}
            <input id="account-avatar-input" class="visually-hidden" type="file" accept="image/*"></label>
        </div>
        <div class="card">
          <span class="field-label">${tr("登录账户", "Sign-in account", "Conta de acesso", "Conta de início de sessão")}</span>
          <b class="account-email">${session.email}</b>
          <p class="field-hint">${accountProviderDescription()}</p>
        </div>
        <div class="card">
          <label class="field"><span>${tr("显示名称", "Display name", "Nome exibido", "Nome a apresentar")}</span>
            <input name="displayName" maxlength="160" autocomplete="nickname" value="${session.displayName}"></label>
          ${passwordRow(session.emailPasswordEnabled)}
          <label class="field select-field"><span>${tr("界面语言", "Interface language", "Idioma da interface")}</span>
            <select name="language">${LANGUAGES.map(
              ({ value, name }) =>
                html`<option value="${value}" ${value === current && html`selected`}>${name}</option>`,
            )}</select>${svgIcon("chevronDown")}</label>
        </div>
        <button type="submit" class="button button-primary button-wide">${tr("保存账户资料", "Save account", "Salvar conta", "Guardar conta")}</button>
      </form>
      <div class="account-leave">
        <button type="button" class="button button-wide" data-action="sign-out">${tr("退出登录", "Sign out", "Sair da conta", "Terminar sessão")}</button>
        <button type="button" class="button button-danger button-wide" data-action="delete-account">${tr("注销账号", "Delete account", "Excluir conta", "Eliminar conta")}</button>
      </div>
    </div></div>`;
}

export function openAccountProfile(): void {
  const { session } = shell;
  if (!session) {
    openAuth();
    return;
  }
  openModal(accountPage(session), "account-profile-page");
  // The form can be found only once openModal has put the page into the document, so the snapshot
  // has to follow it. No await lies between, so the fields and the snapshot come from the same
  // session values.
  const form = accountForm();
  if (!form) return;
  openings.set(form, {
    context: accountContext(),
    revision: currentEngine()?.record.revision ?? 0,
    displayName: session.displayName,
    photo: session.avatarData,
  });
}

/** Prepares a chosen photo; it is saved with the form. */
export async function chooseAvatar(picker: HTMLInputElement): Promise<void> {
  const file = picker.files?.[0];
  const form = accountForm();
  const opening = form && accountPageOpening(form);
  if (!file || !opening) return;
  // Clearing the input lets the same file be chosen again, since browsers fire no change event for
  // an unchanged selection. The File taken above stays usable.
  picker.value = "";
  const context = accountContext();
  try {
    const data = await resizedAvatarData(file);
    // Resizing takes time, and meanwhile the account may have changed or the page may have been
    // built again. The photo would then belong to a form no longer shown, so it is dropped without
    // a message.
    if (!currentAccountContext(context) || !shell.session || accountForm() !== form) return;
    if (!AccountSync.avatar(data)) throw new Error(photoRefusal());
    // Kept in the snapshot and not in the session: only the preview changes until the form is
    // submitted.
    opening.avatarData = data;
    $("#account-avatar-preview")?.setAttribute("src", data);
  } catch (error) {
    if (currentAccountContext(context)) showFailure(error);
  }
}
