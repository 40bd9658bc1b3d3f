import type { HistoryItem } from "../account/document";
import { isMediaLanguage, resourceMediaLanguages } from "../media/languages";
import type { ActiveMediaPage } from "../media/state";
import type { MediaEpisode, MediaItem, PlaybackSelection } from "../media/types";
import type { LookupArea, PlayableSelection, PlayEpisodeOptions } from "./types";

/** What a start knows besides its options. */
export interface StartSurroundings {
  selection: PlayableSelection | undefined;
  isReview: boolean;
  /** The media detail page opened last, when it shows the item that is to play. */
  page: ActiveMediaPage | undefined;
  /** The language filter of the home. */
  filter: string;
  isMediaTab: boolean;
}

/** The dictionary area in which the learner met this episode. */
export function lookupArea(options: PlayEpisodeOptions, around: StartSurroundings): LookupArea {
  const { selection, page } = around;
  if ("lookupEnteredArea" in options) return options.lookupEnteredArea || "ALL";
  if (options.offlineRecord && selection) {
    return selection.lookupLanguageTag || selection.item.preferredMediaLanguage || "ALL";
  }
  if (page) return page.mediaLanguageContext || "ALL";
  if ("preferredMediaLanguage" in options) return options.preferredMediaLanguage || "ALL";
  return (around.isMediaTab && around.filter) || "ALL";
}

/** The media language that somebody asked for, by whoever asked most precisely. */
export function requestedLanguage(
  options: PlayEpisodeOptions,
  { selection, page }: StartSurroundings,
): string | undefined {
  const own = selection?.item.preferredMediaLanguage;
  return (
    options.preferredMediaLanguage || (options.offlineRecord && own) || page?.preferredMediaLanguage || own
  );
}

/**
 * The language to ask an item for. The home's filter is only a hint: a favorite in another language plays all
 * the same.
 */
export function wantedLanguage(
  item: MediaItem,
  requested: string | undefined,
  options: PlayEpisodeOptions,
  { isReview, filter }: StartSurroundings,
): string | undefined {
  if (requested || isReview || options.historyResume) return requested;
  return declaresLanguage(item, filter) ? filter : undefined;
}

function declaresLanguage(item: MediaItem, language: string): boolean {
  return (resourceMediaLanguages(item) as string[]).includes(language);
}

/** Whether a language was asked for that this item can't play. */
export function lacksLanguage(item: MediaItem, wanted: string | undefined): boolean {
  return isMediaLanguage(wanted) && !declaresLanguage(item, wanted);
}

const VIDEO_FORMATS = ["mp4", "mov", "m4v"];

export function formatIsSupported(episode: MediaEpisode): boolean {
  if (episode.mediaType === "audio") return true;
  const path = episode.streamURL.split("?", 1)[0] ?? "";
  return VIDEO_FORMATS.includes(path.slice(path.lastIndexOf(".") + 1).toLowerCase());
}

/** An old history entry names no episode: it can only mean the one episode of its item. */
function isOnlyEpisode(item: MediaItem, episode: MediaEpisode): boolean {
  return item.episodes.length === 1 && item.episodes[0]?.id === episode.id && item.episodeCount <= 1;
}

/** Whether a history entry that is to be resumed belongs to what is about to play. */
export function resumeMatches(options: PlayEpisodeOptions, { item, episode }: PlaybackSelection): boolean {
  const resume = options.historyResume;
  return !resume || (resume.itemID === item.id && (!resume.episodeID || resume.episodeID === episode.id));
}

/** Where playback begins, in seconds. */
export function startPosition(
  options: PlayEpisodeOptions,
  { item, episode }: PlaybackSelection,
  history: readonly HistoryItem[],
): number {
  if (options.fromBeginning) return 0;
  const resume = options.historyResume;
  const entry = history.find(
    ({ id, episodeID }) =>
      id === item.id && (episodeID === episode.id || (resume !== undefined && !episodeID)),
  );
  let position = entry?.position ?? 0;
  if (resume) position = resume.episodeID || isOnlyEpisode(item, episode) ? resume.position : 0;
  if (!Number.isFinite(position) || position <= (resume ? 0 : 1)) return 0;
  // A finished episode starts over; at its last frame it would end at once and jump to the next one.
  const duration = entry?.duration ?? 0;
  return duration > 0 && position >= duration - 1 ? 0 : position;
}
