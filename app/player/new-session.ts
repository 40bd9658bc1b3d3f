/*
 * Builds the complete record that `beginSession` installs as `player.session`. It joins the chosen
 * episode, the caller's options, the saved preferences and the facts in `Beginning`; the remaining
 * fields get their resting values. It changes no shared state itself, so the former session may be
 * stopped before or after the call.
 */
import { downloadsPort } from "./ports";
import { savedPlayerPreferences, savedSubtitleMode, savedSubtitleSize } from "./preferences";
import { subtitleOutlook } from "./session-subtitles";
import type { PlayableSelection, PlayEpisodeOptions, PlayerSession } from "./types";

/**
 * What the caller has to work out beforehand, partly from the former session, which is gone once
 * this record takes its place.
 */
interface Beginning {
  isReview: boolean;
  lookupEnteredArea: PlayerSession["lookupEnteredArea"];
  /**
   * In seconds. It becomes `currentTime`, and the native start turns it into milliseconds.
   */
  startTime: number;
  /**
   * Becomes `nativeHandoffPending`, which stays set until the new episode has started or the
   * hand-over is aborted.
   */
  handoff: boolean;
  /**
   * Fills both `landscape` and `confirmedLandscape`, so the session begins with no turn
   * outstanding.
   */
  landscape: boolean;
  /**
   * This and the email belong to the account that asked for the start, as captured before the wait
   * for the server.
   */
  accountGeneration: number;
  accountEmail: string;
}

/** The record of a session at its start. */
export function newPlayerSession(
  { series, item, episode, cues }: PlayableSelection,
  options: PlayEpisodeOptions,
  beginning: Beginning,
): PlayerSession {
  // Without a record `offlineCacheID` is empty, which makes the native start take the stream, and
  // the three `loadedSubtitle` fields stay undefined.
  const { offlineRecord } = options;
  // Spread into the record before `playbackRate` is set, and that order matters: with 1.25 saved
  // and 1.5 in the options the session gets 1.5, while a missing or zero option falls back to
  // 1.25.
  const preferences = savedPlayerPreferences();
  // The review fields are filled only when `isReview` is true, even if the options carry them; a
  // review without its own resource ID uses the item's.
  return {
    seriesID: series.id,
    variantID: item.id,
    item,
    episode,
    isAudio: episode.mediaType === "audio",
    coverURL: item.coverURL || series.coverURL || "",
    preferredMediaLanguage: item.preferredMediaLanguage ?? "BR",
    lookupEnteredArea: beginning.lookupEnteredArea,

    offlineCacheID: offlineRecord?.id ?? "",
    offlineScope: offlineRecord ? downloadsPort.scope() : "",

    cues: cues ?? [],
    loadedSubtitleSourceLanguage: offlineRecord && episode.subtitleSourceLanguage,
    loadedSubtitleSelectionIdentity: offlineRecord && episode.subtitleSelectionIdentity,
    loadedSubtitleSelectionObjectKey: offlineRecord && episode.subtitleSelectionObjectKey,
    ...subtitleOutlook(episode.subtitleURL),
    subtitleRequestID: 0,
    subtitleMode: options.subtitleMode || savedSubtitleMode(),
    subtitleFontSize: savedSubtitleSize(),
    activeCueID: undefined,
    loopCueID: undefined,
    following: true,
    transcriptRows: new Map(),
    sentenceMenuSuppressUntil: 0,

    currentTime: beginning.startTime,
    duration: 0,
    isPlaying: false,
    wantsPlayback: true,
    muted: false,
    ...preferences,
    playbackRate: options.playbackRate || preferences.playbackRate,
    heldRate: undefined,
    advancing: false,
    scrubbing: false,
    scrubWasPlaying: undefined,

    audioTracks: [],
    selectedAudioTrack: -1,
    nativeSubtitleClock: false,
    videoWidth: 0,
    videoHeight: 0,
    preparedStreamURL: undefined,

    loading: true,
    error: "",
    mediaAccessRetryCount: 0,
    mediaAccessRetrying: false,

    historyAccountGeneration: beginning.accountGeneration,
    historyAccountEmail: beginning.accountEmail,
    historyStarted: false,
    historyLastSavedAt: 0,
    returnToHistory: false,

    reviewPreview: beginning.isReview,
    reviewCapability: beginning.isReview ? options.reviewCapability : undefined,
    reviewAccountContext: beginning.isReview ? options.reviewContext : undefined,
    reviewResourceID: beginning.isReview ? options.reviewResourceID || item.id : "",

    nativeHandoffPending: beginning.handoff,
    landscape: beginning.landscape,
    pendingLandscape: undefined,
    confirmedLandscape: beginning.landscape,
    rotationRefused: false,

    controlsVisible: true,
    controlsTimer: undefined,
    timer: undefined,
    frameResizeObserver: undefined,
    holdTimer: undefined,
    holdCleanup: undefined,
    suppressTapUntil: 0,
    episodePicker: undefined,

    wordPeekOpen: false,
    resumeAfterWordPeek: false,

    wordClipSuspended: false,
    wordClipNeedsRestore: false,
    wordClipRestoring: false,
    wordClipResumeAfterRestore: false,
    wordClipRestoreAudioTrack: undefined,
  };
}
