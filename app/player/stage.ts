import { $ } from "../shell/dom";
import { tr } from "../shell/i18n";
import { NATIVE } from "../shell/native";
import { nativePlayer } from "./native-player";
import { closePlayerSettings } from "./overlays";
import { player } from "./state";
import type { PlayerSession } from "./types";

/** A shell that never confirms a rotation must not lock the learner in: the request is dropped after this. */
const ROTATION_PATIENCE_MS = 4000;

export interface StageRectangle {
  left: number;
  top: number;
  width: number;
  height: number;
}

export const playerStage = (): HTMLElement | undefined => $(".native-video-stage");

export function stageRectangle(stage: HTMLElement): StageRectangle {
  const { left, top, width, height } = stage.getBoundingClientRect();
  return { left, top, width, height };
}

export const LANDSCAPE_CLASSES = ["landscape", "night"];

const viewportIsLandscape = (): boolean => window.innerWidth > window.innerHeight;

let frameRequest = 0;
let rotationTimer: ReturnType<typeof setTimeout> | undefined;

/** Puts the shell's video surface on the stage, unless the layout is about to turn. */
function updateNativeVideoFrameFromStage(): void {
  const session = player.session;
  const stage = playerStage();
  if (!session || !stage || session.wordClipSuspended || session.isAudio) return;
  if (session.pendingLandscape !== undefined) return;
  // While the screen turns, the rectangle of the old layout would be wrong in the new viewport.
  if (NATIVE?.setVideoLandscape && viewportIsLandscape() !== session.landscape) return;
  const { left, top, width, height } = stageRectangle(stage);
  nativePlayer?.updateNativeVideoFrame?.(left, top, width, height, window.innerWidth);
}

export function cancelNativeVideoFrameUpdate(): void {
  cancelAnimationFrame(frameRequest);
  frameRequest = 0;
}

/** Two frames later the layout has settled; a burst of resizes ends in one update. */
function scheduleNativeVideoFrameUpdate(): void {
  cancelNativeVideoFrameUpdate();
  if (!player.session || player.session.pendingLandscape !== undefined) return;
  frameRequest = requestAnimationFrame(() => {
    frameRequest = requestAnimationFrame(() => {
      frameRequest = 0;
      updateNativeVideoFrameFromStage();
    });
  });
}

export const landscapeLabel = (landscape: boolean): string =>
  landscape
    ? tr("退出横屏", "Exit fullscreen", "Sair do ecrã inteiro")
    : tr("横屏观看", "Landscape", "Ecrã horizontal");

function updatePlayerLandscapeButton(landscape: boolean): void {
  const button = $(".player-landscape-button");
  if (!button) return;
  button.setAttribute("aria-pressed", String(landscape));
  button.setAttribute("aria-label", landscapeLabel(landscape));
}

function applyPlayerLandscapeState(enabled: boolean): void {
  const session = player.session;
  if (!session) return;
  // A sheet lies where the old layout had room for it.
  if (session.landscape !== enabled) closePlayerSettings();
  session.landscape = enabled;
  session.confirmedLandscape = enabled;
  session.pendingLandscape = undefined;
  session.rotationRefused = false;
  clearTimeout(rotationTimer);
  // What lies on video is dark: in landscape that is everything.
  for (const name of LANDSCAPE_CLASSES) $(".player-page")?.classList.toggle(name, enabled);
  updatePlayerLandscapeButton(enabled);
  scheduleNativeVideoFrameUpdate();
}

/**
 * Asks for landscape or portrait. Where the shell turns the screen, the layout follows when the shell has
 * confirmed and the viewport has turned, in whichever order.
 */
export function setPlayerLandscape(enabled: boolean): void {
  const session = player.session;
  session?.episodePicker?.destroy(false);
  if (!session || session.isAudio) return;
  if (!NATIVE?.setVideoLandscape) {
    applyPlayerLandscapeState(enabled);
    askBrowserForScreen(enabled);
    return;
  }
  if ((session.pendingLandscape ?? session.landscape) === enabled) return;
  session.pendingLandscape = enabled;
  session.confirmedLandscape = undefined;
  cancelNativeVideoFrameUpdate();
  updatePlayerLandscapeButton(enabled);
  clearTimeout(rotationTimer);
  rotationTimer = setTimeout(() => {
    if (session === player.session && session.pendingLandscape === enabled) dropRotation(session);
  }, ROTATION_PATIENCE_MS);
  NATIVE.setVideoLandscape(enabled);
}

/** Without the shell the page asks the browser for the whole screen. A refusal leaves the layout, which is enough. */
function askBrowserForScreen(enabled: boolean): void {
  const orientation = screen.orientation as ScreenOrientation & { lock?(to: string): Promise<void> };
  if (enabled) {
    document.documentElement
      .requestFullscreen?.()
      .then(() => orientation.lock?.("landscape"))
      .catch(() => {});
  } else if (document.fullscreenElement) {
    document.exitFullscreen().catch(() => {});
  }
}

/** The learner left the full screen by the browser's own way. */
export function handleFullscreenChange(): void {
  if (!document.fullscreenElement && player.session?.landscape && !NATIVE?.setVideoLandscape) {
    applyPlayerLandscapeState(false);
  }
}

/** Gives up a rotation that never came. The layout stays, and Back closes the player instead of asking again. */
function dropRotation(session: PlayerSession): void {
  applyPlayerLandscapeState(session.landscape);
  session.rotationRefused = true;
}

function commitConfirmedPlayerOrientation(): boolean {
  const session = player.session;
  const confirmed = session?.confirmedLandscape;
  if (!session || confirmed === undefined) return false;
  if (session.pendingLandscape !== undefined && session.pendingLandscape !== confirmed) return false;
  if (viewportIsLandscape() !== confirmed) return false;
  applyPlayerLandscapeState(confirmed);
  return true;
}

/** The shell turned the screen. An answer to an older request is ignored. */
export function confirmPlayerOrientation(enabled: boolean): boolean {
  const session = player.session;
  if (!session) return false;
  if (session.pendingLandscape !== undefined && session.pendingLandscape !== enabled) return false;
  session.confirmedLandscape = enabled;
  return commitConfirmedPlayerOrientation();
}

export function handlePlayerViewportResize(): void {
  if (!player.session || commitConfirmedPlayerOrientation()) return;
  scheduleNativeVideoFrameUpdate();
}

/** Whether Back has a rotation to undo before it closes the player. */
export function playerLeavesLandscapeFirst(): boolean {
  const session = player.session;
  if (!session) return false;
  return session.pendingLandscape !== undefined || (session.landscape && !session.rotationRefused);
}

export function togglePlayerLandscape(): void {
  const session = player.session;
  setPlayerLandscape(!(session?.pendingLandscape ?? session?.landscape ?? false));
}
