import type { MediaLanguage } from "../shared/constants";
import { isMediaLanguage, mediaLanguageForItem, resourceMediaLanguages } from "./languages";
import type { LegacySubtitle, MediaEpisode, MediaItem, SubtitleTrack } from "./types";

/** What a caption file is known by. Every value is trimmed, an unknown one is empty. */
interface SubtitleEvidence {
  fileName: string;
  objectKey: string;
  url: string;
}

interface SubtitleFile extends SubtitleEvidence {
  language: MediaLanguage | undefined;
}

const EVIDENCE = ["fileName", "objectKey", "url"] as const;

function text(value: unknown): string {
  return typeof value === "string" ? value.trim() : "";
}

function evidenceOf(file: SubtitleTrack | LegacySubtitle): SubtitleEvidence {
  return { fileName: text(file.fileName), objectKey: text(file.objectKey), url: text(file.url) };
}

function exists(evidence: SubtitleEvidence): boolean {
  return EVIDENCE.some((name) => evidence[name] !== "");
}

function belongsTo(track: SubtitleTrack, episode: MediaEpisode): boolean {
  if (track.mediaType && episode.mediaType && track.mediaType !== episode.mediaType) return false;
  return (
    !Number.isInteger(episode.resourceEpisodeIndex) ||
    track.episodeIndex == null ||
    track.episodeIndex === episode.resourceEpisodeIndex
  );
}

/** One file per language, in the order of the tracks, and all that is known of any track. */
function trackFiles(episode: MediaEpisode): { files: SubtitleFile[]; evidence: SubtitleEvidence[] } {
  const files: SubtitleFile[] = [];
  const evidence: SubtitleEvidence[] = [];
  for (const track of episode.subtitleTracks ?? []) {
    if (!track || !isMediaLanguage(track.language) || !belongsTo(track, episode)) continue;
    const known = evidenceOf(track);
    if (!exists(known)) continue;
    evidence.push(known);
    const file = files.find((candidate) => candidate.language === track.language);
    if (!file) files.push({ language: track.language, ...known });
    else for (const name of EVIDENCE) file[name] ||= known[name];
  }
  return { files, evidence };
}

/** The language of a caption file that names none: Portuguese where declared, else the only declared language. */
export function inferredLegacyLanguage(
  accents: readonly string[],
  declared: readonly MediaLanguage[],
): MediaLanguage | undefined {
  const accent = accents.find((code) => (code === "BR" || code === "PT") && declared.includes(code));
  if (accent) return accent as MediaLanguage;
  if (declared.includes("BR")) return "BR";
  if (declared.includes("PT")) return "PT";
  return declared.length === 1 ? declared[0] : undefined;
}

function legacyFile(
  episode: MediaEpisode,
  item: MediaItem,
  declared: readonly MediaLanguage[],
): SubtitleFile | undefined {
  const fromResource = episode.legacySubtitleTrack !== undefined;
  const record: LegacySubtitle = fromResource
    ? (episode.legacySubtitleTrack ?? {})
    : { url: episode.subtitleURL };
  const evidence = evidenceOf(record);
  if (!exists(evidence)) return undefined;
  const known = [record.language, fromResource ? undefined : episode.subtitleSourceLanguage];
  return {
    language: known.find(isMediaLanguage) ?? inferredLegacyLanguage(item.accents ?? [], declared),
    ...evidence,
  };
}

/** Whether the older file is a track that is listed anyway. */
function mirrors(legacy: SubtitleFile, files: SubtitleFile[], evidence: SubtitleEvidence[]): boolean {
  if (legacy.language) return files.some((file) => file.language === legacy.language);
  return evidence.some((known) => EVIDENCE.some((name) => legacy[name] && legacy[name] === known[name]));
}

function isPortuguese(language: MediaLanguage | undefined): boolean {
  return language === "BR" || language === "PT";
}

function chooseFile(
  episode: MediaEpisode,
  item: MediaItem,
  language: MediaLanguage,
  strictSource: boolean,
): SubtitleFile | undefined {
  const declared = resourceMediaLanguages(item);
  // A caption is lent only among the languages that the resource declares.
  if (!strictSource && !declared.includes(language)) return undefined;

  const { files, evidence } = trackFiles(episode);
  const exact = files.find((file) => file.language === language);
  if (exact) return exact;

  const legacy = legacyFile(episode, item, declared);
  if (legacy?.language === language) return legacy;
  if (strictSource) return isPortuguese(language) && isPortuguese(legacy?.language) ? legacy : undefined;

  const candidates = legacy && !mirrors(legacy, files, evidence) ? [...files, legacy] : files;
  return candidates.length === 1 ? candidates[0] : undefined;
}

function identity(episode: MediaEpisode, file: SubtitleFile): string {
  const place = episode.id || `${episode.mediaType ?? "video"}:${episode.resourceEpisodeIndex ?? 0}`;
  const name = file.fileName || file.objectKey || file.url.split(/[?#]/, 1)[0];
  return [place, file.language ?? "unknown", name].join(":");
}

/**
 * A copy of the episode with the captions for a language. `preferred` falls back to the item's own language;
 * callers without a preference of their own pass the home's language filter. With `strictSource` no other
 * language's file is lent, except that an older Portuguese file serves both varieties.
 */
export function mediaEpisodeForLanguage(
  episode: MediaEpisode,
  item: MediaItem,
  preferred: string | undefined,
  strictSource = false,
): MediaEpisode {
  const language = isMediaLanguage(preferred) ? preferred : mediaLanguageForItem(item, preferred);
  const file = chooseFile(episode, item, language, strictSource);
  return {
    ...episode,
    subtitleURL: file?.url || undefined,
    subtitleLanguage: language,
    subtitleSourceLanguage: file?.language,
    subtitleSelectionIdentity: file && identity(episode, file),
    subtitleSelectionObjectKey: file?.objectKey || undefined,
    subtitleSelectionStatus: !file ? "absent" : file.url ? "ready" : "needsAccess",
  };
}
