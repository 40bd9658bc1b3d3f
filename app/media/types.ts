import type { MediaLanguage } from "../shared/constants";

export type MediaType = "video" | "audio";
export type MediaKind = "video" | "podcast";

/** One subtitle file of a resource. `url` is signed and absent until the server grants access. */
export interface SubtitleTrack {
  mediaType?: MediaType;
  episodeIndex?: number;
  language?: string;
  fileName?: string;
  objectKey?: string | null;
  url?: string;
}

/** Parallel lists, one entry per episode. The naming lists declare files whose links are not granted yet. */
export interface MediaResourceFileLists {
  videoFileNames?: string[];
  videoObjectKeys?: string[];
  baiduPaths?: string[];
  videoURLs?: string[];
  subtitleFileNames?: string[];
  subtitleObjectKeys?: string[];
  subtitleURLs?: string[];
  audioFileNames?: string[];
  audioObjectKeys?: string[];
  baiduAudioPaths?: string[];
  audioURLs?: string[];
  audioSubtitleFileNames?: string[];
  audioSubtitleObjectKeys?: string[];
  audioSubtitleURLs?: string[];
}

/** The server's flat record of one uploaded title. Every field but the ID may be missing. */
export interface MediaResource extends MediaResourceFileLists {
  id: string;
  title?: string;
  summary?: string;
  ownerID?: string;
  uploaderName?: string;
  mainCategory?: string;
  subcategories?: string[];
  levels?: string[];
  /** The older list of languages; only BR and PT count. */
  accents?: string[];
  mediaLanguages?: string[];
  isMultiSeason?: boolean;
  seasonNumber?: number | null;
  createdAt?: string;
  updatedAt?: string;
  modifiedAt?: string;
  contentVersion?: string | number;
  processingStatus?: string;
  moderationStatus?: string;
  isShared?: boolean;
  coverURL?: string;
  coverObjectKey?: string | null;
  subtitleTracks?: SubtitleTrack[];
}

/** The body with which an own resource is saved: the record as the page holds it, overlaid with the form. */
export interface UserResource extends MediaResource {
  title: string;
  summary: string;
  mainCategory: string;
  source: "local";
  isShared: boolean;
  createdAt: string;
  processingStatus: "ready" | "metadataOnly";
}

/** The caption file chosen for one requested language. */
export interface SubtitleSelection {
  subtitleURL: string | undefined;
  subtitleLanguage: MediaLanguage;
  subtitleSourceLanguage: MediaLanguage | undefined;
  /** Equal exactly when the same file is chosen again, however its link is signed. */
  subtitleSelectionIdentity: string | undefined;
  subtitleSelectionObjectKey: string | undefined;
  /** "needsAccess": the file is known, its link has not been granted yet. */
  subtitleSelectionStatus: "absent" | "ready" | "needsAccess";
}

/** A caption file of the time before per-language tracks; as a rule it names no language. */
export interface LegacySubtitle {
  fileName?: string;
  objectKey?: string;
  url?: string;
  language?: string;
}

export interface MediaEpisode extends Partial<SubtitleSelection> {
  id: string;
  title: string;
  streamURL: string;
  /** The position among the files of the same media type of its resource. */
  resourceEpisodeIndex?: number;
  mediaType?: MediaType;
  /** Absent on episodes that were not made from a resource, such as downloads. */
  legacySubtitleTrack?: LegacySubtitle | null;
  subtitleTracks?: SubtitleTrack[];
}

/** One resource as the screens and the player use it. */
export interface MediaItem {
  id: string;
  title: string;
  subtitle: string;
  summary: string;
  kind: MediaKind;
  category: string;
  level: string;
  levels: string[];
  accent: string;
  accents: string[];
  mediaLanguages: MediaLanguage[];
  coverURL: string | undefined;
  episodes: MediaEpisode[];
  episodeCount: number;
  isReady: boolean;
  isMultiSeason: boolean;
  seasonNumber: number | undefined;
  createdAt: string | undefined;
  ownerID: string | undefined;
  uploaderName: string | undefined;
  /** Set on a projection onto one language. */
  preferredMediaLanguage?: MediaLanguage;
  /** Set on a series; an item without variants is a series of itself. */
  variants?: MediaItem[];
  coverMediaLanguages?: MediaLanguage[];
}

/** All seasons and language versions of one title by one uploader, shown through one of its variants. */
export interface MediaSeries extends MediaItem {
  variants: MediaItem[];
  coverMediaLanguages: MediaLanguage[];
}

/** What every playback path hands to the player. */
export interface PlaybackSelection {
  series: MediaItem;
  item: MediaItem;
  episode: MediaEpisode;
}
