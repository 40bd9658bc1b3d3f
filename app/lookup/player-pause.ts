import {
  applyPlayerControlsVisibility,
  hidePlayerControls,
  schedulePlayerControlsHide,
  updatePlayerChrome,
} from "../player/chrome";
import { pauseMedia, playerIsPlaying, playMedia } from "../player/playback";
import { wordVideosPort } from "../player/ports";
import { player } from "../player/state";
import type { PlayerSession } from "../player/types";
import { $ } from "../shell/dom";

/** The video waits while a word is looked up over it. */

const OPEN_CLASS = "player-word-peek-open";

export function pausePlayerForPeek(session: PlayerSession): void {
  if (!session.wordPeekOpen) {
    session.resumeAfterWordPeek = playerIsPlaying();
    session.wordPeekOpen = true;
  }
  session.wantsPlayback = false;
  session.isPlaying = false;
  pauseMedia();
  $(".player-page")?.classList.add(OPEN_CLASS);
  hidePlayerControls();
  updatePlayerChrome();
}

/** Ends the wait. Playback goes on only if it ran before the first word, and if it is wanted now. */
export function resumePlayerAfterPeek(resume: boolean): void {
  $(".player-page")?.classList.remove(OPEN_CLASS);
  const { session } = player;
  if (!session?.wordPeekOpen) return;
  const resumes = resume && session.resumeAfterWordPeek;
  session.wordPeekOpen = false;
  session.resumeAfterWordPeek = false;
  if (resumes) {
    session.wantsPlayback = true;
    const isLent = session.wordClipSuspended || session.wordClipNeedsRestore || session.wordClipRestoring;
    session.isPlaying = !isLent;
    session.wordClipResumeAfterRestore = isLent;
    if (isLent) wordVideosPort.restorePlayer(session);
    else playMedia();
    schedulePlayerControlsHide();
  } else {
    applyPlayerControlsVisibility(true);
  }
  updatePlayerChrome();
}
