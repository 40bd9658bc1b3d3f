import { showHistory } from "../account/history";
import { openMedia } from "../media/detail-page";
import { media } from "../media/state";
import { closeModal } from "../shell/modal";
import { NATIVE } from "../shell/native";
import { checkpointPlayerHistory } from "./history-checkpoint";
import { nativePlayer } from "./native-player";
import { closePlayerSentenceMenu } from "./overlays";
import { releasePagePlayer } from "./playback";
import { downloadsPort, reviewPort, wordLookupPort } from "./ports";
import { endPlayerHold } from "./rate";
import { cancelNativeVideoFrameUpdate, playerLeavesLandscapeFirst, setPlayerLandscape } from "./stage";
import { player } from "./state";
import type { PlayerSession } from "./types";

/** While a session plays, the page is see-through where the shell's video lies under it. */
export function markPlayerActive(active: boolean): void {
  for (const element of [document.documentElement, document.body]) {
    element.classList.toggle("native-player-active", active);
  }
}

/**
 * Ends the session. On a hand-off the shell's player goes on until the next session's media replaces it, and
 * the screen stays turned. The page itself stays: the caller replaces or closes it.
 */
export function stopPlayerSession({ handoffNativeVideo = false, staysLandscape = false } = {}): void {
  wordLookupPort.closeEntryOfPlayer();
  const session = player.session;
  if (!session) return;
  session.episodePicker?.destroy(false);
  endPlayerHold(session);
  session.holdCleanup?.();
  NATIVE?.stopSpeech?.();
  clearInterval(session.timer);
  clearTimeout(session.controlsTimer);
  session.frameResizeObserver?.disconnect();
  cancelNativeVideoFrameUpdate();
  closePlayerSentenceMenu();
  checkpointPlayerHistory(session, true);
  if (!handoffNativeVideo) {
    if (!staysLandscape && (session.landscape || session.pendingLandscape)) setPlayerLandscape(false);
    nativePlayer?.stopNativeVideo?.();
  }
  releasePagePlayer();
  player.session = undefined;
  markPlayerActive(false);
}

/** Where the learner came from. */
function returnRoad(session: PlayerSession | undefined): () => void {
  if (session?.reviewPreview && reviewPort.isOpen()) return reviewPort.show;
  if (session?.offlineCacheID) return downloadsPort.openDownloads;
  if (session?.returnToHistory) return showHistory;
  const page = media.activeMediaPage;
  // The page may be left over from another title: only the session's own one is a way back.
  if (page && session && page.seriesID === session.seriesID) {
    return () => {
      // A title that has left the catalog meanwhile has no page any more.
      if (!openMedia(page.seriesID, page.variantID, page.level, page.mediaLanguageContext)) closeModal();
    };
  }
  return closeModal;
}

export function closePlayerPage(): void {
  const goBack = returnRoad(player.session);
  stopPlayerSession();
  goBack();
}

/** The page's own way back: a rotated player first turns upright. */
export function leavePlayer(): void {
  if (playerLeavesLandscapeFirst()) setPlayerLandscape(false);
  else closePlayerPage();
}
