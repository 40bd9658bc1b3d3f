import { dropOldest } from "../shared/capped-map";
import { type AndroidBridge, NATIVE } from "../shell/native";
import { OFFLINE_COVER_HOST } from "../shell/settings";
import { stableRemoteImageURL } from "./signed-images";
import { canonicalRemoteImageURL } from "./signed-urls";

const COVER_IMAGE_URL_MEMO_LIMIT = 512;
export const HERO_COVER_EDGE = 1080;
export const DETAIL_COVER_EDGE = 1280;

/** The shell's answers, the oldest first. Asking it crosses into the shell, and a tab has hundreds of covers. */
const coverImageURLMemo = new Map<string, string>();

const offlineCover = new RegExp(
  `^https://${OFFLINE_COVER_HOST.replaceAll(".", "\\.")}/[0-9a-f]{64}/[0-9a-f]{64}/cover$`,
);

/** Covers of downloaded videos come from the device; they are neither signed nor proxied. */
function isOfflineCover(value: unknown): value is string {
  return typeof value === "string" && offlineCover.test(value);
}

/** The shell's address for an image, or undefined when it has no such operation or fails. */
function proxied(key: string, url: string, ask: () => string | undefined): string | undefined {
  const known = coverImageURLMemo.get(key);
  if (known !== undefined) return known;
  let answer: string;
  try {
    answer = ask() || url;
  } catch {
    return undefined;
  }
  coverImageURLMemo.set(key, answer);
  dropOldest(coverImageURLMemo, COVER_IMAGE_URL_MEMO_LIMIT);
  return answer;
}

/** The address to load a cover from at full size; empty without a cover. The `html` template escapes it. */
export function remoteCoverImageSrc(
  value: string | null | undefined,
  bridge: AndroidBridge | undefined = NATIVE,
): string {
  if (isOfflineCover(value)) return value;
  const url = stableRemoteImageURL(value);
  if (!url) return "";
  if (!bridge?.coverImageURL) return url;
  return proxied(url, url, () => bridge.coverImageURL?.(url)) ?? url;
}

/** The address to load a cover from as a thumbnail with the given edge in pixels; empty without a cover. */
export function remoteCoverThumbnailImageSrc(
  value: string | null | undefined,
  edge: number,
  bridge: AndroidBridge | undefined = NATIVE,
): string {
  if (isOfflineCover(value)) return value;
  const url = stableRemoteImageURL(value);
  if (!url) return "";
  const thumbnail =
    bridge?.coverThumbnailURL &&
    proxied(`thumb:${edge}:${url}`, url, () => bridge.coverThumbnailURL?.(url, edge));
  return thumbnail || remoteCoverImageSrc(value, bridge);
}

/** Names a cover in one rendition, whatever its link looks like today. */
export function coverKey(value: string, rendition: string): string {
  return `${canonicalRemoteImageURL(value) ?? value}|${rendition}`;
}

/** To be called together with the shell's `clearCoverImageCache`, which changes the addresses it hands out. */
export function clearCoverSources(): void {
  coverImageURLMemo.clear();
}

/** Told with every layout: asking for the width in the middle of a rebuild would cost one more. */
let pageWidth = 0;
if (typeof ResizeObserver === "function") {
  new ResizeObserver(([page]) => {
    pageWidth = page?.contentRect.width ?? 0;
  }).observe(document.documentElement);
}

/** The thumbnail size for a card, computed from the grid's rules: measuring elements would cost a layout. */
export function mediaCoverThumbnailEdge(hero = false): number {
  if (hero) return HERO_COVER_EDGE;
  const width = pageWidth || document.documentElement.clientWidth || window.innerWidth || 360;
  const columns = width >= 650 ? 3 : 2;
  const inset = width >= 650 ? 56 : width <= 390 ? 24 : 32;
  const gap = width <= 390 ? 9 : 12;
  const card = (Math.min(820, width) - inset - gap * (columns - 1)) / columns;
  const pixels = Math.ceil(card * Math.min(3, Math.max(1, window.devicePixelRatio || 1)));
  return [640, 1080].find((edge) => pixels <= edge) ?? 1280;
}
