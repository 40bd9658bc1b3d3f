/*
 * Takes an episode from the request to running media in three steps. `playEpisode` waits until the
 * start is settled, `beginSession` swaps the session and the page in one go, and `startFirst`
 * hands over the media a frame later. `player.session` links the steps: it is replaced in the
 * second, and the third goes on only while it still holds the same record. A start that is refused
 * or overtaken before the second step leaves the former session as it was.
 */
import { normalizedAccountEmail } from "../account/account-keys";
import { type AccountContext, accountContext, currentAccountContext } from "../shell/account-context";
import { failureText } from "../shell/failure-text";
import { tr } from "../shell/i18n";
import { openModal } from "../shell/modal";
import { NATIVE } from "../shell/native";
import { showToast } from "../shell/toast";
import { schedulePlayerControlsHide, updatePlayerChrome } from "./chrome";
import { nativePlayer } from "./native-player";
import { abortPlayerNativeHandoff, startNativePlaybackForSession } from "./native-start";
import { newPlayerSession } from "./new-session";
import { playerPageHTML } from "./player-page";
import { downloadsPort, savedSentencesPort, wordListPort } from "./ports";
import { PROGRESS_EVERY_MS, updatePlayerProgress } from "./progress";
import { installPlayerHoldGesture } from "./rate";
import { intentHolds, Refusal, type SettledStart, settleStart } from "./settle-start";
import { handlePlayerViewportResize, LANDSCAPE_CLASSES, playerStage, setPlayerLandscape } from "./stage";
import { player } from "./state";
import { markPlayerActive, stopPlayerSession } from "./stop";
import { loadPlayerSubtitles } from "./subtitle-loader";
import type { PlayEpisodeOptions, PlayerSession } from "./types";
import { renderPlayerSubtitleWorkspace } from "./workspace";

/**
 * Plays an episode. Nothing changes on the screen until the server has granted fresh links; a newer start,
 * another page or another account makes this one end quietly.
 */
export async function playEpisode(
  mediaID: string,
  index: number | string,
  variantID?: string,
  episodeID?: string,
  options: PlayEpisodeOptions = {},
): Promise<PlayerSession | undefined> {
  // Comes first, so that a start nobody wants any more doesn't silence a sentence that is being
  // read out.
  if (!intentHolds(options)) return undefined;
  savedSentencesPort.stopAudio();
  // Captured before the wait. `startFirst` compares it with the account of that moment, and the
  // session's history fields are filled from it.
  const context = accountContext();
  try {
    const settled = await settleStart({ mediaID, index, variantID, episodeID }, options, context);
    // An overtaken start settles to undefined, which is returned before anything is stopped.
    return settled && beginSession(settled, options, context);
  } catch (error) {
    // Only a `Refusal` carries a text meant for the learner; any other error goes on to the
    // caller.
    if (!(error instanceof Refusal)) throw error;
    showToast(error.message);
    return undefined;
  }
}

/** Replaces the former session. From here on nothing waits, so that two starts can't mix. */
function beginSession(
  { selection, isReview, lookupEnteredArea, startTime }: SettledStart,
  options: PlayEpisodeOptions,
  context: AccountContext,
): PlayerSession {
  // Needs both the picker and the shell's player. The former video may then run on for a while, so
  // `startFirst` has to finish with a start or with `abortPlayerNativeHandoff`.
  const handoff = options.episodePickerSession !== undefined && nativePlayer !== undefined;
  // The shell's screen stays turned only for the episode picker; the browser's full screen lasts for every video.
  const mayStay = options.episodePickerSession !== undefined || !NATIVE?.setVideoLandscape;
  // Has to be read before `stopPlayerSession`, while `player.session` is still the former one. A
  // turned video followed by an audio episode gives false, so the new page opens upright.
  const isTurned = player.session?.landscape && options.landscape && selection.episode.mediaType !== "audio";
  const staysLandscape = Boolean(mayStay && isTurned);
  stopPlayerSession({ handoffNativeVideo: handoff, staysLandscape });

  const session = newPlayerSession(selection, options, {
    isReview,
    lookupEnteredArea,
    startTime,
    handoff,
    landscape: staysLandscape,
    accountGeneration: context.generation,
    accountEmail: normalizedAccountEmail(context.session?.email),
  });
  // Set before the page is built: the workspace is rendered without being passed a session, and
  // `startFirst` compares its own with this field.
  player.session = session;
  downloadsPort.playing(options.offlineRecord);
  wordListPort.prefetchWords();
  markPlayerActive(true);
  openModal(
    playerPageHTML(selection),
    ["player-page", ...(staysLandscape ? LANDSCAPE_CLASSES : [])].join(" "),
  );
  renderPlayerSubtitleWorkspace();
  // The caller gets the session before its media starts. A failure in that frame shows in
  // `session.error`, not as a rejected promise.
  requestAnimationFrame(() => startFirst(session, startTime, options, context));
  return session;
}

/** The page is laid out: the stage has its place, and the media can take it. */
function startFirst(
  session: PlayerSession,
  startTime: number,
  options: PlayEpisodeOptions,
  context: AccountContext,
): void {
  const stage = playerStage();
  let started = false;
  // In the frame that has passed, the page may have closed, a newer session begun or the account
  // changed.
  if (stage && session === player.session && currentAccountContext(context)) {
    try {
      started = startNativePlaybackForSession(session, startTime);
    } catch (error) {
      // No caller waits for an animation frame, so the error is shown on the page instead of being
      // thrown on.
      session.loading = false;
      session.error =
        failureText(error) ||
        tr(
          "播放启动失败，请重试。",
          "Playback could not start. Try again.",
          "Não foi possível iniciar. Tente novamente.",
        );
      updatePlayerChrome();
    }
  }
  // A plain false counts like an exception. Gesture, observer and timer are set up only after a
  // start, so there is nothing else to undo here.
  if (!stage || !started) {
    abortPlayerNativeHandoff(session);
    return;
  }
  // The shell's player now belongs to this session; a later abort sees the flag cleared and
  // doesn't stop it.
  session.nativeHandoffPending = false;
  installPlayerHoldGesture(stage, session);
  if (typeof ResizeObserver === "function") {
    session.frameResizeObserver = new ResizeObserver(handlePlayerViewportResize);
    session.frameResizeObserver.observe(stage);
  }
  if (options.landscape && !session.isAudio) setPlayerLandscape(true);
  // The shell reports progress by itself through `nativePlayerProgress`; an element in the page is
  // polled.
  if (!nativePlayer) session.timer = setInterval(updatePlayerProgress, PROGRESS_EVERY_MS);
  schedulePlayerControlsHide();
  loadPlayerSubtitles();
}
