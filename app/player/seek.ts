import { formatPlayerTime } from "../shared/player-time";
import { $ } from "../shell/dom";
import {
  hidePlayerControls,
  schedulePlayerControlsHide,
  showSeekProgress,
  updatePlayerChrome,
} from "./chrome";
import { moveMedia, playerIsPlaying, playerPosition } from "./playback";
import { player } from "./state";

/** What playback does after a seek: play, go on as before, or stay still. */
type SeekPolicy = "play" | "preserve" | "pause";

export function seekPlayer(seconds: number, showControls = true, policy: SeekPolicy = "play"): void {
  const session = player.session;
  if (!session || session.wordPeekOpen) return;
  const end = session.duration > 0 ? session.duration : Number.POSITIVE_INFINITY;
  const target = Math.min(Math.max(Number(seconds) || 0, 0), end);
  const plays = policy === "play" || (policy === "preserve" && playerIsPlaying());
  session.currentTime = target;
  session.wantsPlayback = plays;
  moveMedia(target, plays);
  session.isPlaying = plays;
  updatePlayerChrome();
  if (showControls) schedulePlayerControlsHide();
  else hidePlayerControls();
}

/** Moves by some seconds; playback goes on as before. */
export function skipPlayer(seconds: number): void {
  seekPlayer(playerPosition() + seconds, true, "preserve");
}

/** A step of dragging the seek bar: the label follows the finger, the player waits for the release. */
export function dragSeekBar(bar: HTMLInputElement): void {
  const session = player.session;
  if (!session) return;
  if (!session.scrubbing) session.scrubWasPlaying = playerIsPlaying();
  session.scrubbing = true;
  session.currentTime = Number(bar.value);
  showSeekProgress(bar);
  const label = $("#player-current-time");
  if (label) label.textContent = formatPlayerTime(bar.value);
}

let dragEnd: ReturnType<typeof setTimeout> | undefined;

export function releaseSeekBar(bar: HTMLInputElement): void {
  clearTimeout(dragEnd);
  const session = player.session;
  if (!session) return;
  const plays = session.scrubWasPlaying ?? playerIsPlaying();
  session.scrubbing = false;
  session.scrubWasPlaying = undefined;
  seekPlayer(Number(bar.value), true, plays ? "play" : "pause");
}

/** A finger that leaves the bar where the drag began, or that the system takes away, changes nothing: let go, too. */
export function endSeekDrag(): void {
  if (!player.session?.scrubbing) return;
  // The bar's own report of a change comes first, where there is one.
  dragEnd = setTimeout(() => {
    const bar = $<HTMLInputElement>("#player-seek");
    if (bar && player.session?.scrubbing) releaseSeekBar(bar);
  });
}
