import { $, $$ } from "../shell/dom";
import { schedulePlayerControlsHide } from "./chrome";
import { player } from "./state";

/** The two small layers over the player page: who opens one closes the other. */

export const playerSettingsOverlay = () => $(".player-settings-overlay");
export const playerSentenceMenu = () => $(".player-sentence-menu");

export function closePlayerSettings(): void {
  const overlay = playerSettingsOverlay();
  if (!overlay) return;
  overlay.remove();
  if (player.session) schedulePlayerControlsHide();
}

export function closePlayerSentenceMenu(): void {
  playerSentenceMenu()?.remove();
  for (const row of $$(".player-transcript-row.sentence-selected")) row.classList.remove("sentence-selected");
}
