/*
 * Puts the player's modules behind one module, which `index.ts` imports on demand. Most of it
 * passes functions on; the code at its end runs once, when the module is first evaluated. That
 * code connects the reports of the page's media element to their handlers and adds the listeners
 * that outlast a single session.
 */
import { connectPort } from "../shell/ports";
import { mediaReports } from "./media-reports";
import { handlePlayerEnded } from "./player-end";
import { handlePlaybackFailure } from "./player-events";
import { endSeekDrag } from "./seek";
import { handleFullscreenChange, handlePlayerViewportResize } from "./stage";

/** Everything that works on the player's page. It loads as one, before the first episode plays. */

export { retryPlayerPlaybackManually } from "./access-recovery";
export {
  followPlayback,
  playFromRow,
  toggleMuted,
  togglePlayback,
  togglePlayerControls,
  togglePlayerSentenceLoop,
} from "./buttons";
export { checkpointPlayerHistory } from "./history-checkpoint";
export { handlePlayerKey } from "./keyboard";
export {
  closePlayerSentenceMenu,
  closePlayerSettings,
  playerSentenceMenu,
  playerSettingsOverlay,
} from "./overlays";
export { playEpisode } from "./play-episode";
export { closePlayerEpisodePicker, handlePlayerEpisodePickerAction } from "./player-episodes";
export { handlePlayerSuspended, playerCallbacks } from "./player-events";
export { dragSeekBar, releaseSeekBar, skipPlayer } from "./seek";
export { copyPressedSentence, favoritePressedSentence, playPressedSentence } from "./sentence-menu";
export {
  choosePlayerAudioTrack,
  choosePlayerRate,
  choosePlayerSubtitleMode,
  choosePlayerSubtitleSize,
  closePressedSettings,
  openPlayerAudioSettings,
  openPlayerRateSettings,
  openPlayerSettings,
  openPlayerSubtitleSettings,
  openPlayerSubtitleSizeSettings,
  switchPlayerPreference,
} from "./settings";
export {
  playerLeavesLandscapeFirst,
  setPlayerLandscape,
  togglePlayerLandscape,
} from "./stage";
export { closePlayerPage, leavePlayer, stopPlayerSession } from "./stop";
export { retryPlayerSubtitles } from "./subtitle-loader";
export { lookUpSubtitleWord } from "./word-tap";

// Connected on evaluation, so before `startPagePlayer` can create an element that reports.
connectPort(mediaReports, {
  ended: handlePlayerEnded,
  failed: (session) => handlePlaybackFailure(session, "", true),
});
// These listeners belong to the module, not to a session. Adding them at each start would need a
// matching removal in the stop.
window.addEventListener("resize", handlePlayerViewportResize, { passive: true });
document.addEventListener("fullscreenchange", handleFullscreenChange);
// On the window, because a drag of the seek bar may end with the pointer elsewhere. After
// `pointercancel` no `pointerup` follows, so both must end the drag.
for (const end of ["pointerup", "pointercancel"]) window.addEventListener(end, endSeekDrag);
