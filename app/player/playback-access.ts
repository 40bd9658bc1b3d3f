import { media } from "../media/state";
import type { MediaResource, PlaybackSelection } from "../media/types";
import { api } from "../shell/api";
import { playbackSelectionFromResource, wordVideoResourceMetadataEqual } from "./playback-selection";
import { wordVideosPort } from "./ports";

/**
 * Asks the server for fresh links and builds the selection from its answer. The fresh record also goes into the
 * catalog, unless `requestIsCurrent` says that nobody waits any more.
 */
export async function refreshPlaybackSelection(
  resourceID: string,
  seriesID: string,
  index: number | string,
  episodeID: string | undefined,
  requestIsCurrent?: () => boolean,
): Promise<PlaybackSelection | undefined> {
  const { resource } = await api<{ resource?: MediaResource }>(
    `api/native/resources/${encodeURIComponent(resourceID)}/playback-access`,
    { auth: true },
  );
  if (requestIsCurrent && !requestIsCurrent()) return undefined;
  const selection = playbackSelectionFromResource(resource, seriesID, index, episodeID);
  if (resource) mergeFreshPlaybackResource(resource);
  return selection;
}

function withFreshResource(list: MediaResource[], fresh: MediaResource): MediaResource[] {
  const place = list.findIndex((entry) => String(entry.id) === String(fresh.id));
  return place < 0 ? list : [...list.slice(0, place), fresh, ...list.slice(place + 1)];
}

/** Lists are replaced whole: everything built from the catalog notices a change by the list's identity. */
export function mergeFreshPlaybackResource(fresh: MediaResource): void {
  if (!fresh.id) return;
  const before = media.sharedResources;
  const after = withFreshResource(before, fresh);
  media.userResources = withFreshResource(media.userResources, fresh);
  if (after === before) return;
  media.sharedResources = after;
  const old = before.find((entry) => String(entry.id) === String(fresh.id));
  wordVideosPort.sharedCatalogReplaced(before, after, wordVideoResourceMetadataEqual(old, fresh));
}
