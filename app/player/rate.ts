/*
 * Sets the playback rate and runs the press-and-hold gesture that speeds playback up for a moment.
 * A press starts a timer; when it fires, the normal rate is parked in session.heldRate and the
 * fast one takes over, until a release, a long move or a hidden page puts it back. A defined
 * heldRate is the sign that a hold is running. Call holdCleanup when the stage goes, since some
 * listeners sit on window and document.
 */
import { $, closestElement } from "../shell/dom";
import { updateRateLabel } from "./chrome";
import { playerIsPlaying, setMediaRate } from "./playback";
import { player } from "./state";
import type { PlayerSession } from "./types";

const HOLD_AFTER_MS = 350;
const HOLD_MOVE_PX = 24;
const HELD_RATE = 2;
const TAP_SUPPRESSED_MS = 450;

export function setPlayerRate(session: PlayerSession, rate: unknown): void {
  // The media is shared, so a session that is no longer current must not change its speed.
  if (session !== player.session) return;
  // Text that is no number, and 0, become 1; the rest is clamped, so 3 gives 2 and 0.1 gives 0.5.
  session.playbackRate = Math.min(Math.max(Number(rate) || 1, 0.5), 2);
  setMediaRate(session.playbackRate);
  updateRateLabel(session);
}

function beginPlayerHold(session: PlayerSession): void {
  if (session !== player.session || session.heldRate !== undefined) return;
  if (session.wordPeekOpen || !playerIsPlaying()) return;
  // Must come before setPlayerRate, which overwrites playbackRate.
  session.heldRate = session.playbackRate;
  setPlayerRate(session, HELD_RATE);
  $(".native-video-stage")?.classList.add("player-holding");
}

export function endPlayerHold(session: PlayerSession): void {
  // Clearing the timer first keeps a press shorter than 350 ms from turning into a hold after the
  // finger has left.
  clearTimeout(session.holdTimer);
  session.holdTimer = undefined;
  if (session.heldRate === undefined) return;
  const rate = session.heldRate;
  session.heldRate = undefined;
  setPlayerRate(session, rate);
  $(".native-video-stage")?.classList.remove("player-holding");
}

/** Pressing and holding the video plays it at double speed until the finger leaves. */
export function installPlayerHoldGesture(stage: HTMLElement, session: PlayerSession): void {
  let press: { x: number; y: number } | undefined;
  const listeners = new AbortController();
  const { signal } = listeners;

  const finish = () => {
    // The tap that ends a hold must not switch the controls.
    if (session.heldRate !== undefined) session.suppressTapUntil = Date.now() + TAP_SUPPRESSED_MS;
    press = undefined;
    endPlayerHold(session);
  };
  const finishWhenHidden = () => {
    if (document.hidden) finish();
  };

  stage.addEventListener(
    "pointerdown",
    (event) => {
      if (!event.isPrimary || event.button !== 0) return;
      if (closestElement(event.target, "button, input")) return;
      clearTimeout(session.holdTimer);
      press = { x: event.clientX, y: event.clientY };
      session.holdTimer = setTimeout(() => beginPlayerHold(session), HOLD_AFTER_MS);
    },
    { signal },
  );
  stage.addEventListener(
    "pointermove",
    (event) => {
      if (!press || !event.isPrimary) return;
      // Straight-line distance: 20 px across and 15 px down make 25, which ends the press, even a
      // hold already running.
      if (Math.hypot(event.clientX - press.x, event.clientY - press.y) > HOLD_MOVE_PX) finish();
    },
    { signal },
  );
  stage.addEventListener("contextmenu", (event) => event.preventDefault(), { signal });
  // Listens on window so that a release outside the stage still ends the hold.
  window.addEventListener("pointerup", finish, { signal });
  window.addEventListener("pointercancel", finish, { signal });
  window.addEventListener("blur", finish, { signal });
  document.addEventListener("visibilitychange", finishWhenHidden, { signal });

  session.holdCleanup = () => {
    // Aborting alone would leave the timer pending and the fast rate in place.
    finish();
    listeners.abort();
  };
}
