/*
 * Opens, redraws and closes the sheets over the player and carries out what is chosen in them.
 * `openPanel` builds an overlay from `player.session` and notes the panel's name in the overlay's
 * dataset, from which `renderPlayerSettings` later learns what to draw again. The choosing
 * functions change the session first and then close the sheet or redraw it, an order that matters
 * because the markup is built from the session. Without a session they do nothing.
 */
import { $, elementFromMarkup, setMarkup } from "../shell/dom";
import { rememberFocus } from "../shell/focus";
import { installBottomSheetGesture } from "../shell/gestures/sheet-drag";
import { html } from "../shell/html";
import { updatePlayerActiveSubtitle } from "./active-subtitle";
import { holdPlayerControls } from "./chrome";
import {
  closePlayerSentenceMenu,
  closePlayerSettings,
  playerSettingsOverlay,
  showPlayerSettings,
} from "./overlays";
import { selectMediaTrack } from "./playback";
import { cueAtTime } from "./player-clock";
import { downloadsPort } from "./ports";
import { persistPlayerPreferences, saveSubtitleMode, saveSubtitleSize } from "./preferences";
import { setPlayerRate } from "./rate";
import { type PlayerPanel, playerPanelHTML } from "./settings-panels";
import { player } from "./state";
import { renderPlayerSubtitleWorkspace } from "./workspace";

/** The sheet of more settings leaves the video and the transcript's header in sight. */
function positionPlayerMoreSettings(overlay: HTMLElement): void {
  const page = $(".player-page");
  const above = $(".player-transcript-header") ?? $("#player-subtitle-workspace");
  // The other panels, and any panel in landscape, keep the position that the stylesheet gives
  // them.
  if (overlay.dataset.playerPanel !== "settings" || !page || !above || player.session?.landscape) return;
  const edge = above.getBoundingClientRect();
  // The header has to stay visible, so the sheet starts at its bottom edge. Where only the
  // workspace is found, the sheet may cover it and starts at its top.
  const bottom = above.classList.contains("player-transcript-header") ? edge.bottom : edge.top;
  // Both edges are measured from the viewport, while `top` counts from the page: a header ending
  // at 420 on a page that begins at 20 gives 400px. A header scrolled out above the page gives 0,
  // not a negative offset.
  overlay.style.top = `${Math.max(0, bottom - page.getBoundingClientRect().top)}px`;
}

function openPanel(panel: PlayerPanel): void {
  const session = player.session;
  const page = $(".player-page");
  if (!session || !page) return;
  holdPlayerControls();
  const overlay = elementFromMarkup(
    html`<div class="layer player-settings-overlay player-${panel === "settings" ? "more" : panel}-overlay" data-player-panel="${panel}" data-action="close-player-settings">${playerPanelHTML(panel, session)}</div>`,
  );
  showPlayerSettings(page, overlay);
  positionPlayerMoreSettings(overlay);
  // Installed once per opening; a redraw works on the same overlay and must not install it again.
  if (panel === "settings") installBottomSheetGesture(overlay, closePlayerSettings);
  // Focus starts on the current value, or on the close button in a sheet that has no marked
  // option. It comes after the overlay is shown, as an element outside the document can't take
  // focus.
  const first = $(".player-option.active", overlay) ?? $(".modal-close", overlay);
  first?.focus({ preventScroll: true });
}

export const openPlayerSubtitleSettings = () => openPanel("subtitle");
export const openPlayerSubtitleSizeSettings = () => openPanel("size");
export const openPlayerRateSettings = () => openPanel("rate");
export const openPlayerAudioSettings = () => openPanel("audio");

export function openPlayerSettings(): void {
  // A session that plays from a download has an `offlineCacheID` and skips this refresh.
  if (player.session && !player.session.offlineCacheID) downloadsPort.refreshState(player.session);
  closePlayerSentenceMenu();
  openPanel("settings");
}

/** Draws the open panel again after something that it shows has changed. */
export function renderPlayerSettings(): void {
  const overlay = playerSettingsOverlay();
  const session = player.session;
  if (!overlay || !session) return;
  // Taken before the markup is replaced, because the button that holds the focus goes away with
  // it.
  const restoreFocus = rememberFocus(overlay);
  setMarkup(overlay, playerPanelHTML((overlay.dataset.playerPanel as PlayerPanel) || "settings", session));
  positionPlayerMoreSettings(overlay);
  restoreFocus?.();
}

/** Only the dimmed ground and the close button close; a tap inside the sheet doesn't. */
export function closePressedSettings(element: HTMLElement, event: Event): void {
  if (element === event.target || element instanceof HTMLButtonElement) closePlayerSettings();
}

export function choosePlayerSubtitleMode(value: string | undefined): void {
  const session = player.session;
  // When the value isn't saved, the sheet stays open and nothing is drawn again.
  if (!session || !saveSubtitleMode(session, value)) return;
  renderPlayerSubtitleWorkspace();
  closePlayerSettings();
}

export function choosePlayerSubtitleSize(value: string | undefined): void {
  const session = player.session;
  if (!session || !saveSubtitleSize(session, value)) return;
  // Only the cue at the current time is drawn anew here, not the whole workspace as after a change
  // of mode.
  updatePlayerActiveSubtitle(cueAtTime(session.cues, session.currentTime));
  closePlayerSettings();
}

export function choosePlayerRate(value = "1"): void {
  const session = player.session;
  if (!session) return;
  setPlayerRate(session, value);
  persistPlayerPreferences(session);
  // The larger sheet stays open and is redrawn so that the mark moves to the new chip; the plain
  // rate sheet has done its work and closes.
  if ($(".player-more-overlay")) renderPlayerSettings();
  else closePlayerSettings();
}

export function switchPlayerPreference(name: string | undefined): void {
  const session = player.session;
  // The check also narrows `name` to two boolean fields, which lets the next line flip the
  // session's field by name.
  if (!session || (name !== "autoplayNext" && name !== "loopEpisode")) return;
  session[name] = !session[name];
  persistPlayerPreferences(session);
  renderPlayerSettings();
}

export function choosePlayerAudioTrack(index: number): void {
  const session = player.session;
  if (!session) return;
  session.selectedAudioTrack = index;
  selectMediaTrack(index);
  closePlayerSettings();
}
