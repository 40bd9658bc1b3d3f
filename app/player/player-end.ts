/*
 * Decides what follows when a session's media runs out. Reports that no longer matter are dropped
 * first; then a looped sentence or episode seeks back within the same session. Otherwise the end
 * is written to the history before a following episode is looked up and started through the
 * downloads, the review or the plain player. Because starting is asynchronous, the session is
 * compared with the player's current one again before its controls are touched.
 */
import type { MediaEpisode } from "../media/types";
import { keepPlayerControls, schedulePlayerControlsHide, updatePlayerChrome } from "./chrome";
import { checkpointPlayerHistory } from "./history-checkpoint";
import { playEpisode } from "./play-episode";
import { mediaPlaybackSelection } from "./playback-selection";
import { downloadsPort, reviewPort } from "./ports";
import { endPlayerHold } from "./rate";
import { seekPlayer } from "./seek";
import { loopedCue } from "./sentence-loop";
import { player } from "./state";
import type { PlayerSession } from "./types";

function nextEpisodeForSession(session: PlayerSession): MediaEpisode | undefined {
  const { seriesID, variantID, item, episode } = session;
  const { episodes } = mediaPlaybackSelection(seriesID, 0, variantID, episode.id)?.item ?? item;
  // The check for -1 matters: without it, an episode missing from the list would lead to place 0,
  // the first episode.
  const place = episodes.findIndex(({ id }) => id === episode.id);
  return place < 0 ? undefined : episodes[place + 1];
}

function stopAtEnd(session: PlayerSession): void {
  session.wantsPlayback = false;
  keepPlayerControls();
  updatePlayerChrome();
}

/** The media has ended: repeat the sentence, repeat the episode, go on to the next one, or stop. */
export async function handlePlayerEnded(session: PlayerSession): Promise<void> {
  // `advancing` holds off a second report of the end while the next episode is still starting.
  if (session !== player.session || session.advancing || session.wordPeekOpen || !session.wantsPlayback)
    return;
  const looped = loopedCue(session);
  if (looped) {
    seekPlayer(looped.start, false);
    return;
  }
  if (session.loopEpisode) {
    endPlayerHold(session);
    seekPlayer(0, false);
    // Runs once the current call has finished, so the seek has been requested before the history
    // is written.
    setTimeout(() => checkpointPlayerHistory(session, true));
    return;
  }
  // What has ended has played, also when the shell had no time to report it.
  session.historyStarted = true;
  checkpointPlayerHistory(session, true);
  session.isPlaying = false;
  endPlayerHold(session);
  if (!session.autoplayNext) {
    stopAtEnd(session);
    return;
  }
  const next = nextEpisodeForSession(session);
  if (!next) {
    schedulePlayerControlsHide();
    updatePlayerChrome();
    return;
  }
  if (session.offlineCacheID) {
    // A failed start stops the session only if it is still the current one; the wait may have
    // outlived it.
    if (!(await downloadsPort.playNext(session, next)) && session === player.session) stopAtEnd(session);
    return;
  }
  session.advancing = true;
  try {
    await startNext(session, next);
  } finally {
    session.advancing = false;
    // Without a next episode, the last picture of this one needs its buttons.
    if (session === player.session) {
      keepPlayerControls();
      updatePlayerChrome();
    }
  }
}

async function startNext(session: PlayerSession, next: MediaEpisode): Promise<unknown> {
  const { landscape, playbackRate, subtitleMode, preferredMediaLanguage, lookupEnteredArea } = session;
  const options = {
    fromBeginning: true,
    landscape,
    playbackRate,
    subtitleMode,
    preferredMediaLanguage,
    lookupEnteredArea,
  };
  return session.reviewPreview
    ? reviewPort.play(session.reviewResourceID || session.item.id, next.id, options)
    : playEpisode(session.seriesID, 0, session.variantID, next.id, options);
}
