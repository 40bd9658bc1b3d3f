/*
 * Turns the shell's reports into changes of the session and of what the page shows. Each report
 * about playback first asks for the session it concerns and is dropped if there is none; progress
 * and end are also matched against the prepared media. Times arrive in milliseconds and are kept
 * in seconds. Failures either lead to a renewed link or to a visible error, and the end of the
 * media is handed to `handlePlayerEnded`.
 */
import { signedRemoteURLExpiry } from "../media/signed-urls";
import type { NativeCallbacks } from "../shell/area";
import { tr } from "../shell/i18n";
import { safeJSON } from "../shell/text";
import { showToast } from "../shell/toast";
import {
  isRecoverableNativePlaybackError,
  requestPlayerMediaAccessRetry,
  showPlaybackError,
} from "./access-recovery";
import { updatePlayerChrome } from "./chrome";
import { checkpointPlayerHistory } from "./history-checkpoint";
import { nativePlayer } from "./native-player";
import { handlePlayerEnded } from "./player-end";
import { endPlayerHold } from "./rate";
import { renderPlayerSettings } from "./settings";
import { confirmPlayerOrientation } from "./stage";
import { player } from "./state";
import type { AudioTrack, PlayerSession } from "./types";

/** The session that the shell's reports are about; none while the shell's player is lent to a word clip. */
function reportedSession(): PlayerSession | undefined {
  return player.session?.wordClipSuspended ? undefined : player.session;
}

/** The shell sends numbers as numbers or as texts. */
const amount = (value: unknown): number => Math.max(0, Number(value) || 0);
/**
 * "1500" gives 1.5; a negative or unreadable value gives 0.
 */
const seconds = (milliseconds: unknown): number => amount(milliseconds) / 1000;

/** A report that names another media than the one prepared last is a late one. */
const isForeign = (session: PlayerSession, sourceURL: string): boolean =>
  Boolean(sourceURL) && sourceURL !== session.preparedStreamURL;

/** The media can't play: renew its link if that may help, else say so. */
export function handlePlaybackFailure(session: PlayerSession, message: string, mayBeExpired: boolean): void {
  const isSigned = signedRemoteURLExpiry(session.episode.streamURL) !== undefined;
  // Both conditions are needed: an address without a signed expiry has nothing to renew. If the
  // retry is not accepted, the error is shown after all.
  if (isSigned && mayBeExpired && requestPlayerMediaAccessRetry(session, message)) return;
  showPlaybackError(session, message);
}

function chooseReportedTrack(session: PlayerSession, selected: unknown): void {
  // Missing values are caught first because `Number(null)` is 0 and would pass for the first
  // track.
  const index = selected === undefined || selected === null ? -1 : Number(selected);
  // Falls back to the first listed track, or to -1 when the media has none.
  session.selectedAudioTrack = index >= 0 ? index : (session.audioTracks[0]?.index ?? -1);
  const former = session.wordClipRestoreAudioTrack;
  // The track from before the word clip is restored only if the media now loaded has it; otherwise
  // the wish is kept.
  if (former === undefined || !session.audioTracks.some((track) => track.index === former)) return;
  session.wordClipRestoreAudioTrack = undefined;
  session.selectedAudioTrack = former;
  nativePlayer?.nativeVideoSelectAudioTrack?.(former);
}

export const playerCallbacks = {
  nativePlayerReady(durationMs, width, height, audioTracksJSON, selectedAudioTrack) {
    const session = reportedSession();
    if (!session) return;
    session.duration = seconds(durationMs);
    session.videoWidth = amount(width);
    session.videoHeight = amount(height);
    const tracks = safeJSON<AudioTrack[]>(audioTracksJSON, []);
    // Valid JSON need not be a list, so its shape is checked too.
    session.audioTracks = Array.isArray(tracks) ? tracks : [];
    // Needs the new track list, and so comes after it is set.
    chooseReportedTrack(session, selectedAudioTrack);
    session.loading = false;
    session.error = "";
    updatePlayerChrome();
    if (session.wordClipResumeAfterRestore) {
      // Cleared before playing, so a later ready report does not start playback again.
      session.wordClipResumeAfterRestore = false;
      session.wantsPlayback = true;
      nativePlayer?.nativeVideoPlay?.();
    }
  },

  nativePlayerProgress(positionMs, durationMs, isPlaying, sourceURL) {
    const session = reportedSession();
    // A report without an address is taken as belonging to the current media.
    if (!session || isForeign(session, sourceURL)) return;
    // While the learner drags the position, reports must not pull it back.
    if (!session.scrubbing) session.currentTime = seconds(positionMs);
    // A report of 0 keeps the duration already known.
    session.duration = seconds(durationMs) || session.duration;
    session.isPlaying = Boolean(isPlaying);
    checkpointPlayerHistory(session);
    updatePlayerChrome();
  },

  nativeSubtitleCueChanged(positionMs) {
    const session = reportedSession();
    if (!session) return;
    // Marks that the shell itself reports the changes of cue for this session.
    session.nativeSubtitleClock = true;
    if (!session.scrubbing) session.currentTime = seconds(positionMs);
    updatePlayerChrome(true);
  },

  nativeVideoSizeChanged(width, height) {
    const session = reportedSession();
    if (!session) return;
    session.videoWidth = amount(width);
    session.videoHeight = amount(height);
    renderPlayerSettings();
  },

  nativePlayerError(message, errorCode, httpStatus = 0) {
    const session = reportedSession();
    if (!session) return;
    // A downloaded file has no link to renew, so its failure goes straight to the message.
    if (session.offlineCacheID) {
      showPlaybackError(
        session,
        tr(
          "缓存文件无法播放，请返回缓存列表删除后重新缓存。",
          "This download cannot play. Delete it from Downloads and download it again.",
          "Não foi possível reproduzir. Elimine esta transferência e transfira novamente.",
        ),
      );
      return;
    }
    // One sign is enough: a refused request, a recoverable error code, or a source error in the
    // text.
    const mayBeExpired =
      [401, 403].includes(Number(httpStatus)) ||
      isRecoverableNativePlaybackError(errorCode) ||
      /source error/i.test(message ?? "");
    handlePlaybackFailure(session, message ?? "", mayBeExpired);
  },

  nativePlayerEnded(sourceURL) {
    const session = reportedSession();
    if (!session || isForeign(session, sourceURL)) return;
    // Moves to the very end, as the last progress report may lie a little before it. With an
    // unknown duration the last position stays.
    session.currentTime = session.duration || session.currentTime;
    handlePlayerEnded(session);
  },

  nativeAudioTrackChanged(trackIndex) {
    const session = reportedSession();
    if (!session) return;
    session.selectedAudioTrack = Number(trackIndex);
    renderPlayerSettings();
  },

  nativeAudioTrackError(message) {
    showToast(
      message ||
        tr("音轨切换失败", "Could not change the audio track", "Não foi possível mudar a faixa de áudio"),
    );
  },

  nativeOrientationChanged(isLandscape) {
    confirmPlayerOrientation(Boolean(isLandscape));
  },
} satisfies Partial<NativeCallbacks>;

/** The shell took its player away, for example for a call. */
export function handlePlayerSuspended(): void {
  // Reads the player's session directly, so the history is also written while a word clip has the
  // shell's player.
  const session = player.session;
  if (!session) return;
  endPlayerHold(session);
  checkpointPlayerHistory(session, true);
}
