import { closestElement } from "../shell/dom";
import { togglePlayback } from "./buttons";
import { schedulePlayerControlsHide } from "./chrome";
import { skipPlayer } from "./seek";
import { player } from "./state";

const SKIPS: Record<string, number> = { ArrowLeft: -10, ArrowRight: 10 };

/** What every player does at a keyboard: the space bar plays and pauses, the arrows skip. */
export function handlePlayerKey(event: KeyboardEvent): void {
  const session = player.session;
  if (!session || session.wordPeekOpen || session.episodePicker) return;
  if (event.defaultPrevented || event.ctrlKey || event.metaKey || event.altKey) return;
  if (event.key === "Tab") {
    if (!session.controlsVisible) schedulePlayerControlsHide();
    return;
  }
  // A focused control has its own use for these keys.
  if (closestElement(event.target, "button, input:not(#player-seek), a")) return;
  const skip = SKIPS[event.key];
  if (event.key !== " " && skip === undefined) return;
  event.preventDefault();
  if (skip === undefined) togglePlayback();
  else skipPlayer(skip);
}
