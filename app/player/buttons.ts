/*
 * Turns presses and taps on the player page into changes of the current session, passes them on to
 * the media and brings the page in step. Without a session most of these handlers do nothing.
 * Playing and pausing follow what the player reports, not the session's own flag.
 */
import { $, closestElement } from "../shell/dom";
import {
  centerActiveTranscriptRow,
  hidePlayerControls,
  keepPlayerControls,
  schedulePlayerControlsHide,
  updateMuteButton,
  updatePlayerChrome,
} from "./chrome";
import { checkpointPlayerHistory } from "./history-checkpoint";
import { pauseMedia, playerIsPlaying, playMedia, setMediaMuted } from "./playback";
import { cueAtTime, cuesByStart } from "./player-clock";
import { endPlayerHold } from "./rate";
import { seekPlayer } from "./seek";
import { moveSentenceLoop, updateNativeSentenceLoop } from "./sentence-loop";
import { player } from "./state";
import { updateLoopButton } from "./workspace";

/** The buttons over the video and above the transcript. */

export function togglePlayback(): void {
  const session = player.session;
  if (playerIsPlaying()) {
    pauseMedia();
    if (session) {
      // Saved before isPlaying is cleared: the checkpoint marks the history as started only while
      // that flag is set, and skips an episode that hasn't started. Forced, it ignores the
      // five-second spacing.
      checkpointPlayerHistory(session, true);
      session.isPlaying = false;
      session.wantsPlayback = false;
      endPlayerHold(session);
      // Cancels the hide timer, so the controls stay while paused; starting playback sets the
      // timer anew.
      keepPlayerControls();
    }
  } else {
    playMedia();
    if (session) {
      session.isPlaying = true;
      session.wantsPlayback = true;
    }
    schedulePlayerControlsHide();
  }
  updatePlayerChrome();
  // By then the player itself knows whether it plays.
  setTimeout(() => updatePlayerChrome(), 80);
}

/** A tap on the picture. The seek bar lies on it, too, and has its own use for a tap. */
export function togglePlayerControls(_stage: HTMLElement, tap: Event): void {
  const session = player.session;
  if (!session || Date.now() < session.suppressTapUntil || closestElement(tap.target, "input")) return;
  if (session.controlsVisible) hidePlayerControls();
  else schedulePlayerControlsHide();
}

export function toggleMuted(): void {
  const session = player.session;
  if (!session) return;
  session.muted = !session.muted;
  setMediaMuted(session.muted);
  updateMuteButton(session);
  schedulePlayerControlsHide();
}

export function followPlayback(): void {
  const session = player.session;
  if (!session) return;
  // Set before the row is centred, because the correction in the next frame is made only while
  // following.
  session.following = true;
  const row = $(".player-transcript-row.active");
  if (row) centerActiveTranscriptRow(row);
  updatePlayerChrome();
}

export function playFromRow(row: HTMLElement): void {
  if (player.session) moveSentenceLoop(player.session, row.dataset.cueId);
  seekPlayer(Number(row.dataset.start ?? 0), false);
}

/** Repeats the sentence that is spoken, or the next one; pressed again, goes on. */
export function togglePlayerSentenceLoop(): void {
  const session = player.session;
  if (!session) return;
  if (session.loopCueID !== undefined) {
    session.loopCueID = undefined;
  } else {
    const { cues, currentTime } = session;
    // Between a cue of 2–4 s and one of 6–9 s, at 5 s, the later one is taken. After the last cue
    // none is found and the loop stays off.
    const cue = cueAtTime(cues, currentTime) ?? cuesByStart(cues).find(({ start }) => start >= currentTime);
    if (cue) {
      session.loopCueID = cue.id;
      seekPlayer(cue.start, false);
    }
  }
  // Runs on every path, so that switching the loop off reaches the player too.
  updateNativeSentenceLoop(session);
  updateLoopButton(session);
}
