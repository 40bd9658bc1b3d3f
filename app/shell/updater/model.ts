/*
 * Reduces loosely typed shell messages to one `UpdaterState` and derives from it what the page
 * shows. A message passes through `nextUpdaterState`, which copies known fields one by one and
 * returns a new state without touching the old one. The caller holds that state and hands it back
 * with the next message, since part of it carries over. The label, progress and button functions
 * compute from their arguments and the current language.
 */
import { isRecord } from "../../shared/is-record";
import { LANGUAGES, languageIndex, numberLocale, tr } from "../i18n";
import type { AppUpdateCommand } from "../native";
import { retryLabel } from "../state-card";

/** What the native shell tells about the app's own updates, as far as the page may show it. */

const STATUSES = [
  "idle",
  "checking",
  "current",
  "available",
  "downloading",
  "ready",
  "permission",
  "installing",
  "error",
  "unavailable",
] as const;
/**
 * Derived from the array, so the names checked at run time and those known to the compiler can't
 * drift apart.
 */
type Status = (typeof STATUSES)[number];

type NoteLanguage = (typeof LANGUAGES)[number]["value"];

interface Release {
  versionCode: number;
  versionName: string;
  sizeBytes: number;
  notes: Record<NoteLanguage, string>;
}

/**
 * Zero and the empty string mean "not told". `nextUpdaterState` stores a release only if its code
 * is above the installed one.
 */
export interface UpdaterState {
  status: Status;
  currentVersionCode: number;
  currentVersionName: string;
  release: Release | undefined;
  downloadedBytes: number;
  totalBytes: number;
  errorCode: string;
  canInstall: boolean;
}

export const initialUpdaterState = (status: Status): UpdaterState => ({
  status,
  currentVersionCode: 0,
  currentVersionName: "",
  release: undefined,
  downloadedBytes: 0,
  totalBytes: 0,
  errorCode: "",
  canInstall: false,
});

/** After these failures a known update still stands: the check alone went wrong. */
const TRANSIENT_ERRORS = new Set(["OFFLINE", "HTTP_ERROR", "CHECK_THROTTLED", "BUSY"]);

/**
 * Accepts numeric strings too: "42" gives 42, while -1, 1.5, "x" and anything above the safe
 * integer range give 0. Symbols are sorted out first because `Number` throws on them.
 */
function wholeNumber(value: unknown): number {
  const number = typeof value === "symbol" ? 0 : Number(value);
  return Number.isSafeInteger(number) && number >= 0 ? number : 0;
}

const shortText = (value: unknown, length = 120): string =>
  typeof value === "string" ? value.slice(0, length) : "";

/**
 * Copies the listed fields only, so extras such as a URL never reach the state. Code 0 means
 * missing or malformed and voids the release. Each language gets a note, empty where the message
 * has none, so readers needn't check for absent keys.
 */
function readRelease(value: Record<string, unknown>): Release | undefined {
  const versionCode = wholeNumber(value.versionCode);
  if (value.enabled !== true || versionCode === 0) return undefined;
  const notes = isRecord(value.notes) ? value.notes : {};
  return {
    versionCode,
    versionName: shortText(value.versionName),
    sizeBytes: wholeNumber(value.sizeBytes),
    notes: Object.fromEntries(
      LANGUAGES.map((language) => [language.value, shortText(notes[language.value], 8000)]),
    ) as Release["notes"],
  };
}

/** The state after a message of the shell. Malformed fields count as empty; none for a malformed message. */
export function nextUpdaterState(state: UpdaterState, message: unknown): UpdaterState | undefined {
  if (!isRecord(message)) return undefined;
  const status = STATUSES.find((known) => known === message.status) ?? "unavailable";
  const errorCode = shortText(message.errorCode, 80);
  // A running check, or one that failed for a passing reason, says nothing new about the release.
  // Any other status without a release drops it.
  const keepsRelease = status === "checking" || (status === "error" && TRANSIENT_ERRORS.has(errorCode));
  // A release in the message replaces the known one even if `readRelease` turns it down, so a
  // disabled release clears the offer during a check as well.
  const release = isRecord(message.release)
    ? readRelease(message.release)
    : keepsRelease
      ? state.release
      : undefined;
  // `||` rather than `??`: a missing or malformed code reads as 0 and must not wipe out the
  // installed version already known. Bytes, error code and `canInstall` aren't carried over; they
  // hold for one message.
  const currentVersionCode = wholeNumber(message.currentVersionCode) || state.currentVersionCode;
  return {
    status,
    currentVersionCode,
    currentVersionName: shortText(message.currentVersionName) || state.currentVersionName,
    release: release && release.versionCode > currentVersionCode ? release : undefined,
    downloadedBytes: wholeNumber(message.downloadedBytes),
    totalBytes: wholeNumber(message.totalBytes),
    errorCode,
    canInstall: message.canInstall === true,
  };
}

/** The release to offer, or none. */
export const offeredRelease = ({ release, currentVersionCode }: UpdaterState): Release | undefined =>
  release && currentVersionCode > 0 && release.versionCode > currentVersionCode ? release : undefined;

export function appUpdateVersion(name: string, code: number): string {
  // `filter(Boolean)` drops an empty name and the `false` of an unknown code, so ("", 42) gives
  // "Build 42" without a stray separator.
  const parts = [name, code > 0 && `Build ${code}`].filter(Boolean);
  return parts.join(" · ") || tr("正在读取版本…", "Reading version…", "Lendo a versão…", "A ler a versão…");
}

const megabytes = (bytes: number): string =>
  `${(bytes / 1_048_576).toLocaleString(numberLocale(), { maximumFractionDigits: 1 })} MB`;

export const appUpdateSize = (bytes: number): string =>
  bytes > 0
    ? megabytes(bytes)
    : tr("大小待确认", "Size pending", "Tamanho a confirmar", "Tamanho por confirmar");

/** The percent is absent while the size isn't known; the text says what there is to say. */
export function appUpdateProgress(state: UpdaterState): { percent: number | undefined; text: string } {
  // The size reported with the download goes first, then the one from the release.
  const total = state.totalBytes || state.release?.sizeBytes || 0;
  const downloaded = total ? Math.min(state.downloadedBytes, total) : state.downloadedBytes;
  if (!total) return { percent: undefined, text: megabytes(downloaded) };
  // Rounded down, so 100% appears only when all bytes are there: 1,999,999 of 2,000,000 is still
  // 99%. The cap above keeps it from passing 100.
  const percent = Math.floor((downloaded / total) * 100);
  return { percent, text: `${megabytes(downloaded)} / ${megabytes(total)} · ${percent}%` };
}

/**
 * An empty note counts as absent, so the search goes on through the other languages before it
 * settles for the general sentence.
 */
export function releaseNotes({ notes }: Release): string {
  const own = notes[LANGUAGES[languageIndex()].value];
  return (
    own ||
    notes.english ||
    notes.chinese ||
    notes.portugueseBR ||
    notes.portuguesePT ||
    tr("体验优化与问题修复", "Improvements and fixes", "Melhorias e correções de problemas")
  );
}

interface UpdaterButton {
  label: string;
  command: AppUpdateCommand;
}

/** The one thing to do next, if there is any. */
export function mainUpdateButton(state: UpdaterState): UpdaterButton | undefined {
  const hasUpdate = offeredRelease(state) !== undefined;
  // `break` leads to the check button at the end. `ready` and `available` take that way when no
  // newer release is known, since their commands would have nothing to act on; `idle` and
  // `current` have no case and end there too.
  switch (state.status) {
    case "downloading":
      return {
        label: tr("取消下载", "Cancel download", "Cancelar download", "Cancelar transferência"),
        command: "cancel",
      };
    case "ready":
      if (!hasUpdate) break;
      return {
        label: tr("安装更新", "Install update", "Instalar atualização"),
        command: "install",
      };
    case "permission":
      return {
        label: tr(
          "返回后刷新状态",
          "Refresh after returning",
          "Atualizar status ao voltar",
          "Atualizar estado ao voltar",
        ),
        command: "state",
      };
    case "available":
      if (!hasUpdate) break;
      return {
        label: tr("下载更新", "Download update", "Baixar atualização", "Transferir atualização"),
        command: "download",
      };
    // Offers a retry of the check even where a passing failure kept the known release; the
    // download comes back with the next `available`.
    case "error":
      return { label: retryLabel(), command: "check" };
    case "checking":
    case "unavailable":
    case "installing":
      return undefined;
  }
  return { label: checkLabel(), command: "check" };
}

export const checkLabel = (): string =>
  tr("检查更新", "Check for updates", "Verificar atualizações", "Procurar atualizações");
