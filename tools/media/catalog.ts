import { createHash } from "node:crypto";
import type { MediaResource, SubtitleTrack } from "../../app/media/types";
import type { Resource, Series } from "./dialogues";

/**
 * The sample catalog as it is stored, without signed links: the server adds them from the object keys.
 * An object key is "catalog/" and the path of the file below content/media/.
 */
const KEY_PREFIX = "catalog/";

/** The file below content/media/ that an object key names. */
export function fileOfKey(objectKey: string): string {
  if (!objectKey.startsWith(KEY_PREFIX)) throw new Error(`"${objectKey}" is no key of the catalog`);
  return objectKey.slice(KEY_PREFIX.length);
}

/** The folder of a resource's files below content/media/. */
export function folderOf(series: Series, resource: Resource): string {
  if (series.resources.length === 1) return series.slug;
  return `${series.slug}-${resource.season ?? resource.levels.join("-").toLowerCase()}`;
}

export const isPodcast = (resource: Resource): boolean => resource.category[0] === "Podcast";

function recordOf(series: Series, resource: Resource): MediaResource {
  const key = (name: string) => `${KEY_PREFIX}${folderOf(series, resource)}/${name}`;
  const podcast = isPodcast(resource);
  const titles = resource.episodes.map(({ title }) => title);
  const mediaKeys = titles.map((_, index) => key(`${index + 1}.${podcast ? "m4a" : "mp4"}`));
  const subtitleTracks = titles.flatMap((title, episodeIndex) =>
    resource.languages.map(
      (language): SubtitleTrack => ({
        mediaType: podcast ? "audio" : "video",
        episodeIndex,
        language,
        fileName: `${title}.vtt`,
        objectKey: key(`${episodeIndex + 1}.${language}.vtt`),
      }),
    ),
  );
  const [mainCategory, ...subcategories] = resource.category;
  const created = `${resource.created}T08:00:00.000Z`;
  return {
    id: resource.id,
    title: series.title,
    summary: series.summary,
    ownerID: createHash("sha256").update(`uploader ${series.uploader}`).digest("hex"),
    uploaderName: series.uploader,
    mainCategory,
    subcategories,
    levels: resource.levels,
    accents: resource.languages.filter((language) => language === "BR" || language === "PT"),
    mediaLanguages: resource.languages,
    isMultiSeason: resource.season !== undefined,
    seasonNumber: resource.season ?? null,
    createdAt: created,
    updatedAt: created,
    processingStatus: "ready",
    moderationStatus: "approved",
    isShared: true,
    coverObjectKey: key("cover.jpg"),
    // The page shows a file's name as the title of its episode.
    videoFileNames: podcast ? [] : titles,
    videoObjectKeys: podcast ? [] : mediaKeys,
    audioFileNames: podcast ? titles : [],
    audioObjectKeys: podcast ? mediaKeys : [],
    subtitleTracks,
  };
}

/** The records of all resources, newest first. */
export function catalogOf(allSeries: Series[]): MediaResource[] {
  return allSeries
    .flatMap((series) => series.resources.map((resource) => recordOf(series, resource)))
    .sort((a, b) => (b.createdAt ?? "").localeCompare(a.createdAt ?? ""));
}
