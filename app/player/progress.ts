import { updatePlayerChrome } from "./chrome";
import { checkpointPlayerHistory } from "./history-checkpoint";
import { pagePlayer, playerDuration, playerIsPlaying } from "./playback";
import { seekPlayer } from "./seek";
import { loopedCue } from "./sentence-loop";
import { player } from "./state";
import type { PlayerSession } from "./types";

export const PROGRESS_EVERY_MS = 250;

/** Follows the page's own media element, which reports nothing by itself. */
export function updatePlayerProgress(): void {
  const session = player.session;
  const element = pagePlayer();
  // Before its metadata the element stands at 0, wherever playback is to begin.
  if (!session || !element || element.readyState === HTMLMediaElement.HAVE_NOTHING) return;
  if (!session.scrubbing) session.currentTime = element.currentTime;
  session.duration = playerDuration() || session.duration;
  session.isPlaying = playerIsPlaying();
  checkpointPlayerHistory(session);
  holdSentenceLoop(session, element);
  updatePlayerChrome();
}

/** Repeats the looped sentence at its very end, not at the first tick after it. */
function holdSentenceLoop(session: PlayerSession, element: HTMLMediaElement): void {
  const looped = loopedCue(session);
  const remaining = looped ? ((looped.end - element.currentTime) * 1000) / element.playbackRate : 0;
  if (!looped || remaining > PROGRESS_EVERY_MS) return;
  setTimeout(() => {
    const stillLoops = session === player.session && loopedCue(session) === looped && !session.wordPeekOpen;
    if (stillLoops && playerIsPlaying() && element.currentTime >= looped.end - 0.05)
      seekPlayer(looped.start, false);
  }, remaining);
}
