import type { BlockedUser } from "../account/ports";
import type { MediaLanguage } from "../shared/constants";
import { readStore, readText } from "../shell/storage";
import { ALL_VIDEOS } from "./categories";
import type { MediaResource } from "./types";

/** What the last opened detail page showed. It outlives the page: the player returns to it. */
export interface ActiveMediaPage {
  seriesID: string;
  variantID: string;
  level: string;
  preferredMediaLanguage: MediaLanguage;
  mediaLanguageContext: string | undefined;
}

/** The names under which the catalog lies on the device. */
export const STORED = {
  sharedResources: "veltrana.sharedResources",
  userResources: "veltrana.userResources",
  blockedUsers: "veltrana.blockedUsers",
  loadedAt: "veltrana.mediaLoadedAt",
  cacheVersion: "veltrana.mediaCacheVersion",
  loadedContext: "veltrana.mediaLoadedContext",
  loadedOwnerID: "veltrana.mediaLoadedOwnerID",
} as const;

function storedList<T>(key: string): T[] {
  const value = readStore<unknown>(key, []);
  return Array.isArray(value) ? (value as T[]) : [];
}

function storedNumber(key: string): number {
  return Number(readText(key)) || 0;
}

/** The filters of the home while everything is shown. */
export const noMediaFilters = {
  mediaSearch: "",
  mediaAccent: undefined as string | undefined,
  mediaLevel: undefined as string | undefined,
  videoCategory: ALL_VIDEOS as string,
  videoFilmSubcategory: undefined as string | undefined,
  podcastCategory: undefined as string | undefined,
};

/** The media library's part of the page's state. Lists of resources are replaced whole, never changed in place. */
export const media = {
  sharedResources: storedList<MediaResource>(STORED.sharedResources),
  userResources: storedList<MediaResource>(STORED.userResources),
  blockedUsers: storedList<BlockedUser>(STORED.blockedUsers),

  mediaLoadedAt: storedNumber(STORED.loadedAt),
  mediaCacheVersion: storedNumber(STORED.cacheVersion),
  mediaLoadedContext: readText(STORED.loadedContext),
  mediaLoadedOwnerID: readText(STORED.loadedOwnerID),
  mediaLoadedGeneration: 0,

  loadingMedia: false,
  mediaRefreshPromise: undefined as Promise<boolean> | undefined,
  mediaRefreshContext: "",
  mediaRefreshRequestID: 0,
  mediaLoadError: "",
  mediaLoadErrorContext: "",
  mediaRetryAttempt: 0,
  mediaRetryTimer: undefined as ReturnType<typeof setTimeout> | undefined,
  mediaRetryContext: "",
  mediaRetryToken: 0,
  /** Raised by every change that the learner makes to the catalog, so that an older reply can't undo it. */
  mediaCatalogMutationGeneration: 0,

  /** Decoded cover elements by cover key, the least recently filled key first. */
  mediaCoverCache: new Map<string, HTMLImageElement[]>(),
  activeMediaPage: undefined as ActiveMediaPage | undefined,

  ...noMediaFilters,

  globalSearch: "",
  globalSearchTimer: undefined as ReturnType<typeof setTimeout> | undefined,
  readerWordSearch: "",
  readerWordSearchTimer: undefined as ReturnType<typeof setTimeout> | undefined,

  updateRequestedResources: new Set<string>(),
};
