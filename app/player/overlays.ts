import { $, $$ } from "../shell/dom";
import { rememberFocus } from "../shell/focus";
import { schedulePlayerControlsHide } from "./chrome";
import { player } from "./state";

/** The two small layers over the player page: who opens one closes the other. */

export const playerSettingsOverlay = () => $(".player-settings-overlay");
export const playerSentenceMenu = () => $(".player-sentence-menu");

/** Gives the focus back to what opened the settings. */
let giveFocusBack: (() => boolean) | undefined;

/** Shows a sheet, in place of the one that is open. */
export function showPlayerSettings(page: HTMLElement, overlay: HTMLElement): void {
  const former = playerSettingsOverlay();
  if (!former?.contains(document.activeElement)) giveFocusBack = rememberFocus(document.body);
  former?.remove();
  page.append(overlay);
}

export function closePlayerSettings(): void {
  const overlay = playerSettingsOverlay();
  if (!overlay) return;
  const hadFocus = overlay.contains(document.activeElement);
  overlay.remove();
  if (hadFocus) giveFocusBack?.();
  giveFocusBack = undefined;
  if (player.session) schedulePlayerControlsHide();
}

export function closePlayerSentenceMenu(): void {
  playerSentenceMenu()?.remove();
  for (const row of $$(".player-transcript-row.sentence-selected")) row.classList.remove("sentence-selected");
}
