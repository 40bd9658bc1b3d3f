import type { BlockedUser } from "../account/ports";
import { accountGeneration } from "../shell/account-context";
import { $$ } from "../shell/dom";
import { blockedUploadersKey } from "./series";
import { canonicalRemoteImageURL } from "./signed-urls";
import { media } from "./state";
import type { MediaResource } from "./types";

/**
 * Keeps the decoded pictures of a screen while its markup is rebuilt. New markup brings empty image elements; a
 * picture that was painted takes the place of its empty twin, so it stays painted instead of flashing.
 */

const MEDIA_COVER_MEMORY_LIMIT = 120;
const MEDIA_COVER_MEMORY_BYTES = 48 * 1024 * 1024;
const MEDIA_COVER_MEMORY_PER_KEY = 2;

/** What a new element says about its picture. The picture's own address stays: it is loaded already. */
const SLOT_ATTRIBUTES = [
  "alt",
  "decoding",
  "loading",
  "fetchpriority",
  "data-cover-key",
  "data-image-original",
  "width",
  "height",
  "class",
];

/** For whose catalog the pool was filled. */
const scope = {
  generation: 0,
  shared: undefined as MediaResource[] | undefined,
  mine: undefined as MediaResource[] | undefined,
  blocked: undefined as BlockedUser[] | undefined,
  blockedKey: "",
  /** Learnt when the first picture asks: reading thousands of links would hold up the first page. */
  covers: undefined as Set<string> | undefined,
};

function scopeIsCurrent(): boolean {
  return (
    scope.generation === accountGeneration() &&
    scope.shared === media.sharedResources &&
    scope.mine === media.userResources &&
    scope.blocked === media.blockedUsers
  );
}

function catalogCovers(): Set<string> {
  scope.covers ??= new Set(
    [...(scope.shared ?? []), ...(scope.mine ?? [])].flatMap(
      (resource) => canonicalRemoteImageURL(resource.coverURL) ?? [],
    ),
  );
  return scope.covers;
}

/** Word pictures don't belong to the catalog; they stay whatever it holds. */
export function decodedMediaCoverIsAllowed(key: string): boolean {
  return key.startsWith("vocabulary-") || catalogCovers().has(key.slice(0, key.lastIndexOf("|")));
}

/**
 * Brings the pool in line with account and catalog. False when it belonged to somebody else, or when uploaders were
 * blocked or unblocked: then the page that goes away leaves nothing behind, and the next one starts afresh.
 */
function synchronizeScope(): boolean {
  if (scopeIsCurrent()) return true;
  const generation = accountGeneration();
  const blockedKey = blockedUploadersKey();
  const sameViewer = scope.generation === generation && scope.blockedKey === blockedKey;

  scope.generation = generation;
  scope.shared = media.sharedResources;
  scope.mine = media.userResources;
  scope.blocked = media.blockedUsers;
  scope.blockedKey = blockedKey;
  scope.covers = undefined;

  if (!sameViewer) media.mediaCoverCache.clear();
  for (const key of media.mediaCoverCache.keys()) {
    if (!decodedMediaCoverIsAllowed(key)) media.mediaCoverCache.delete(key);
  }
  return sameViewer;
}

function decodedBytes(image: HTMLImageElement): number {
  return image.naturalWidth * image.naturalHeight * 4;
}

export function isDecoded(image: HTMLImageElement): boolean {
  return image.complete && image.naturalWidth > 0;
}

/** Drops the oldest pictures until the pool is within its bounds. */
function trimPool(): void {
  const pool = media.mediaCoverCache;
  let count = 0;
  let bytes = 0;
  for (const images of pool.values()) {
    count += images.length;
    for (const image of images) bytes += decodedBytes(image);
  }
  for (const [key, images] of pool) {
    while (images.length && (count > MEDIA_COVER_MEMORY_LIMIT || bytes > MEDIA_COVER_MEMORY_BYTES)) {
      const oldest = images.shift() as HTMLImageElement;
      count -= 1;
      bytes -= decodedBytes(oldest);
    }
    if (images.length) return;
    pool.delete(key);
  }
}

/** Puts pictures aside. Those that come last are the last to be dropped. */
export function rememberDecodedMediaCovers(images: readonly HTMLImageElement[]): void {
  if (!scopeIsCurrent()) return;
  const pool = media.mediaCoverCache;
  for (const image of images) {
    const key = image.dataset.coverKey;
    if (!key || !decodedMediaCoverIsAllowed(key) || !isDecoded(image)) continue;
    // A picture that still hangs in a discarded page would keep that whole page in memory.
    if (!image.isConnected) image.remove();
    const known = pool.get(key) ?? [];
    if (!known.includes(image)) known.push(image);
    pool.delete(key);
    pool.set(key, known.slice(-MEDIA_COVER_MEMORY_PER_KEY));
  }
  trimPool();
}

/** 2 for a picture in view, 1 within one screen of it, 0 further away. */
function nearness(image: HTMLImageElement, height: number): number {
  if (!height) return 1;
  const { top, bottom } = image.getBoundingClientRect();
  if (bottom >= 0 && top <= height) return 2;
  return bottom >= -height && top <= 2 * height ? 1 : 0;
}

/** Before a rebuild: puts the painted pictures of a page aside, the visible ones last. */
export function captureDecodedMediaCovers(root: Element | undefined): void {
  if (!root || !synchronizeScope()) return;
  const height = Math.max(window.innerHeight, document.documentElement.clientHeight);
  const images = $$<HTMLImageElement>("img[data-cover-key]", root)
    .filter(isDecoded)
    .map((image) => ({ image, near: nearness(image, height) }))
    .sort((a, b) => a.near - b.near);
  rememberDecodedMediaCovers(images.map(({ image }) => image));
}

export function takeDecodedMediaCover(key: string): HTMLImageElement | undefined {
  const images = media.mediaCoverCache.get(key);
  const newest = images?.pop();
  if (!images?.length) media.mediaCoverCache.delete(key);
  return newest;
}

/** Pictures that the rebuild kept in their place are not free to go anywhere else. */
function releaseImagesInUse(): Set<HTMLImageElement> {
  const inUse = new Set<HTMLImageElement>();
  for (const [key, images] of media.mediaCoverCache) {
    const free = images.filter((image) => {
      if (image.isConnected) inUse.add(image);
      else image.remove();
      return !image.isConnected;
    });
    if (free.length) media.mediaCoverCache.set(key, free);
    else media.mediaCoverCache.delete(key);
  }
  return inUse;
}

function takePlace(image: HTMLImageElement, slot: HTMLImageElement): void {
  for (const name of SLOT_ATTRIBUTES) {
    const value = slot.getAttribute(name);
    if (value === null) image.removeAttribute(name);
    else image.setAttribute(name, value);
  }
  slot.replaceWith(image);
}

/** After a rebuild: puts the painted pictures in place of the new, still empty ones. */
export function restoreDecodedMediaCovers(root: Element | DocumentFragment | undefined): void {
  if (!root || !synchronizeScope()) return;
  const inUse = releaseImagesInUse();
  for (const slot of root.querySelectorAll<HTMLImageElement>("img[data-cover-key]")) {
    if (inUse.has(slot)) continue;
    const image = takeDecodedMediaCover(slot.dataset.coverKey ?? "");
    if (image) takePlace(image, slot);
  }
}
