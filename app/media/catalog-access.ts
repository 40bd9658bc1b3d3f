import { accountID } from "../account/document";
import { hasSecureToken } from "../account/session-state";
import { accountGeneration } from "../shell/account-context";
import { shell } from "../shell/state";
import { storeText } from "../shell/storage";
import {
  MEDIA_URL_REFRESH_MARGIN_MS,
  resourceMediaAccessIsComplete,
  resourceMediaURLs,
  SIGNED_URL_CLOCK_SKEW_MS,
  signedRemoteURLExpiry,
} from "./signed-urls";
import { media, STORED } from "./state";
import type { MediaResource } from "./types";

export const MEDIA_CACHE_VERSION = 2;
const MEDIA_CACHE_MAX_AGE_MS = 4 * 60 * 60_000;

/**
 * Whose catalog is wanted now. Reading it asks the native shell for the sign-in token, so an operation that
 * needs it more than once reads it once and hands it on.
 */
export interface CatalogAccount {
  generation: number;
  authenticated: boolean;
  /** The signed-in account's ID, empty when signed out or not known yet. */
  ownerID: string;
  /** Under which the snapshot is stored; the same at the account's next sign-in. */
  snapshotContext: string;
  /** Changes at every sign-in and sign-out. */
  requestContext: string;
}

function canonicalMediaOwnerID(value: unknown): string {
  return accountID(value) ? value : "";
}

export function catalogAccount(): CatalogAccount {
  const generation = accountGeneration();
  const session = hasSecureToken() ? shell.session : undefined;
  const snapshotContext = session ? `authenticated:${session.email.trim().toLowerCase()}` : "anonymous";
  return {
    generation,
    authenticated: session !== undefined,
    ownerID: canonicalMediaOwnerID(session?.accountID),
    snapshotContext,
    requestContext: `${generation}|${snapshotContext}`,
  };
}

export const currentMediaRefreshContext = (): string => catalogAccount().snapshotContext;

/** The one owner that the records name: empty when none does, undefined when they disagree or one is invalid. */
export function privateResourceOwnerID(resources: readonly MediaResource[]): string | undefined {
  let owner = "";
  for (const resource of resources) {
    if (!resource.ownerID) continue;
    const next = canonicalMediaOwnerID(resource.ownerID);
    if (!next || (owner && next !== owner)) return undefined;
    owner = next;
  }
  return owner;
}

/** Whether the own resources in memory provably belong to the signed-in account. */
function privateMediaSnapshotMatches(account: CatalogAccount): boolean {
  if (!account.authenticated) return false;
  const listOwner = privateResourceOwnerID(media.userResources);
  if (listOwner === undefined) return false;
  const snapshotOwner = canonicalMediaOwnerID(media.mediaLoadedOwnerID);
  const loadedByThisSignIn = media.mediaLoadedGeneration === account.generation;

  if (!account.ownerID) {
    return loadedByThisSignIn && (!snapshotOwner || !listOwner || snapshotOwner === listOwner);
  }
  if (listOwner && listOwner !== account.ownerID) return false;
  if (snapshotOwner) return snapshotOwner === account.ownerID;
  if (!loadedByThisSignIn) return false;
  // The session has learnt its account ID only after the load: the snapshot is its own.
  media.mediaLoadedOwnerID = account.ownerID;
  storeText(STORED.loadedOwnerID, account.ownerID);
  return true;
}

function hasSuccessfulSnapshot(account: CatalogAccount): boolean {
  return (
    media.mediaCacheVersion === MEDIA_CACHE_VERSION &&
    Number.isFinite(media.mediaLoadedAt) &&
    media.mediaLoadedAt > 0 &&
    media.mediaLoadedContext === account.snapshotContext
  );
}

/** While this holds, the catalog is shown from memory, never as a spinner or a failure. */
export function mediaCatalogHasUsableCache(account = catalogAccount()): boolean {
  return media.sharedResources.length > 0 || media.userResources.length > 0 || hasSuccessfulSnapshot(account);
}

export function myResourceCatalogHasUsableSnapshot(account = catalogAccount()): boolean {
  return account.authenticated && hasSuccessfulSnapshot(account) && privateMediaSnapshotMatches(account);
}

/** The signed-in learner's own resources. Every screen reads them here, never from the state itself. */
export function currentUserResources(account = catalogAccount()): MediaResource[] {
  return myResourceCatalogHasUsableSnapshot(account) ? media.userResources : [];
}

function lastLoadFailed(account: CatalogAccount): boolean {
  return media.mediaLoadError !== "" && media.mediaLoadErrorContext === account.requestContext;
}

export function mediaCatalogLoadFailed(account = catalogAccount()): boolean {
  return lastLoadFailed(account) && !mediaCatalogHasUsableCache(account);
}

export function myResourceCatalogLoadFailed(account = catalogAccount()): boolean {
  return lastLoadFailed(account) && !myResourceCatalogHasUsableSnapshot(account);
}

/** The last positive answer, with everything that it depended on. */
let freshness:
  | {
      shared: WeakRef<MediaResource[]>;
      own: WeakRef<MediaResource[]>;
      requestContext: string;
      loadedAt: number;
      checkedAt: number;
      validUntil: number;
    }
  | undefined;

/** When the first of the links comes too close to its end, or 0 when one already has. */
function accessValidUntil(resources: Iterable<MediaResource>, limit: number, now: number): number {
  let validUntil = limit;
  for (const resource of resources) {
    for (const url of resourceMediaURLs(resource)) {
      const expiry = signedRemoteURLExpiry(url, now);
      if (expiry === undefined) continue;
      if (expiry <= now + MEDIA_URL_REFRESH_MARGIN_MS) return 0;
      validUntil = Math.min(validUntil, expiry - MEDIA_URL_REFRESH_MARGIN_MS);
    }
  }
  return validUntil;
}

/**
 * Whether the lists in memory are good to play from without a request. Every tab change asks, so a positive
 * answer is remembered until the first moment at which it could change.
 */
export function cachedMediaAccessIsFresh(now = Date.now(), account = catalogAccount()): boolean {
  const age = now - media.mediaLoadedAt;
  if (!hasSuccessfulSnapshot(account) || age < -SIGNED_URL_CLOCK_SKEW_MS || age >= MEDIA_CACHE_MAX_AGE_MS) {
    return false;
  }
  if (account.authenticated && !privateMediaSnapshotMatches(account)) return false;

  if (
    freshness?.shared.deref() === media.sharedResources &&
    freshness.own.deref() === media.userResources &&
    freshness.requestContext === account.requestContext &&
    freshness.loadedAt === media.mediaLoadedAt &&
    now >= freshness.checkedAt &&
    now < freshness.validUntil
  ) {
    return true;
  }

  const resources = [...media.sharedResources, ...currentUserResources(account)];
  const validUntil = accessValidUntil(resources, media.mediaLoadedAt + MEDIA_CACHE_MAX_AGE_MS, now);
  const accessMissing = (resource: MediaResource) =>
    resource.processingStatus === "ready" && !resourceMediaAccessIsComplete(resource);
  if (validUntil === 0 || (account.authenticated && resources.some(accessMissing))) return false;

  freshness = {
    shared: new WeakRef(media.sharedResources),
    own: new WeakRef(media.userResources),
    requestContext: account.requestContext,
    loadedAt: media.mediaLoadedAt,
    checkedAt: now,
    validUntil,
  };
  return true;
}
