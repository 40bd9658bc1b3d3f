import { LEVELS, MEDIA_LANGUAGES, type MediaLanguage } from "../shared/constants";
import type { MediaItem } from "./types";

export function isMediaLanguage(value: unknown): value is MediaLanguage {
  return (MEDIA_LANGUAGES as readonly unknown[]).includes(value);
}

/** Anything that declares languages: a resource, an item or a series. */
interface DeclaresLanguages {
  mediaLanguages?: readonly string[];
  accents?: readonly string[];
}

/** The languages of a record in the record's own order; never empty. */
export function resourceMediaLanguages(resource: DeclaresLanguages | undefined): MediaLanguage[] {
  const declared = (resource?.mediaLanguages ?? []).filter(isMediaLanguage);
  if (declared.length) return [...new Set(declared)];
  const accents = (resource?.accents ?? []).filter((accent) => accent === "BR" || accent === "PT");
  return accents.length ? [...new Set(accents)] : ["BR"];
}

/** The languages that any of the variants has, in the fixed order. */
export function languagesOf(variants: readonly MediaItem[]): MediaLanguage[] {
  return MEDIA_LANGUAGES.filter((language) =>
    variants.some((item) => item.mediaLanguages.includes(language)),
  );
}

/** The languages that the badge on a cover names: those of the whole series. */
export function mediaCoverLanguages(item: MediaItem): MediaLanguage[] {
  const own = MEDIA_LANGUAGES.filter((language) => item.coverMediaLanguages?.includes(language));
  return own.length ? own : languagesOf(mediaVariantsForLanguage(item));
}

/** The language to play an item in: the preferred one where the item has it, else the item's own choice. */
export function mediaLanguageForItem(
  item: MediaItem | undefined,
  preferred: string | undefined,
): MediaLanguage {
  const languages = resourceMediaLanguages(item);
  const wanted = [preferred, item?.preferredMediaLanguage].find(
    (language) => isMediaLanguage(language) && languages.includes(language),
  );
  return (wanted as MediaLanguage | undefined) ?? languages[0] ?? "BR";
}

/** The variants that have a language, all of them without one. */
export function mediaVariantsForLanguage(item: MediaItem | undefined, preferred?: string): MediaItem[] {
  if (!item) return [];
  const variants = item.variants?.length ? item.variants : [item];
  if (!preferred) return variants;
  return variants.filter((variant) => (resourceMediaLanguages(variant) as string[]).includes(preferred));
}

/** The levels that any of the variants has, from A1 to C2. */
export function levelsOf(variants: readonly MediaItem[]): string[] {
  return LEVELS.filter((level) => variants.some((variant) => variant.levels.includes(level)));
}

export function episodeCountOf(item: MediaItem): number {
  return Math.max(item.episodeCount, item.episodes.length);
}

/** A series as it looks to a learner of one language: cover, levels and episodes of the matching variants. */
export function mediaItemForLanguage(series: MediaItem, preferred?: string): MediaItem | undefined {
  if (!isMediaLanguage(preferred)) return preferred ? undefined : series;
  const variants = mediaVariantsForLanguage(series, preferred);
  const selected =
    variants.find((variant) => variant.id === series.id) ??
    variants.find((variant) => variant.coverURL) ??
    variants[0];
  if (!selected) return undefined;
  const levels = levelsOf(variants);
  return {
    ...selected,
    variants,
    coverMediaLanguages: mediaCoverLanguages(series),
    levels,
    level: levels.join(" · "),
    preferredMediaLanguage: preferred,
    episodeCount: variants.reduce((sum, variant) => sum + episodeCountOf(variant), 0),
  };
}
