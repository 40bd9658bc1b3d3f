import type { HistoryResume } from "../account/ports";
import type { MediaEpisode, MediaItem, PlaybackSelection } from "../media/types";
import type { MediaLanguage } from "../shared/constants";
import type { AccountContext } from "../shell/account-context";
import type { SubtitleCue } from "./webvtt";

export type SubtitleMode = "both" | "hideChinese" | "hidePortuguese" | "hidden";
export type SubtitleFontSize = "small" | "medium" | "large";

/** Where the learner met a sentence: every language, one media language, or a learning language's tag. */
export type LookupArea = "ALL" | MediaLanguage | (string & {});

/** An audio track as the shell's player reports it. */
export interface AudioTrack {
  index: number;
  language?: string;
  label?: string;
  number: number;
}

export interface PlayerPreferences {
  autoplayNext: boolean;
  loopEpisode: boolean;
  playbackRate: number;
}

/** A finished download as the native store describes it; the downloads feature knows the rest of its fields. */
export interface OfflineVideoRecord {
  id: string;
  resourceID: string;
  episodeID: string;
  status: string;
  [field: string]: unknown;
}

/** What plays, with the stored subtitles when it comes from a download. */
export interface PlayableSelection extends PlaybackSelection {
  cues?: readonly SubtitleCue[];
  /** The dictionary language that a download was made with. */
  lookupLanguageTag?: string;
}

/** What a session hands on to the one that follows it in place. */
interface ContinuedSettings {
  landscape?: boolean;
  playbackRate?: number;
  subtitleMode?: SubtitleMode;
  preferredMediaLanguage?: MediaLanguage | undefined;
  lookupEnteredArea?: LookupArea | undefined;
}

export interface PlayEpisodeOptions extends ContinuedSettings {
  episodePickerSession?: PlayerSession;
  episodePickerIntentIsCurrent?: () => boolean;
  reviewCapability?: object;
  reviewContext?: AccountContext;
  reviewSelection?: PlaybackSelection;
  reviewResourceID?: string;
  historyResume?: HistoryResume;
  offlineRecord?: OfflineVideoRecord;
  fromBeginning?: boolean;
}

/** The one session of the player. Times are seconds unless a name says otherwise. */
export interface PlayerSession {
  seriesID: string;
  variantID: string;
  item: MediaItem;
  episode: MediaEpisode;
  isAudio: boolean;
  coverURL: string;
  preferredMediaLanguage: MediaLanguage;
  lookupEnteredArea: LookupArea;

  /** Not empty while a download plays. */
  offlineCacheID: string;
  offlineScope: string;

  cues: readonly SubtitleCue[];
  /** Which file the cues came from. */
  loadedSubtitleSourceLanguage: MediaLanguage | undefined;
  loadedSubtitleSelectionIdentity: string | undefined;
  loadedSubtitleSelectionObjectKey: string | undefined;
  subtitleLoading: boolean;
  subtitleMessage: string;
  /** The file could not be had; another try may help. */
  subtitleFailed: boolean;
  /** Only the load that holds the latest number may write. */
  subtitleRequestID: number;
  subtitleMode: SubtitleMode;
  subtitleFontSize: SubtitleFontSize;
  activeCueID: string | undefined;
  loopCueID: string | undefined;
  /** The transcript keeps the active row in its middle. */
  following: boolean;
  transcriptRows: Map<string, HTMLElement>;
  sentenceMenuSuppressUntil: number;

  currentTime: number;
  /** 0 while unknown. */
  duration: number;
  isPlaying: boolean;
  /** The learner wants playback running: false after a pause, a word peek or the end. */
  wantsPlayback: boolean;
  muted: boolean;
  playbackRate: number;
  /** The rate to return to while press-and-hold plays at double speed. */
  heldRate: number | undefined;
  autoplayNext: boolean;
  loopEpisode: boolean;
  /** The next episode is being started. */
  advancing: boolean;
  scrubbing: boolean;
  scrubWasPlaying: boolean | undefined;

  audioTracks: readonly AudioTrack[];
  /** -1 for none. */
  selectedAudioTrack: number;
  /** The native player reports cue changes itself; progress reports then leave the highlight alone. */
  nativeSubtitleClock: boolean;
  videoWidth: number;
  videoHeight: number;
  /** The link the player was last started with: reports that name another source are late ones. */
  preparedStreamURL: string | undefined;

  loading: boolean;
  error: string;
  mediaAccessRetryCount: number;
  mediaAccessRetrying: boolean;

  historyAccountGeneration: number;
  historyAccountEmail: string;
  /** Playback was seen running. */
  historyStarted: boolean;
  historyLastSavedAt: number;
  /** Closing the player returns to the watch history. */
  returnToHistory: boolean;

  reviewPreview: boolean;
  reviewCapability: object | undefined;
  reviewAccountContext: AccountContext | undefined;
  reviewResourceID: string;

  /** The previous session's native player waits for this session's media. */
  nativeHandoffPending: boolean;
  landscape: boolean;
  /** The orientation asked of the shell and not applied yet. */
  pendingLandscape: boolean | undefined;
  confirmedLandscape: boolean | undefined;
  /** The shell never answered the last request to turn the screen. */
  rotationRefused: boolean;

  controlsVisible: boolean;
  controlsTimer: ReturnType<typeof setTimeout> | undefined;
  timer: ReturnType<typeof setInterval> | undefined;
  frameResizeObserver: ResizeObserver | undefined;
  holdTimer: ReturnType<typeof setTimeout> | undefined;
  holdCleanup: (() => void) | undefined;
  suppressTapUntil: number;
  episodePicker: EpisodePicker | undefined;

  /** Set by the word peek over the player. */
  wordPeekOpen: boolean;
  resumeAfterWordPeek: boolean;

  /** Set while the native player is lent to a word clip, and when it is given back. */
  wordClipSuspended: boolean;
  wordClipNeedsRestore: boolean;
  wordClipRestoring: boolean;
  wordClipResumeAfterRestore: boolean;
  wordClipRestoreAudioTrack: number | undefined;
}

/** The open panel of episodes over the player. */
export interface EpisodePicker {
  readonly element: HTMLElement;
  handleAction(action: string, value?: string): boolean;
  destroy(restoreFocus?: boolean): void;
  isOpen(): boolean;
}
