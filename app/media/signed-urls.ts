import { MEDIA_HOST, STORAGE_HOST_SUFFIX } from "../shell/settings";
import type { MediaResource, MediaType } from "./types";

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;

const CDN_SIGNATURE_TTL_MS = 12 * HOUR_MS;
/** How far a signing time may lie in the future: device clocks are not exact. */
export const SIGNED_URL_CLOCK_SKEW_MS = 5 * MINUTE_MS;
/** What a media link must have left so that playback can start with it and run to its end. */
export const MEDIA_URL_REFRESH_MARGIN_MS = 2 * HOUR_MS;

function parseURL(value: string): URL | undefined {
  try {
    return new URL(value);
  } catch {
    return undefined;
  }
}

function isMediaHost(url: URL): boolean {
  return url.hostname === MEDIA_HOST;
}

/** The identity of an image: the same for every signature that the server puts on it. */
export function canonicalRemoteImageURL(value: string | null | undefined): string | undefined {
  if (!value) return undefined;
  const url = parseURL(value);
  if (!url) return value;
  if (isMediaHost(url) || url.hostname.endsWith(STORAGE_HOST_SUFFIX)) {
    url.search = "";
    url.hash = "";
  }
  return url.toString();
}

/** Unix seconds as milliseconds, or 0 when they are no usable time or lie too far ahead of `now`. */
function signingTime(seconds: number, now: number): number {
  if (!Number.isSafeInteger(seconds) || seconds <= 0) return 0;
  return seconds * 1000 > now + SIGNED_URL_CLOCK_SKEW_MS ? 0 : seconds * 1000;
}

/**
 * When a link ends, in milliseconds: 0 for a link that must count as ended (unreadable, badly signed, or unsigned
 * on the media host), undefined for one that never ends.
 */
export function signedRemoteURLExpiry(value: string, now = Date.now()): number | undefined {
  const url = parseURL(value);
  if (!url) return 0;

  const sign = url.searchParams.get("sign");
  if (sign !== null) {
    const signedAt = signingTime(Number(/^(\d+)-/.exec(sign)?.[1] ?? 0), now);
    return signedAt && signedAt + CDN_SIGNATURE_TTL_MS;
  }

  const signTime = url.searchParams.get("q-sign-time");
  if (signTime !== null) {
    const [start = 0, end = 0] = signTime.split(";").map(Number);
    return signingTime(start, now) && Number.isSafeInteger(end) && end > start ? end * 1000 : 0;
  }

  return isMediaHost(url) ? 0 : undefined;
}

export function mediaURLIsFresh(value: string | null | undefined, now = Date.now()): boolean {
  if (!value) return false;
  const expiry = signedRemoteURLExpiry(value, now);
  return expiry === undefined || expiry > now + MEDIA_URL_REFRESH_MARGIN_MS;
}

function filled(list: unknown): string[] {
  return Array.isArray(list) ? list.filter(Boolean) : [];
}

export function resourceMediaURLs(resource: MediaResource): string[] {
  return [
    ...filled(resource.videoURLs),
    ...filled(resource.subtitleURLs),
    ...filled(resource.audioURLs),
    ...filled(resource.audioSubtitleURLs),
    ...filled(resource.subtitleTracks?.map((track) => track?.url)),
  ];
}

/** How many files a record has, whether or not their links are granted: stored records hold no links. */
export function declaredMediaCount(resource: MediaResource, type: MediaType): number {
  const lists =
    type === "video"
      ? [resource.videoFileNames, resource.videoObjectKeys, resource.baiduPaths]
      : [resource.audioFileNames, resource.audioObjectKeys, resource.baiduAudioPaths];
  return Math.max(...lists.map((list) => filled(list).length));
}

export function resourceMediaAccessIsComplete(resource: MediaResource): boolean {
  return (
    filled(resource.videoURLs).length >= declaredMediaCount(resource, "video") &&
    filled(resource.audioURLs).length >= declaredMediaCount(resource, "audio")
  );
}

/** Copies to keep on the device. Media links are left out: they grant access, and they end within hours. */
export function resourcesForLocalMediaCache(resources: MediaResource[] | undefined): MediaResource[] {
  return (resources ?? []).map((resource) => ({
    ...resource,
    videoURLs: [],
    subtitleURLs: [],
    audioURLs: [],
    audioSubtitleURLs: [],
    subtitleTracks: (resource.subtitleTracks ?? []).filter(Boolean).map(({ url: _url, ...track }) => track),
  }));
}
