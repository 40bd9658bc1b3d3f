import { dropOldest } from "../shared/capped-map";
import { sha256Hex } from "../shared/sha256";
import { episode, replacesMark } from "./document";

/**
 * An episode favorite lives among the media favorites as a text that tells the episode's digest, when its star
 * was last tapped, and whether it was set or taken away. The mark of a star taken away stays, so that an older
 * "set" from another device loses to it.
 */
export interface EpisodeFavoriteMarker {
  key: string;
  time: number;
  selected: boolean;
  marker: string;
}

const PREFIX_LENGTH = "episode:v1:".length + 64 + ":".length;
const PREFIX_MEMORY = 2000;
const prefixes = new Map<string, string>();
const encoder = new TextEncoder();

/** What every marker of the episode begins with. */
export function episodeFavoritePrefix(itemID: string, episodeID: string): string {
  const length = (text: string) => encoder.encode(text).length;
  const text = `${length(itemID)}:${itemID}${length(episodeID)}:${episodeID}`;
  const known = prefixes.get(text);
  if (known) return known;
  const prefix = `episode:v1:${sha256Hex(text)}:`;
  prefixes.set(text, prefix);
  dropOldest(prefixes, PREFIX_MEMORY);
  return prefix;
}

export function parseEpisodeFavoriteMarker(value: string): EpisodeFavoriteMarker | undefined {
  const mark = episode(value);
  return mark && { ...mark, key: value.slice(0, PREFIX_LENGTH), marker: value };
}

/** The marker that counts for the episode with this prefix. */
export function winningEpisodeMarker(
  values: Iterable<string>,
  prefix: string,
): EpisodeFavoriteMarker | undefined {
  let kept: EpisodeFavoriteMarker | undefined;
  for (const value of values) {
    const mark = value.startsWith(prefix) ? parseEpisodeFavoriteMarker(value) : undefined;
    if (mark && (!kept || replacesMark(mark, kept))) kept = mark;
  }
  return kept;
}

/** The plain favorites as they stand, then one marker per episode. */
export function compactEpisodeFavoriteMarkers(values: Iterable<string>): Set<string> {
  const plain = new Set<string>();
  const marks = new Map<string, EpisodeFavoriteMarker>();
  for (const value of values) {
    const mark = parseEpisodeFavoriteMarker(value);
    const kept = mark && marks.get(mark.key);
    if (!mark) plain.add(value);
    else if (!kept || replacesMark(mark, kept)) marks.set(mark.key, mark);
  }
  for (const { marker } of marks.values()) plain.add(marker);
  return plain;
}

/** The marker after a tap on the star; its time always rises, also for two taps within one millisecond. */
export function nextEpisodeMarker(
  prefix: string,
  prior: EpisodeFavoriteMarker | undefined,
  now: number,
): string {
  return `${prefix}${Math.max(now, (prior?.time ?? 0) + 1)}:${prior?.selected ? 0 : 1}`;
}
