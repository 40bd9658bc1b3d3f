/*
 * Holds the subtitle messages and the session's subtitle state before and between loads.
 * subtitleOutlook returns fields for the caller to merge into a session, while clearSubtitles
 * changes the session it is given.
 */
import { tr } from "../shell/i18n";
import type { PlayerSession } from "./types";

/** The states of a session's subtitles, as the learner reads them. */
export const subtitleTexts = {
  // Each text is a function, so tr runs when the message is needed and not once at load.
  preparing: () => tr("正在准备 VTT 字幕…", "Preparing VTT subtitles…", "A preparar legendas VTT…"),
  noFile: () =>
    tr(
      "这个视频没有配套上传 VTT 文件。",
      "No VTT file was uploaded for this episode.",
      "Este episódio não tem um ficheiro VTT.",
    ),
  noneInDownload: () =>
    tr("此缓存没有字幕。", "No subtitles in this download.", "Esta transferência não tem legendas."),
  noCues: () =>
    tr(
      "VTT 文件中没有可识别的字幕。",
      "No valid cues were found in the VTT file.",
      "Não foram encontradas legendas válidas no VTT.",
    ),
  linkExpired: () =>
    tr(
      "字幕地址已失效，正在重新连接…",
      "The subtitle link expired. Reconnecting…",
      "A ligação das legendas expirou. A restabelecer…",
    ),
  failed: () => tr("字幕加载失败", "Subtitle loading failed", "Falha ao carregar legendas"),
  accessNotReady: () =>
    tr(
      "字幕授权尚未就绪，请重试。",
      "Subtitle access is not ready. Try again.",
      "O acesso às legendas ainda não está pronto. Tente novamente.",
    ),
  accessUnavailable: () =>
    tr(
      "字幕播放授权已失效，请重试。",
      "Subtitle access is unavailable. Try again.",
      "O acesso às legendas não está disponível. Tente novamente.",
    ),
};

/** What the subtitle area says before a load has begun. */
export function subtitleOutlook(
  subtitleURL: string | undefined,
): Pick<PlayerSession, "subtitleLoading" | "subtitleMessage" | "subtitleFailed"> {
  // An empty address counts as none. Having no file is not a failure, so subtitleFailed stays
  // false either way.
  return subtitleURL
    ? { subtitleLoading: true, subtitleMessage: subtitleTexts.preparing(), subtitleFailed: false }
    : { subtitleLoading: false, subtitleMessage: subtitleTexts.noFile(), subtitleFailed: false };
}

/** Forgets the loaded subtitles and what refers to them. */
export function clearSubtitles(session: PlayerSession): void {
  // The ids go with the cues: a kept loopCueID could match a sentence of the next file that has
  // the same id. The loading flag, message and failure flag are left as they are, so the caller
  // sets those.
  session.cues = [];
  session.activeCueID = undefined;
  session.loopCueID = undefined;
  session.loadedSubtitleSourceLanguage = undefined;
  session.loadedSubtitleSelectionIdentity = undefined;
  session.loadedSubtitleSelectionObjectKey = undefined;
}
