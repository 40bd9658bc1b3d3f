import { currentUserResources } from "./catalog-access";
import { ALL_VIDEOS, categoryParts, FILM_CATEGORY, localizeCategoryText } from "./categories";
import {
  episodeCountOf,
  languagesOf,
  levelsOf,
  mediaCoverLanguages,
  mediaItemForLanguage,
  mediaVariantsForLanguage,
  resourceMediaLanguages,
} from "./languages";
import { isPodcast, normalizeResource } from "./normalize";
import { withSignedImageURLWriteBatch } from "./signed-images";
import { media } from "./state";
import type { MediaItem, MediaKind, MediaResource, MediaSeries } from "./types";

/** The built catalog, valid for one shared list object and one set of blocked uploaders. */
const mediaItemsMemo = {
  resources: undefined as MediaResource[] | undefined,
  blockedKey: "",
  byKind: new Map<MediaKind, MediaSeries[]>(),
};

export function blockedUploadersKey(): string {
  return media.blockedUsers
    .map((user) => String(user.id))
    .sort()
    .join("|");
}

/** Titles of one series may differ in accents, case and surrounding blanks. */
export function foldedTitle(title: string): string {
  return title
    .trim()
    .normalize("NFD")
    .replace(/[\u0300-\u036f]/g, "")
    .toLowerCase();
}

function compareText(a: string, b: string): number {
  return a < b ? -1 : a > b ? 1 : 0;
}

function bySeason(a: MediaItem, b: MediaItem): number {
  return (a.seasonNumber ?? 0) - (b.seasonNumber ?? 0) || compareText(a.createdAt ?? "", b.createdAt ?? "");
}

function seriesOf(members: MediaItem[]): MediaSeries {
  const variants = members.sort(bySeason);
  const shown = (variants.find((variant) => variant.coverURL) ?? variants[0]) as MediaItem;
  const levels = levelsOf(variants);
  return {
    ...shown,
    variants,
    coverMediaLanguages: languagesOf(variants),
    levels,
    level: levels.join(" · "),
    episodeCount: variants.reduce((sum, variant) => sum + Math.max(episodeCountOf(variant), 1), 0),
  };
}

function buildSeries(kind: MediaKind): MediaSeries[] {
  const blocked = new Set(media.blockedUsers.map((user) => String(user.id)));
  const resources = media.sharedResources.filter(
    (resource) =>
      isPodcast(resource) === (kind === "podcast") &&
      !(resource.ownerID && blocked.has(String(resource.ownerID))),
  );
  const groups = new Map<string, MediaItem[]>();
  withSignedImageURLWriteBatch(() => {
    for (const resource of resources) {
      const item = normalizeResource(resource);
      if (!item.isReady) continue;
      const key = `${item.ownerID || "local"}|${foldedTitle(item.title)}`;
      const group = groups.get(key);
      if (group) group.push(item);
      else groups.set(key, [item]);
    }
  });
  return [...groups.values()].map(seriesOf);
}

/** The catalog of a kind in the server's order. The list is shared by all callers: read it only. */
export function mediaItems(kind: MediaKind): MediaSeries[] {
  const blockedKey = blockedUploadersKey();
  if (mediaItemsMemo.resources !== media.sharedResources || mediaItemsMemo.blockedKey !== blockedKey) {
    mediaItemsMemo.resources = media.sharedResources;
    mediaItemsMemo.blockedKey = blockedKey;
    mediaItemsMemo.byKind.clear();
  }
  const known = mediaItemsMemo.byKind.get(kind);
  if (known) return known;
  const built = buildSeries(kind);
  mediaItemsMemo.byKind.set(kind, built);
  return built;
}

/** What an item is searched by. Its categories count as they are stored and as the learner reads them. */
export function searchText({ title, subtitle, category }: MediaItem): string {
  return [title, subtitle, category, localizeCategoryText(category)].join(" ");
}

function variantFilter(kind: MediaKind): (variant: MediaItem) => boolean {
  const query = media.mediaSearch.trim().toLowerCase();
  const { mediaAccent: language, mediaLevel: level, videoFilmSubcategory: film } = media;
  const category =
    kind === "podcast" ? media.podcastCategory : media.videoCategory !== ALL_VIDEOS && media.videoCategory;
  const filmsOnly = kind === "video" && media.videoCategory === FILM_CATEGORY && film;
  return (variant) =>
    (!query || searchText(variant).toLowerCase().includes(query)) &&
    (!language || (resourceMediaLanguages(variant) as string[]).includes(language)) &&
    (!level || variant.levels.includes(level)) &&
    (!category || variant.category.includes(category)) &&
    (!filmsOnly || categoryParts(variant.category).includes(film));
}

/** The series that pass the home's filters. While a language is chosen, each shows its passing variants only. */
export function filteredMedia(kind: MediaKind, catalogue: MediaItem[] = mediaItems(kind)): MediaItem[] {
  const passes = variantFilter(kind);
  return catalogue.flatMap((series) => {
    const variants = mediaVariantsForLanguage(series).filter(passes);
    if (!variants.length) return [];
    if (!media.mediaAccent) return [series];
    const narrowed = { ...series, variants, coverMediaLanguages: mediaCoverLanguages(series) };
    return mediaItemForLanguage(narrowed, media.mediaAccent) ?? [];
  });
}

function holds(series: MediaItem, mediaID: string): boolean {
  return series.id === mediaID || series.variants?.some((variant) => variant.id === mediaID) === true;
}

/** The series of an ID of its own or of a variant; an own resource that is not shared is a series of itself. */
export function findMediaSeries(mediaID: string): MediaItem | undefined {
  const shared = [...mediaItems("video"), ...mediaItems("podcast")].find((series) => holds(series, mediaID));
  if (shared) return shared;
  const own = currentUserResources().find((resource) => resource.id === mediaID);
  const item = own && normalizeResource(own);
  return item?.isReady ? item : undefined;
}
