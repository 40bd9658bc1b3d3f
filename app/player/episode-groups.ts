/*
 * Lists the episodes that can be chosen while one plays, grouped by season. The playing item
 * always takes part; other seasons join only if they clearly belong to the same title. Rows are
 * then narrowed to what suits the session, and groups left empty are dropped.
 */
import { seasonTitle } from "../media/labels";
import { mediaLanguageForItem, mediaVariantsForLanguage } from "../media/languages";
import { findMediaSeries, foldedTitle } from "../media/series";
import type { MediaEpisode, MediaItem } from "../media/types";
import type { PlayerSession } from "./types";

export interface EpisodePickerRow {
  key: string;
  variantID: string;
  episodeID: string;
  /** The place in the item's whole list, videos before audio. */
  episodeIndex: number;
  /**
   * Counts from 1 in the whole list: after three videos the first audio episode has index 3 and
   * number 4, even when only audio is shown.
   */
  number: number;
  title: string;
  coverURL: string;
  /** Seconds, 0 while unknown. */
  duration: number;
}

export interface EpisodePickerGroup {
  id: string;
  label: string;
  rows: EpisodePickerRow[];
}

export const episodeKey = (variantID: string, episodeID: string): string => `${variantID}|${episodeID}`;

/**
 * Order and duplicates don't matter: B1, A2, B1 and A2, B1 both give "A2|B1".
 */
const levelKey = (levels: readonly string[]): string => [...new Set(levels)].sort().join("|");

/** The other seasons of the same title: same uploader, kind and level, each with a number of its own. */
function siblingSeasons(session: PlayerSession): MediaItem[] {
  const { item } = session;
  const series = findMediaSeries(session.seriesID);
  // Downloads and review previews stay with their own item, as does an item without seasons or
  // with an unknown series.
  if (session.offlineCacheID || session.reviewPreview || !item.isMultiSeason || !series) return [];
  const language = session.preferredMediaLanguage || mediaLanguageForItem(item, undefined);
  const siblings = mediaVariantsForLanguage(series, language).filter(
    (variant) =>
      variant.isMultiSeason &&
      variant.kind === item.kind &&
      String(variant.ownerID ?? "") === String(item.ownerID ?? "") &&
      foldedTitle(variant.title) === foldedTitle(item.title) &&
      levelKey(variant.levels) === levelKey(item.levels),
  );
  // Two variants that both claim season 2 are both left out, since the number no longer tells
  // which one is meant. A missing number counts as 0 and is left out as well.
  const claims = (season: number) => siblings.filter(({ seasonNumber }) => seasonNumber === season).length;
  return siblings.filter(
    ({ id, seasonNumber = 0 }) =>
      seasonNumber > 0 &&
      claims(seasonNumber) === 1 &&
      id !== session.variantID &&
      seasonNumber !== item.seasonNumber,
  );
}

function seasonLabel({ isMultiSeason, seasonNumber, title }: MediaItem): string {
  return isMultiSeason && seasonNumber ? seasonTitle(seasonNumber) : title;
}

/** The seasons and episodes that the learner can go on with from here. `thumbnail` makes a small cover of a large one. */
export function playerEpisodePickerGroups(
  session: PlayerSession,
  thumbnail: (url: string) => string,
): EpisodePickerGroup[] {
  // Lives for one call, so that episodes sharing a cover have its thumbnail made once.
  const thumbnails = new Map<string, string>();
  const coverOf = (item: MediaItem): string => {
    const url = item.coverURL || session.coverURL || findMediaSeries(session.seriesID)?.coverURL || "";
    if (url && !thumbnails.has(url)) thumbnails.set(url, thumbnail(url));
    return thumbnails.get(url) ?? "";
  };
  // A download lists just the playing episode. Otherwise audio goes with audio, and an episode
  // without a media type counts as video.
  const isListed = ({ id, mediaType }: MediaEpisode): boolean =>
    session.offlineCacheID ? id === session.episode.id : (mediaType === "audio") === session.isAudio;

  const group = (item: MediaItem): EpisodePickerGroup => ({
    id: item.id,
    label: seasonLabel(item),
    rows: item.episodes.flatMap((episode, episodeIndex) =>
      isListed(episode)
        ? {
            key: episodeKey(item.id, episode.id),
            variantID: item.id,
            episodeID: episode.id,
            episodeIndex,
            number: episodeIndex + 1,
            title: episode.title,
            coverURL: coverOf(item),
            duration:
              item.id === session.variantID && episode.id === session.episode.id ? session.duration : 0,
          }
        : [],
    ),
  });
  // The spread makes a new array, so sorting leaves the session alone. With season 2 playing and 3
  // and 1 beside it, the order is 1, 2, 3.
  return [session.item, ...siblingSeasons(session)]
    .sort((left, right) => (left.seasonNumber ?? 0) - (right.seasonNumber ?? 0))
    .map(group)
    .filter(({ rows }) => rows.length > 0);
}
