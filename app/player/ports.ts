import type { MediaEpisode, MediaResource, PlaybackSelection } from "../media/types";
import { noMarkup } from "../shell/html";
import { definePort } from "../shell/ports";
import type { VideoLookupContext } from "./subtitle-words";
import type { OfflineVideoRecord, PlayableSelection, PlayerSession } from "./types";
import type { SubtitleCue } from "./webvtt";

/** What the player asks of later areas. Each port answers harmlessly until its area connects it. */

export const wordLookupPort = definePort({
  /** Looks a word up over the player, which pauses meanwhile. */
  openPlayerWordPeek: async (_word: string): Promise<void> => {},
  /** Looks a word up over any other page, in the languages of the video that the sentence came from. */
  openDictionaryWordPeek: async (
    _word: string,
    _options: { languageTag: string; videoLookupContext: VideoLookupContext },
  ): Promise<void> => {},
  /** Looks a word up over any other page, in the language of its text. */
  lookupReaderWord: async (_word: string, _options: { languageTag: string }): Promise<void> => {},
  /** The video context of the dictionary peek that holds the element. */
  peekLookupContext: (_element: HTMLElement): VideoLookupContext | undefined => undefined,
  /** Closes a full word entry that was opened from a player session, without resuming playback. */
  closeEntryOfPlayer: (): void => {},
});

export const savedSentencesPort = definePort({
  isSaved: (_cue: SubtitleCue, _session: PlayerSession): boolean => false,
  /** Saves the sentence or removes it, and says so. The menu offers it once there is a place to save to. */
  toggle: undefined as undefined | ((cue: SubtitleCue, session: PlayerSession) => unknown),
  /** An episode starts: the recording of a saved sentence ends. */
  stopAudio: (): void => {},
  /** A word is looked up: the recording waits. */
  pauseAudio: (): void => {},
});

export const wordListPort = definePort({
  /** Starts the load of the word list, so that the first tapped word is found without a wait. */
  prefetchWords: (): void => {},
});

export const wordVideosPort = definePort({
  /** The shared catalog is a new list; with `onlyLinksChanged`, an index built from the old one stays good. */
  sharedCatalogReplaced: (
    _before: MediaResource[],
    _after: MediaResource[],
    _onlyLinksChanged: boolean,
  ): void => {},
  /** Complete sentences of an episode, for the index of example videos. */
  seedEpisode: (_episodeID: string, _language: string, _cues: readonly SubtitleCue[]): void => {},
  /** Closes a word clip that borrowed the native player, without giving the player back now. */
  closeWordClips: (): void => {},
  /** Gives the native player back to the session that lent it. */
  restorePlayer: (_session: PlayerSession): void | Promise<void> => {},
});

export const downloadsPort = definePort({
  /** The account scope under which downloads are stored; empty where downloads are unavailable. */
  scope: (): string => "",
  /** Rebuilds what a finished download plays. Fails for an unusable record. */
  selection: (_record: OfflineVideoRecord): PlayableSelection => {
    throw new Error("OFFLINE_NOT_READY");
  },
  /** Hands a download to the native player; false when its file is gone. */
  startOffline: (
    _session: PlayerSession,
    _stage: { left: number; top: number; width: number; height: number },
    _startMs: number,
  ): boolean => false,
  /** The episode on screen is now this download, or none. */
  playing: (_record: OfflineVideoRecord | undefined): void => {},
  /** The settings sheet opens: its download group should know the state of the episode on screen. */
  refreshState: (_session: PlayerSession): void => {},
  /** The download group of the settings sheet. */
  settingsGroup: (_session: PlayerSession) => noMarkup,
  /** Opens the page of downloads; the player of a download returns there. */
  openDownloads: (): void => {},
  /** Starts the next episode's download from its beginning; false when it is not on the device. */
  playNext: async (_session: PlayerSession, _episode: MediaEpisode): Promise<boolean> => false,
});

export const reviewPort = definePort({
  /** Proof that a preview came from the review center. */
  capability: (): object | undefined => undefined,
  isOpen: (): boolean => false,
  /** False for a preview whose access has ended; true for every other session. */
  sessionIsCurrent: (session: PlayerSession): boolean => !session.reviewPreview,
  /** Ends the review center's access and with it the preview. */
  invalidate: (): void => {},
  selection: (_resourceID: string, _episodeID: string): PlaybackSelection | undefined => undefined,
  show: (): void => {},
  play: async (
    _resourceID: string,
    _episodeID: string,
    _options: object,
  ): Promise<PlayerSession | undefined> => undefined,
});
