import { isRecord } from "../shared/is-record";
import { readStore, removeStored, storeQuietly } from "../shell/storage";
import { canonicalRemoteImageURL, signedRemoteURLExpiry } from "./signed-urls";

const SIGNED_IMAGE_URL_STORE = "veltrana.signedImageURLs.v1";
const SIGNED_IMAGE_URL_LIMIT = 600;
const SIGNED_IMAGE_REFRESH_MARGIN_MS = 5 * 60_000;
const DEFAULT_IMAGE_VALIDITY_MS = 30 * 60_000;

interface RememberedImageURL {
  url: string;
  expiresAt: number;
  savedAt: number;
}

/**
 * Every catalog reply signs its images anew. By keeping one link per image for as long as it works, the web view
 * and the shell's cover cache find an image again instead of fetching and decoding it once more.
 */
let signedImageURLs = restoredImageURLs();
let writeBatchDepth = 0;
let writePending = false;

function restoredImageURLs(): Map<string, RememberedImageURL> {
  const stored = readStore<unknown>(SIGNED_IMAGE_URL_STORE, undefined);
  return new Map(isRecord(stored) ? (Object.entries(stored) as [string, RememberedImageURL][]) : []);
}

function persistSignedImageURLs(): void {
  if (writeBatchDepth > 0) {
    writePending = true;
    return;
  }
  const surplus = signedImageURLs.size - SIGNED_IMAGE_URL_LIMIT;
  if (surplus > 0) {
    const byAge = [...signedImageURLs].sort(([, a], [, b]) => (a?.savedAt ?? 0) - (b?.savedAt ?? 0));
    for (const [image] of byAge.slice(0, surplus)) signedImageURLs.delete(image);
  }
  storeQuietly(SIGNED_IMAGE_URL_STORE, Object.fromEntries(signedImageURLs));
}

/** Runs work that meets many covers; whatever it remembers is written to the device once, at its end. */
export function withSignedImageURLWriteBatch<T>(work: () => T): T {
  writeBatchDepth += 1;
  try {
    return work();
  } finally {
    writeBatchDepth -= 1;
    if (writeBatchDepth === 0 && writePending) {
      writePending = false;
      persistSignedImageURLs();
    }
  }
}

/** The link under which an image was last loaded while that link still works, else the given one. */
export function stableRemoteImageURL(value: string): string;
export function stableRemoteImageURL(value: string | null | undefined): string | undefined;
export function stableRemoteImageURL(value: string | null | undefined): string | undefined {
  const image = canonicalRemoteImageURL(value);
  if (!value || !image) return value ?? undefined;
  if (image === value && !/[?&](sign|q-sign-time)=/.test(value)) return value;

  const now = Date.now();
  const known = signedImageURLs.get(image);
  if (typeof known?.url === "string" && known.expiresAt > now + SIGNED_IMAGE_REFRESH_MARGIN_MS) {
    return known.url;
  }
  const expiresAt = signedRemoteURLExpiry(value, now) || now + DEFAULT_IMAGE_VALIDITY_MS;
  signedImageURLs.set(image, { url: value, expiresAt, savedAt: now });
  persistSignedImageURLs();
  return value;
}

/** The stable link to put into an image element; empty without an image. */
export function remoteImageSrc(value: string | null | undefined): string {
  return stableRemoteImageURL(value) ?? "";
}

export function clearSignedImageURLs(): void {
  signedImageURLs = new Map();
  removeStored(SIGNED_IMAGE_URL_STORE);
}
