/*
 * Picks the one sentence that describes an `UpdaterState`. The sentences sit in tables keyed by
 * error code or status, and `appUpdateStatusText` asks them in a fixed order: codes that outrank
 * the status, then the status, then codes that count only for a failure. If none of them answers,
 * the sentence depends on whether a release is on offer. Table entries are functions, so the
 * language is chosen when a sentence is needed and not when the module loads.
 */
import { tr } from "../i18n";
import { offeredRelease, type UpdaterState } from "./model";

/**
 * A function and not a string: the tables are built once, while the language can change later.
 */
type Text = () => string;
const text =
  (zh: string, en: string, br: string, pt?: string): Text =>
  () =>
    tr(zh, en, br, pt);

/**
 * Needed in two places: as the `byError` entry for a failure, and in place of the usual `ready`
 * sentence when the download is there but permission was refused.
 */
const permissionDenied = text(
  "尚未允许安装。点击安装更新可重新授权",
  "Installation permission is off. Tap Install update to try again",
  "A instalação ainda não foi permitida. Toque em Instalar atualização para tentar de novo",
  "A instalação ainda não foi autorizada. Toque em Instalar atualização para tentar de novo",
);
/**
 * Shared by the codes listed at the end of `byError`. To the user they come to the same thing: the
 * update was not installed, and a new check is the way on.
 */
const notVerified = text(
  "更新暂不可用或校验未通过，未进行安装。请重新检查",
  "Update unavailable or verification failed. Nothing was installed. Check again",
  "Atualização indisponível ou não verificada. Nada foi instalado. Verifique de novo",
);
/**
 * Stands for both `OFFLINE` and `HTTP_ERROR`. The model keeps a known release after either of
 * them, yet this sentence is shown and not the one about a new version.
 */
const notReached = text(
  "暂时无法连接更新服务，不影响其他功能，请稍后重试",
  "Cannot reach the update service. Other features are unaffected. Retry later",
  "Não foi possível acessar o serviço de atualização. Os outros recursos não são afetados. Tente mais tarde",
  "Não foi possível aceder ao serviço de atualização. As outras funções não são afetadas. Tente mais tarde",
);

/** These say more than any status does. */
const byCode: Record<string, Text> = {
  NOT_CONFIGURED: text(
    "暂未发布可用的应用内更新，可继续使用当前版本",
    "No in-app update has been published yet. Keep using this version",
    "Ainda não há atualização pelo app. Continue usando esta versão",
    "Ainda não há atualização pela aplicação. Continue a usar esta versão",
  ),
  UPDATE_WITHDRAWN: text(
    "这次更新已撤回，可继续使用当前版本",
    "This update was withdrawn. Keep using your current version",
    "Esta atualização foi retirada. Continue usando a versão atual",
    "Esta atualização foi retirada. Continue a usar a versão atual",
  ),
  PACKAGE_UNAVAILABLE: text(
    "暂时无法读取安装版本，请重新打开 App 后重试",
    "Cannot read the installed version. Reopen the app and retry",
    "Não foi possível ler a versão instalada. Reabra o app e tente de novo",
    "Não foi possível ler a versão instalada. Reabra a aplicação e tente de novo",
  ),
  INSTALL_UNAVAILABLE: text(
    "暂时无法打开系统安装器，请稍后重试安装",
    "Could not open the system installer. Retry installation later",
    "Não foi possível abrir o instalador do sistema. Tente instalar mais tarde",
  ),
  INCOMPATIBLE_DEVICE: text(
    "此更新暂不支持你的安卓系统版本，可继续使用当前版本",
    "This update needs a newer Android version. Keep using the current app",
    "Esta atualização exige um Android mais recente. Continue usando a versão atual",
    "Esta atualização exige um Android mais recente. Continue a usar a versão atual",
  ),
  CHECK_THROTTLED: text(
    "刚刚检查过更新，请稍后再检查",
    "Updates were checked recently. Try again shortly",
    "As atualizações acabaram de ser verificadas. Tente daqui a pouco",
  ),
  CANCELLED: text(
    "更新操作已取消，可稍后重试",
    "Update action cancelled. You can retry later",
    "Atualização cancelada. Você pode tentar mais tarde",
    "Atualização cancelada. Pode tentar mais tarde",
  ),
  RELEASE_CHANGED: text(
    "更新版本已发生变化，请查看新的更新内容后再操作",
    "The available update changed. Review the new details before continuing",
    "A atualização disponível mudou. Veja os novos detalhes antes de continuar",
  ),
};

/**
 * `idle`, `current`, `available` and `error` are left out on purpose of the lookup: an entry here
 * would end the search before the failure code or the offered release is looked at. A status added
 * to the model without an entry here falls through in the same way.
 */
const byStatus: Partial<Record<UpdaterState["status"], Text>> = {
  checking: text(
    "正在检查更新…",
    "Checking for updates…",
    "Verificando atualizações…",
    "A procurar atualizações…",
  ),
  downloading: text(
    "正在下载安装包",
    "Downloading update",
    "Baixando a atualização",
    "A transferir a atualização",
  ),
  ready: text(
    "下载完成，等待你确认安装",
    "Downloaded. Ready to install",
    "Download concluído. Pronto para instalar",
    "Transferência concluída. Pronto para instalar",
  ),
  permission: text(
    "请允许安装，返回后再次点击安装更新",
    "Allow installation, then return and tap Install update again",
    "Permita a instalação, volte e toque de novo em Instalar atualização",
    "Autorize a instalação, volte e toque de novo em Instalar atualização",
  ),
  installing: text(
    "系统安装器已打开，请按系统提示操作",
    "System installer opened. Follow its instructions",
    "O instalador do sistema foi aberto. Siga as instruções dele",
    "O instalador do sistema foi aberto. Siga as suas instruções",
  ),
  unavailable: text(
    "请在支持应用内更新的安卓 App 中使用",
    "Use an Android app version that supports in-app updates",
    "Use uma versão do app Android que aceite atualizações pelo próprio app",
    "Use uma versão da aplicação Android que permita atualizações pela própria aplicação",
  ),
};

/**
 * Consulted only while the status is `error`. `BUSY` together with `checking`, for example, still
 * reads as a running check. A code that should speak whatever the status belongs in `byCode`.
 */
const byError: Record<string, Text> = {
  BUSY: text(
    "请稍后再检查，其他功能可正常使用",
    "Try again shortly. Other features remain available",
    "Tente daqui a pouco. Os outros recursos continuam disponíveis",
    "Tente daqui a pouco. As outras funções continuam disponíveis",
  ),
  INSTALL_PERMISSION_DENIED: permissionDenied,
  STORAGE_ERROR: text(
    "存储空间不足或无法保存，请清理空间后重试",
    "Could not save the update. Free some space and retry",
    "Não foi possível salvar a atualização. Libere espaço e tente de novo",
    "Não foi possível guardar a atualização. Liberte espaço e tente de novo",
  ),
  OFFLINE: notReached,
  HTTP_ERROR: notReached,
  ...Object.fromEntries(
    [
      "SIGNATURE_MISMATCH",
      "PACKAGE_MISMATCH",
      "HASH_MISMATCH",
      "SIZE_MISMATCH",
      "VERSION_MISMATCH",
      "INVALID_MANIFEST",
      "INVALID_APK",
      "DEBUG_APK_REJECTED",
      "UNSAFE_URL",
      "RELEASE_ROLLBACK",
    ].map((code) => [code, notVerified]),
  ),
};

/**
 * Covers a failure whose code is empty or has no entry, so a new code from the shell still gets a
 * sentence.
 */
const otherError = text(
  "暂时无法完成更新操作，不影响其他功能，请稍后重试",
  "Could not complete the update action. Other features are unaffected. Retry later",
  "Não foi possível concluir a atualização. Os outros recursos não são afetados. Tente mais tarde",
  "Não foi possível concluir a atualização. As outras funções não são afetadas. Tente mais tarde",
);
const upToDate = text(
  "当前已是最新版本",
  "You're up to date",
  "Você já tem a versão mais recente",
  "Já tem a versão mais recente",
);
/**
 * Shown when a newer release is known and nothing more specific was found, as with `available`, or
 * with `current` if the message brought such a release.
 */
const newVersion = text(
  "发现新版本",
  "New version available",
  "Há uma nova versão",
  "Há uma nova versão disponível",
);
/**
 * Left for `idle`, and for `available` when its release was turned down or isn't newer than the
 * installed version.
 */
const anytime = text(
  "可随时检查更新",
  "Check for updates anytime",
  "Você pode verificar atualizações quando quiser",
  "Pode procurar atualizações quando quiser",
);

/**
 * The key comes from a shell message and can be any text. A plain index would also find inherited
 * members: "constructor" would yield a function that isn't a `Text`. `Object.hasOwn` limits the
 * search to the entries written here.
 */
const own = (texts: Record<string, Text>, key: string) =>
  Object.hasOwn(texts, key) ? texts[key] : undefined;

/** What the updater is doing, or why it can't, in one sentence. */
export function appUpdateStatusText(state: UpdaterState): string {
  const { status, errorCode } = state;
  // The first hit wins. `CHECK_THROTTLED` with `current` gives the sentence about a recent check,
  // because `byCode` comes before the status. `ready` with a refused permission is the one case
  // where a code from the failure group replaces a status text. For `error`, `byStatus` has
  // nothing, so `byError` or the general failure sentence answers; a failure therefore never gets
  // as far as the offered release below.
  const said =
    own(byCode, errorCode) ??
    (status === "ready" && errorCode === "INSTALL_PERMISSION_DENIED" ? permissionDenied : byStatus[status]) ??
    (status === "error" ? (own(byError, errorCode) ?? otherError) : undefined);
  if (said) return said();
  // Asked before the `current` test, so a newer release is announced rather than hidden behind "up
  // to date".
  if (offeredRelease(state)) return newVersion();
  return status === "current" ? upToDate() : anytime();
}
