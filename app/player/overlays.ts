import { $, $$ } from "../shell/dom";
import { schedulePlayerControlsHide } from "./chrome";
import { player } from "./state";

/** The two small layers over the player page: who opens one closes the other. */

export const playerSettingsOverlay = () => $(".player-settings-overlay");
export const playerSentenceMenu = () => $(".player-sentence-menu");

let settingsOpener: Element | null = null;

/** Replaces an open sheet. The focus will go back to where it came from. */
export function showPlayerSettings(page: HTMLElement, overlay: HTMLElement): void {
  const former = playerSettingsOverlay();
  if (!former?.contains(document.activeElement)) settingsOpener = document.activeElement;
  former?.remove();
  page.append(overlay);
}

export function closePlayerSettings(): void {
  const overlay = playerSettingsOverlay();
  if (!overlay) return;
  const hadFocus = overlay.contains(document.activeElement);
  overlay.remove();
  if (hadFocus && settingsOpener instanceof HTMLElement) settingsOpener.focus({ preventScroll: true });
  settingsOpener = null;
  if (player.session) schedulePlayerControlsHide();
}

export function closePlayerSentenceMenu(): void {
  playerSentenceMenu()?.remove();
  for (const row of $$(".player-transcript-row.sentence-selected")) row.classList.remove("sentence-selected");
}
