import { updatePlayerChrome } from "./chrome";
import { checkpointPlayerHistory } from "./history-checkpoint";
import { mediaReports } from "./media-reports";
import {
  choosePageAudioTrack,
  PAGE_PLAYER_ID,
  pagePlayer,
  playerDuration,
  playMedia,
  releasePagePlayer,
} from "./playback";
import { player } from "./state";
import type { PlayerSession } from "./types";

/** Plays the episode in an element of the page itself, where there is no shell to do it. */
export function startPagePlayer(stage: HTMLElement, session: PlayerSession, startTime: number): void {
  releasePagePlayer();
  pagePlayer()?.remove();
  const element = document.createElement(session.isAudio ? "audio" : "video");
  element.id = PAGE_PLAYER_ID;
  element.muted = session.muted;
  element.setAttribute("playsinline", "");
  // Loading resets the rate to the default one, so the default is the learner's.
  element.defaultPlaybackRate = session.playbackRate;
  element.playbackRate = session.playbackRate;

  /** A former element may still report after a restart. */
  const on = (event: string, act: () => void) =>
    element.addEventListener(event, () => {
      if (session === player.session && element === pagePlayer()) act();
    });
  on("loadedmetadata", () => {
    session.duration = playerDuration();
    // The learner may have chosen a sentence already.
    if (!element.currentTime) element.currentTime = startTime;
    choosePageAudioTrack(session);
    session.loading = false;
    session.error = "";
    updatePlayerChrome();
  });
  on("playing", () => {
    session.isPlaying = true;
    checkpointPlayerHistory(session, true);
  });
  on("pause", () => {
    session.currentTime = element.currentTime;
    session.isPlaying = false;
    checkpointPlayerHistory(session, true);
  });
  on("ended", () => mediaReports.ended(session));
  on("error", () => mediaReports.failed(session));

  element.src = session.episode.streamURL;
  stage.prepend(element);
  // Playing before anything is loaded says at once that it plays, or that the browser refuses.
  if (session.wantsPlayback) playMedia();
}
