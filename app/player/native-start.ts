import { mediaLanguageForItem } from "../media/languages";
import { tr } from "../shell/i18n";
import { updatePlayerChrome } from "./chrome";
import { nativePlayer, toMilliseconds } from "./native-player";
import { startPagePlayer } from "./page-player";
import { pauseMedia } from "./playback";
import { downloadsPort, reviewPort } from "./ports";
import { updateNativeSentenceLoop } from "./sentence-loop";
import { playerStage, type StageRectangle, stageRectangle } from "./stage";
import { player } from "./state";
import type { PlayerSession } from "./types";

const downloadUnavailable = (): string =>
  tr(
    "缓存文件不可用，请重新缓存。",
    "This download is unavailable. Download it again.",
    "Esta transferência não está disponível. Transfira novamente.",
  );

/** Hands the media to the player; paused when the learner doesn't want it to play. False when it didn't start. */
export function startNativePlaybackForSession(session: PlayerSession, startTime = 0): boolean {
  if (session !== player.session) return false;
  if (!reviewPort.sessionIsCurrent(session)) {
    reviewPort.invalidate();
    return false;
  }
  const stage = playerStage();
  if (!stage) return false;
  session.preparedStreamURL = session.episode.streamURL;
  if (!nativePlayer) {
    startPagePlayer(stage, session, startTime);
    return true;
  }
  return startNativePlayer(session, stageRectangle(stage), toMilliseconds(startTime));
}

function startNativePlayer(session: PlayerSession, stage: StageRectangle, startMs: number): boolean {
  const { item, episode, wantsPlayback } = session;
  nativePlayer?.setNativeVideoPreferredLanguage?.(
    session.preferredMediaLanguage || mediaLanguageForItem(item, undefined),
  );
  if (session.offlineCacheID) {
    if (!downloadsPort.startOffline(session, stage, startMs)) {
      session.loading = false;
      session.error = downloadUnavailable();
      updatePlayerChrome();
      return false;
    }
  } else {
    nativePlayer?.startNativeVideo?.(
      episode.streamURL,
      episode.subtitleURL || "",
      episode.title || item.title,
      item.title,
      session.isAudio,
      stage.left,
      stage.top,
      stage.width,
      stage.height,
      window.innerWidth,
      startMs,
    );
  }
  // The shell's player starts at once and knows nothing of the session.
  if (!wantsPlayback) pauseMedia();
  nativePlayer?.nativeVideoSetSpeed?.(session.playbackRate);
  nativePlayer?.nativeVideoSetMuted?.(session.muted);
  updateNativeSentenceLoop(session);
  return true;
}

/** The new episode didn't start: the former one must not go on behind its page. */
export function abortPlayerNativeHandoff(session: PlayerSession): void {
  if (!session.nativeHandoffPending) return;
  session.nativeHandoffPending = false;
  // A newer session owns the shell's player once it has taken over.
  if (!player.session || player.session === session) nativePlayer?.stopNativeVideo?.();
}
