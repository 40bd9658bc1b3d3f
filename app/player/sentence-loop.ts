import { nativePlayer, toMilliseconds } from "./native-player";
import type { PlayerSession } from "./types";
import type { SubtitleCue } from "./webvtt";

export function loopedCue(session: PlayerSession): SubtitleCue | undefined {
  const { loopCueID } = session;
  return loopCueID === undefined ? undefined : session.cues.find(({ id }) => id === loopCueID);
}

/** Tells the shell's player which sentence to repeat, or none. */
export function updateNativeSentenceLoop(session: PlayerSession): void {
  const cue = loopedCue(session);
  if (cue) nativePlayer?.nativeVideoSetSentenceLoop?.(toMilliseconds(cue.start), toMilliseconds(cue.end));
  else nativePlayer?.nativeVideoSetSentenceLoop?.(-1, -1);
}

/** Playing from a chosen sentence takes a running loop along. */
export function moveSentenceLoop(session: PlayerSession, cueID: string | undefined): void {
  session.following = true;
  if (session.loopCueID === undefined) return;
  session.loopCueID = cueID;
  updateNativeSentenceLoop(session);
}
