/*
 * Turns a stored resource record into the `MediaItem` that screens and player use. A record keeps
 * its files as parallel arrays, with links, names and subtitles matched by position, and these are
 * zipped into one episode object per file, first for video and then for audio. Absent fields
 * mostly become empty strings or empty lists, so later code can read them without checks.
 */
import { PODCAST_CATEGORY } from "./categories";
import { resourceMediaLanguages } from "./languages";
import { stableRemoteImageURL } from "./signed-images";
import { declaredMediaCount } from "./signed-urls";
import type { MediaEpisode, MediaItem, MediaResource, MediaType, SubtitleTrack } from "./types";

/**
 * The main category alone decides: a record with audio files under another category still counts
 * as a video.
 */
export function isPodcast(resource: MediaResource): boolean {
  return resource.mainCategory === PODCAST_CATEGORY;
}

/** The files of one media type under names that serve both. */
function mediaFiles(resource: MediaResource, type: MediaType) {
  // Both branches return the same keys, so `episodesOf` needs no case for the type.
  return type === "video"
    ? {
        urls: resource.videoURLs,
        names: resource.videoFileNames,
        subtitleURLs: resource.subtitleURLs,
        subtitleNames: resource.subtitleFileNames,
        subtitleKeys: resource.subtitleObjectKeys,
        untitled: "Episode",
      }
    : {
        urls: resource.audioURLs,
        names: resource.audioFileNames,
        subtitleURLs: resource.audioSubtitleURLs,
        subtitleNames: resource.audioSubtitleFileNames,
        subtitleKeys: resource.audioSubtitleObjectKeys,
        untitled: "Audio",
      };
}

function tracksByEpisode(resource: MediaResource, type: MediaType): Map<number, SubtitleTrack[]> {
  const tracks = new Map<number, SubtitleTrack[]>();
  for (const track of resource.subtitleTracks ?? []) {
    // Skips empty entries, tracks of the other type and tracks without an index. The comparison
    // with undefined matters, because index 0 is the first episode and must pass.
    if (track?.mediaType !== type || track.episodeIndex === undefined) continue;
    const known = tracks.get(track.episodeIndex);
    if (known) known.push(track);
    else tracks.set(track.episodeIndex, [track]);
  }
  return tracks;
}

function episodesOf(resource: MediaResource, type: MediaType): MediaEpisode[] {
  const files = mediaFiles(resource, type);
  // Files may be declared before their links are there, so the larger number wins. Two declared
  // videos without links give two episodes whose `streamURL` is empty.
  const count = Math.max(files.urls?.length ?? 0, declaredMediaCount(resource, type));
  if (!count) return [];
  const tracks = tracksByEpisode(resource, type);
  // Positions count from 0 within one media type. The second video of resource "x" gets the ID
  // "x-video-1" and, without a name, the title "Episode 2".
  return Array.from({ length: count }, (_, index) => {
    const subtitleURL = files.subtitleURLs?.[index] || undefined;
    return {
      id: `${resource.id}-${type}-${index}`,
      title: files.names?.[index] || `${files.untitled} ${index + 1}`,
      streamURL: files.urls?.[index] || "",
      subtitleURL,
      legacySubtitleTrack: {
        fileName: files.subtitleNames?.[index] || "",
        objectKey: files.subtitleKeys?.[index] || "",
        url: subtitleURL,
      },
      resourceEpisodeIndex: index,
      mediaType: type,
      subtitleTracks: tracks.get(index) ?? [],
    };
  });
}

/** A resource as the screens and the player use it. `cacheCover: false` leaves the store of image links alone. */
export function normalizeResource(resource: MediaResource, options?: { cacheCover?: boolean }): MediaItem {
  // A podcast leaves its main category out of the `category` text: subcategories "A" and "B" give
  // "A · B", while a video puts its main category in front.
  const podcast = isPodcast(resource);
  const subcategories = resource.subcategories ?? [];
  const levels = resource.levels ?? [];
  const accents = resource.accents ?? [];
  // Audio follows video, so a place in this list is not the `resourceEpisodeIndex`: after two
  // videos the first audio stands at place 2 but has index 0.
  const episodes = [...episodesOf(resource, "video"), ...episodesOf(resource, "audio")];
  const cover = resource.coverURL || undefined;
  return {
    id: resource.id,
    title: resource.title ?? "",
    subtitle: resource.summary ?? "",
    summary: resource.summary ?? "",
    kind: podcast ? "podcast" : "video",
    category: (podcast ? subcategories : [resource.mainCategory, ...subcategories])
      .filter(Boolean)
      .join(" · "),
    level: levels.join(" · "),
    levels,
    accent: accents[0] ?? "BR",
    accents,
    mediaLanguages: resourceMediaLanguages(resource),
    coverURL: options?.cacheCover === false ? cover : stableRemoteImageURL(cover),
    episodes,
    episodeCount: episodes.length,
    isReady: resource.processingStatus === "ready" && episodes.length > 0,
    isMultiSeason: resource.isMultiSeason === true,
    seasonNumber: Number.isInteger(resource.seasonNumber) ? (resource.seasonNumber ?? undefined) : undefined,
    createdAt: resource.createdAt,
    ownerID: resource.ownerID,
    uploaderName: resource.uploaderName,
    // A series is a copy with these filled in; copying is fast only between records of one shape.
    variants: undefined,
    coverMediaLanguages: undefined,
  };
}
