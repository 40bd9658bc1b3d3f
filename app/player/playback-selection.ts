import { mediaVariantsForLanguage } from "../media/languages";
import { normalizeResource } from "../media/normalize";
import { findMediaSeries } from "../media/series";
import { declaredMediaCount, mediaURLIsFresh } from "../media/signed-urls";
import type { MediaEpisode, MediaItem, MediaResource, MediaType, PlaybackSelection } from "../media/types";

/** An ID decides alone: a wrong one finds nothing, whatever stands at the index. */
function episodeOf(item: MediaItem, index: number | string, episodeID?: string): MediaEpisode | undefined {
  return episodeID ? item.episodes.find((episode) => episode.id === episodeID) : item.episodes[Number(index)];
}

/** The selection as the catalog in memory has it; its links may have ended. */
export function mediaPlaybackSelection(
  mediaID: string,
  index: number | string,
  variantID?: string,
  episodeID?: string,
): PlaybackSelection | undefined {
  const series = findMediaSeries(mediaID);
  if (!series) return undefined;
  const variants = mediaVariantsForLanguage(series);
  const item = variantID ? variants.find((variant) => variant.id === variantID) : variants[0];
  const episode = item && episodeOf(item, index, episodeID);
  return episode && { series, item, episode };
}

export function playbackSelectionFromResource(
  resource: MediaResource | undefined,
  seriesID: string,
  index: number | string,
  episodeID?: string,
): PlaybackSelection | undefined {
  if (!resource) return undefined;
  const item = normalizeResource(resource);
  const episode = episodeOf(item, index, episodeID);
  return episode && { series: findMediaSeries(seriesID) ?? item, item, episode };
}

/** Whether the stream link lasts long enough to begin with it. */
export function playbackSelectionHasFreshAccess(selection: PlaybackSelection | undefined): boolean {
  return mediaURLIsFresh(selection?.episode.streamURL);
}

const PLAIN_FIELDS = [
  "id",
  "title",
  "ownerID",
  "mainCategory",
  "createdAt",
  "updatedAt",
  "modifiedAt",
  "contentVersion",
  "isShared",
  "processingStatus",
  "moderationStatus",
  "isMultiSeason",
  "seasonNumber",
] as const;

const LIST_FIELDS = [
  "levels",
  "accents",
  "mediaLanguages",
  "subcategories",
  "videoFileNames",
  "audioFileNames",
  "subtitleFileNames",
  "audioSubtitleFileNames",
  "videoObjectKeys",
  "audioObjectKeys",
  "subtitleObjectKeys",
  "audioSubtitleObjectKeys",
  "baiduPaths",
  "baiduAudioPaths",
] as const;

type Fields = Record<string, unknown>;

/**
 * Whether two records of a resource describe the same word videos. Signed links rotate at every grant; an index
 * of thousands of episodes must not be rebuilt for that.
 */
export function wordVideoResourceMetadataEqual(
  before: MediaResource | undefined,
  after: MediaResource | undefined,
): boolean {
  if (!before || !after) return false;
  const [left, right] = [before, after] as unknown as [Fields, Fields];
  return (
    PLAIN_FIELDS.every((field) => left[field] === right[field]) &&
    LIST_FIELDS.every((field) => sameList(listOf(left[field]), listOf(right[field]))) &&
    Boolean(before.coverURL) === Boolean(after.coverURL) &&
    sameFiles(before, after, "video") &&
    sameFiles(before, after, "audio") &&
    sameList(trackKeys(before), trackKeys(after))
  );
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

function sameList(left: readonly unknown[], right: readonly unknown[]): boolean {
  return left.length === right.length && left.every((value, index) => value === right[index]);
}

function sameFiles(before: MediaResource, after: MediaResource, type: MediaType): boolean {
  const [urls, subtitleURLs, subtitleKeys] =
    type === "video"
      ? (["videoURLs", "subtitleURLs", "subtitleObjectKeys"] as const)
      : (["audioURLs", "audioSubtitleURLs", "audioSubtitleObjectKeys"] as const);
  const countOf = (resource: MediaResource) =>
    Math.max(listOf(resource[urls]).length, declaredMediaCount(resource, type));
  const count = countOf(before);
  if (count !== countOf(after)) return false;
  // Older resources have no object keys: there the path of the subtitle link is the file's identity.
  return Array.from({ length: count }).every(
    (_, index) =>
      Boolean(before[subtitleKeys]?.[index]) ||
      linkPath(before[subtitleURLs]?.[index]) === linkPath(after[subtitleURLs]?.[index]),
  );
}

function trackKeys(resource: MediaResource): string[] {
  return (resource.subtitleTracks ?? [])
    .map((track) =>
      JSON.stringify([
        track.mediaType,
        track.episodeIndex,
        track.language,
        track.fileName,
        track.objectKey || "",
        track.objectKey ? "" : linkPath(track.url),
      ]),
    )
    .sort();
}

/** A link without its signature. */
function linkPath(value: string | undefined): string {
  if (!value) return "";
  try {
    const url = new URL(value);
    return url.origin + url.pathname;
  } catch {
    return value.split(/[?#]/, 1)[0] ?? "";
  }
}
