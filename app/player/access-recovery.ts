import { ApiError } from "../shell/api";
import { failureText } from "../shell/failure-text";
import { tr } from "../shell/i18n";
import { keepPlayerControls, updatePlayerChrome } from "./chrome";
import { startNativePlaybackForSession } from "./native-start";
import { playbackSelectionHasFreshAccess } from "./playback-selection";
import { reviewPort } from "./ports";
import { renewSelection, takeSelection } from "./renewal";
import { clearSubtitles, subtitleOutlook, subtitleTexts } from "./session-subtitles";
import { player } from "./state";
import { loadPlayerSubtitles } from "./subtitle-loader";
import type { PlayerSession } from "./types";
import { renderPlayerSubtitleWorkspace } from "./workspace";

const RENEWAL_DELAYS_MS = [800, 2400];
const RECOVERABLE_CODES = [2000, 2001, 2002, 2004];
const RETRYABLE_STATUSES = [0, 502, 503, 504];

export const isRecoverableNativePlaybackError = (code: unknown): boolean =>
  RECOVERABLE_CODES.includes(Number(code));

/** Whether the renewal failed on the way rather than by the server's decision. */
function playbackAccessGrantErrorIsRetryable(error: unknown): boolean {
  return RETRYABLE_STATUSES.includes(error instanceof ApiError ? error.status : 0);
}

const connectionFailed = (): string =>
  tr(
    "视频连接失败，请返回后重试。",
    "Video connection failed. Go back and try again.",
    "Falha ao ligar ao vídeo. Volte e tente novamente.",
  );

/** Ends the waiting, in the picture and in the subtitle area, with a message and "Try again". */
export function showPlaybackError(session: PlayerSession, message: string): void {
  session.mediaAccessRetrying = false;
  session.loading = false;
  session.error = message || connectionFailed();
  updatePlayerChrome();
  keepPlayerControls();
  if (session.subtitleLoading) {
    session.subtitleLoading = false;
    session.subtitleMessage = session.error;
  } else if (!session.episode.subtitleURL) {
    session.subtitleMessage = subtitleTexts.noFile();
  } else {
    return;
  }
  renderPlayerSubtitleWorkspace();
}

/**
 * Renews the links of an episode whose link was refused, and restarts it where it stood. True when the error is
 * taken care of, false when the caller must show it.
 */
export function requestPlayerMediaAccessRetry(session: PlayerSession, originalMessage = ""): boolean {
  if (session !== player.session) return false;
  if (!reviewPort.sessionIsCurrent(session)) {
    reviewPort.invalidate();
    return false;
  }
  if (session.offlineCacheID) return false;
  if (session.mediaAccessRetrying) return true;
  const delay = RENEWAL_DELAYS_MS[session.mediaAccessRetryCount];
  if (delay === undefined) return false;
  session.mediaAccessRetryCount += 1;
  session.mediaAccessRetrying = true;
  session.loading = true;
  session.error = "";
  session.subtitleLoading = Boolean(session.episode.subtitleURL);
  session.subtitleMessage = tr(
    "播放地址已失效，正在自动重新连接…",
    "The playback link expired. Reconnecting automatically…",
    "A ligação expirou. A restabelecer automaticamente…",
  );
  updatePlayerChrome();
  renderPlayerSubtitleWorkspace();
  retryPlayerMediaAccess(session, originalMessage, delay).catch((error: unknown) => {
    if (session !== player.session) return;
    session.mediaAccessRetrying = false;
    const message = failureText(error) || originalMessage;
    if (playbackAccessGrantErrorIsRetryable(error) && requestPlayerMediaAccessRetry(session, message)) return;
    showPlaybackError(session, message);
  });
  return true;
}

async function retryPlayerMediaAccess(session: PlayerSession, originalMessage: string, delay: number) {
  await new Promise((resolve) => setTimeout(resolve, delay));
  if (session !== player.session) return;
  const selection = await renewSelection(session);
  if (session !== player.session) return;
  if (!selection || !playbackSelectionHasFreshAccess(selection)) {
    showPlaybackError(session, originalMessage);
    return;
  }
  const formerFile = session.episode.subtitleSelectionIdentity;
  takeSelection(session, selection);
  Object.assign(session, subtitleOutlook(session.episode.subtitleURL));
  // The same file under a new link: its sentences stay, so that the learner notices no more than a pause.
  if (formerFile !== session.episode.subtitleSelectionIdentity) clearSubtitles(session);
  session.nativeSubtitleClock = false;
  session.mediaAccessRetrying = false;
  session.loading = true;
  session.error = "";
  // The new media begins with its first track; the player's ready report brings the chosen one back.
  if (session.selectedAudioTrack >= 0) session.wordClipRestoreAudioTrack = session.selectedAudioTrack;
  renderPlayerSubtitleWorkspace();
  if (!startNativePlaybackForSession(session, session.currentTime)) {
    showPlaybackError(
      session,
      tr(
        "视频播放器重新连接失败，请返回后重试。",
        "The player could not reconnect. Go back and try again.",
        "O leitor não conseguiu restabelecer a ligação. Volte e tente novamente.",
      ),
    );
    return;
  }
  await loadPlayerSubtitles();
}

/** "Try again". */
export function retryPlayerPlaybackManually(): void {
  const session = player.session;
  if (!session || session.mediaAccessRetrying) return;
  session.wantsPlayback = true;
  if (session.offlineCacheID) {
    startNativePlaybackForSession(session, session.currentTime);
    return;
  }
  const { error } = session;
  session.mediaAccessRetryCount = 0;
  requestPlayerMediaAccessRetry(session, error);
}
