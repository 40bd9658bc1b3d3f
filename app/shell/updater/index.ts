/*
 * Shows how far an app update has come and sends the learner's commands to the native shell. The
 * shell first hands over the capability text; after that its messages pass through the model,
 * which derives the next state, and one frame later the profile card, the update page and the
 * navigation badge are drawn from that state. A command reports only whether it was handed over,
 * and its outcome arrives as a later message. Without the capability, messages are ignored and
 * commands aren't sent.
 */
import type { Area } from "../area";
import { $, $$, elementFromMarkup, setMarkup } from "../dom";
import { rememberFocus } from "../focus";
import { html, type Markup, noMarkup } from "../html";
import { tr } from "../i18n";
import { closeButton, openModal } from "../modal";
import { type AppUpdateCommand, NATIVE } from "../native";
import { shell } from "../state";
import {
  appUpdateProgress,
  appUpdateSize,
  appUpdateVersion,
  checkLabel,
  initialUpdaterState,
  mainUpdateButton,
  nextUpdaterState,
  offeredRelease,
  releaseNotes,
  type UpdaterState,
} from "./model";
import { appUpdateStatusText } from "./texts";

/**
 * The native shell checks, downloads and installs updates of the app. The page shows that work and passes the
 * learner's commands on, authorized by a text that the shell hands over once per page and that is never stored.
 */
let capability = "";
/**
 * Stays unavailable until `initializeAppUpdater` accepts a capability, because `receive` and
 * `appUpdateCommand` both stop early without one.
 */
let state = initialUpdaterState("unavailable");
let isDrawQueued = false;

/** What each host shows, so that progress alone never rebuilds a button under the finger. */
const drawn = new WeakMap<Element, string>();

/**
 * The state changes at once, but drawing waits for the next frame. If three messages arrive within
 * one frame, the page is drawn once, with the last state.
 */
function setState(next: UpdaterState): void {
  state = next;
  if (isDrawQueued) return;
  isDrawQueued = true;
  requestAnimationFrame(() => {
    isDrawQueued = false;
    updateAppUpdateUI();
  });
}

function receive(message: unknown): void {
  // A message for which the model gives no next state is dropped, without a redraw.
  const next = capability ? nextUpdaterState(state, message) : undefined;
  if (next) setState(next);
}

/** Sends the shell a command; false when it can't take any. Its answer comes as a new state. */
export function appUpdateCommand(command: AppUpdateCommand): boolean {
  if (!capability || !NATIVE?.appUpdateCommand) return false;
  try {
    NATIVE.appUpdateCommand(capability, command);
    return true;
  } catch {
    // A bridge call that throws is shown as an error state. The other fields, such as the release,
    // are carried over, so the page keeps what it already knew.
    setState({ ...state, status: "error", errorCode: "OFFLINE" });
    return false;
  }
}

const versionLine = (): Markup =>
  html`<p class="app-update-version">${tr("当前版本", "Current version", "Versão atual")} · ${appUpdateVersion(state.currentVersionName, state.currentVersionCode)}</p>`;

/**
 * The bar and its text are left empty here; `updateAppUpdateUI` fills them after each draw and
 * again whenever progress changes.
 */
const progressBlock = (): Markup | false =>
  state.status === "downloading" &&
  html`<div class="app-update-progress">
    <progress max="100" aria-label="${tr("下载进度", "Download progress", "Progresso do download", "Progresso da transferência")}"></progress>
    <span class="app-update-progress-value"></span>
  </div>`;

export function appUpdateCardHTML(): Markup {
  const release = offeredRelease(state);
  // In these states the shell is already at work or waiting for the learner, so the check button
  // is disabled.
  const isBusy = ["checking", "downloading", "permission", "installing"].includes(state.status);
  return html`<small class="kicker">APP · VELTRANA</small>
    <div class="app-update-head">
      <div><h2>${tr("应用更新", "App updates", "Atualizações do app", "Atualizações da aplicação")}</h2>${versionLine()}</div>
      <button type="button" class="button button-small" data-action="app-update-check" ${isBusy ? "disabled" : ""}>${checkLabel()}</button>
    </div>
    ${
      release &&
      html`<button type="button" class="app-update-banner" data-action="app-update-open">
        <i aria-hidden="true"></i><span>${tr("新版本", "New version", "Nova versão")} · ${appUpdateVersion(release.versionName, release.versionCode)}</span><b aria-hidden="true">›</b>
      </button>`
    }
    <p class="app-update-status">${appUpdateStatusText(state)}</p>
    ${progressBlock()}`;
}

function noteText(): string {
  // The hint about permission appears only when an update is ready and the app may not install it
  // yet; in every other state the general note stands.
  return state.status === "ready" && !state.canInstall
    ? tr(
        "安卓可能需要你允许 VELTRANA 安装此更新。授权后请返回，再次点击安装更新。",
        "Android may ask you to allow VELTRANA to install this update. Return afterwards and tap Install update again.",
        "O Android pode pedir permissão para o VELTRANA instalar esta atualização. Depois, volte e toque de novo em Instalar atualização.",
        "O Android pode pedir autorização para o VELTRANA instalar esta atualização. Depois, volte e toque de novo em Instalar atualização.",
      )
    : tr(
        "不会自动下载或安装。更新期间可继续使用 App；请在系统安装器中确认安装。",
        "Nothing downloads or installs automatically. You can keep using the app and confirm installation in Android's installer.",
        "Nada é baixado nem instalado automaticamente. Você pode continuar usando o app e confirmar a instalação no instalador do Android.",
        "Nada é transferido nem instalado automaticamente. Pode continuar a usar a aplicação e confirmar a instalação no instalador do Android.",
      );
}

function appUpdateModalHTML(): Markup {
  const release = offeredRelease(state);
  // The button's action is built from its command, so each command the model offers needs an
  // action in the area below: `download` becomes `app-update-download`. Cancel is the one command
  // that isn't drawn as the primary button.
  const button = mainUpdateButton(state);
  return html`<div class="sheet-drag-handle" aria-hidden="true"></div>
    <header class="modal-head">
      <h2 id="app-update-title">${tr("应用更新", "App update", "Atualização do app", "Atualização da aplicação")}</h2>
      ${closeButton()}
    </header>
    <div class="sheet-body">
      ${versionLine()}
      <p class="app-update-status" role="status">${appUpdateStatusText(state)}</p>
      ${
        release &&
        html`<section class="app-update-release">
          <h3>${appUpdateVersion(release.versionName, release.versionCode)}</h3>
          <small>${appUpdateSize(release.sizeBytes)}</small>
          <h4>${tr("更新内容", "What's new", "Novidades")}</h4>
          <p class="app-update-notes">${releaseNotes(release)}</p>
        </section>`
      }
      ${progressBlock()}
      <p class="field-hint">${noteText()}</p>
      <div class="button-row">
        ${button && html`<button type="button" class="button ${button.command !== "cancel" && "button-primary"}" data-action="app-update-${button.command}">${button.label}</button>`}
        <button type="button" class="button" data-action="close-modal">${tr("稍后", "Later", "Mais tarde")}</button>
      </div>
    </div>`;
}

function updateBadge(): void {
  const tab = $('#bottom-nav [data-tab="profile"]');
  const badge = $(".app-update-nav-badge");
  const hasUpdate = offeredRelease(state) !== undefined;
  if (!hasUpdate) badge?.remove();
  const label = tr("有可用更新", "Update available", "Atualização disponível");
  // An outdated badge has been removed above by now, so this may return early.
  if (!hasUpdate || !tab) return;
  // A badge that is already there only gets its label again, since the interface language may have
  // changed.
  if (badge) badge.setAttribute("aria-label", label);
  else
    tab.append(
      elementFromMarkup(html`<i class="app-update-nav-badge" role="status" aria-label="${label}"></i>`),
    );
}

/** The button with the focus may be gone afterwards; the next thing to do takes the focus over. */
function redraw(host: HTMLElement): void {
  // Must come before the markup is replaced, because afterwards the focused element no longer
  // exists.
  const restoreFocus = rememberFocus(host);
  setMarkup(host, host.id === "app-update-card" ? appUpdateCardHTML() : appUpdateModalHTML());
  // When the former place can't take the focus back, the first enabled button gets it. The
  // `:enabled` matters because the check button on the card is disabled during a check.
  if (restoreFocus && !restoreFocus()) $(".button:enabled", host)?.focus({ preventScroll: true });
}

/** Brings the profile card, the update page and the badge in step with the updater. */
function updateAppUpdateUI(): void {
  const { status, errorCode, currentVersionCode, currentVersionName, release, canInstall } = state;
  // Progress isn't part of the key. Going from 40 to 41 percent leaves the key equal and only the
  // bar and its text change, while going from downloading to ready gives a new key and rebuilds
  // the host. A further value that the markup depends on must be added here, or the host would
  // keep showing the old one.
  const key = JSON.stringify([
    shell.language,
    status,
    errorCode,
    currentVersionCode,
    currentVersionName,
    release,
    canInstall,
  ]);
  for (const host of $$("#app-update-card, .app-update-page")) {
    // A host that has just entered the page has no entry yet, so it is drawn even when the state
    // hasn't changed.
    if (drawn.get(host) !== key) {
      redraw(host);
      drawn.set(host, key);
    }
    const bar = $<HTMLProgressElement>("progress", host);
    if (!bar) continue;
    const progress = appUpdateProgress(state);
    // A progress element without a value attribute is indeterminate, which fits a download whose
    // percentage is unknown.
    if (progress.percent === undefined) bar.removeAttribute("value");
    else bar.value = progress.percent;
    const value = $(".app-update-progress-value", host);
    // Compared first, so that an equal text causes no needless change to the page.
    if (value && value.textContent !== progress.text) value.textContent = progress.text;
  }
  updateBadge();
}

function showAppUpdateModal(isCheck: boolean): void {
  // The modal opens empty. The direct call to `updateAppUpdateUI` then finds it by its class and
  // fills it at once, without waiting for a state change or a frame.
  openModal(noMarkup, "app-update-page");
  $(".app-update-page")?.setAttribute("aria-labelledby", "app-update-title");
  updateAppUpdateUI();
  // The page first shows the state known so far; the answer to this command then brings it up to
  // date.
  appUpdateCommand(isCheck ? "check" : "state");
}

/** What the updater contributes to the page. */
export const updaterArea: Area = {
  name: "updater",
  actions: {
    "app-update-open": () => showAppUpdateModal(false),
    "app-update-check": () => {
      // The same action also sits on the profile card. With the update page already open only the
      // command is sent; otherwise the page is opened first and asks for the check itself.
      if ($(".app-update-page")) appUpdateCommand("check");
      else showAppUpdateModal(true);
    },
    "app-update-download": () => void appUpdateCommand("download"),
    "app-update-cancel": () => void appUpdateCommand("cancel"),
    "app-update-install": () => void appUpdateCommand("install"),
    "app-update-state": () => void appUpdateCommand("state"),
  },
  moments: {
    resumed: { updater: () => appUpdateCommand("state") },
    tabEntered: {
      updater: (tab) => {
        if (tab === "profile") appUpdateCommand("state");
      },
    },
    replaced: { updater: updateAppUpdateUI },
  },
  native: {
    initializeAppUpdater(given, value) {
      // Without the native command, or with a text that is empty, not a string or longer than 512
      // characters, capability and state stay as they were.
      if (!NATIVE?.appUpdateCommand || typeof given !== "string" || !given || given.length > 512) return;
      // The order counts: `receive` ignores messages until the capability is set, and the first
      // message must build on the idle state rather than on the unavailable one.
      capability = given;
      setState(initialUpdaterState("idle"));
      receive(value);
    },
    appUpdateState: receive,
  },
};
