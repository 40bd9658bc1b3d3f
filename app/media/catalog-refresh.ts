import type { BlockedUser } from "../account/ports";
import { accountContext, currentAccountContext } from "../shell/account-context";
import { ApiError, api } from "../shell/api";
import { failureText } from "../shell/failure-text";
import { tr } from "../shell/i18n";
import { definePort } from "../shell/ports";
import { shell } from "../shell/state";
import { removeStored, storeQuietly, storeText } from "../shell/storage";
import { showToast } from "../shell/toast";
import {
  type CatalogAccount,
  cachedMediaAccessIsFresh,
  catalogAccount,
  MEDIA_CACHE_VERSION,
  mediaCatalogHasUsableCache,
  privateResourceOwnerID,
} from "./catalog-access";
import { wordVideosPort } from "./ports";
import { resourcesForLocalMediaCache } from "./signed-urls";
import { media, STORED } from "./state";
import type { MediaResource } from "./types";

const MEDIA_CATALOG_RETRY_DELAYS_MS = [1000, 3000, 10_000];

export function isCatalogTab(tab: string): boolean {
  return tab === "video" || tab === "podcast" || tab === "resources";
}

/** The screens that show the catalog. */
export const catalogScreens = definePort({
  /** Whether the learner looks at a catalog page right now: only then is a failed load tried again. */
  areVisible: (): boolean => false,
  /** A load began and there is nothing to show meanwhile. */
  showLoading: (): void => {},
  /** A load ended, well or badly. */
  showResult: (): void => {},
});

interface Items<T> {
  items?: T[];
}

interface CatalogReply {
  shared: MediaResource[];
  own: MediaResource[];
  blocked: BlockedUser[];
}

/** What a load captured at its start. A reply counts only while all of it still holds. */
interface Refresh {
  id: number;
  account: CatalogAccount;
  mutation: number;
}

/** Whether the learner asked for the running load, or joined it, and is told when it fails. */
let outcomeIsAwaited = false;

function isLatest(refresh: Refresh): boolean {
  return refresh.id === media.mediaRefreshRequestID;
}

function isCurrent(refresh: Refresh): boolean {
  return (
    isLatest(refresh) &&
    refresh.mutation === media.mediaCatalogMutationGeneration &&
    refresh.account.requestContext === catalogAccount().requestContext
  );
}

async function requestCatalog({ authenticated }: CatalogAccount): Promise<CatalogReply> {
  const none = Promise.resolve({ items: [] });
  const [shared, own, blocked] = await Promise.all([
    api<Items<MediaResource>>("api/native/shared-resources", { auth: authenticated }),
    authenticated ? api<Items<MediaResource>>("api/native/resources", { auth: true }) : none,
    authenticated
      ? api<Items<BlockedUser>>("api/native/blocked-users", { auth: true }).catch(() => undefined)
      : none,
  ]);
  return {
    shared: shared?.items ?? [],
    own: own?.items ?? [],
    // Without an answer the uploaders that are blocked stay blocked.
    blocked: blocked ? (blocked.items ?? []) : media.blockedUsers,
  };
}

/** The owner to store with the own resources. Refuses another account's list. */
function verifiedOwner(own: MediaResource[], account: CatalogAccount): string {
  if (!account.authenticated) return "";
  const listOwner = privateResourceOwnerID(own);
  if (listOwner === undefined || (listOwner && account.ownerID && listOwner !== account.ownerID)) {
    throw new ApiError(
      tr(
        "账户资源验证失败，请重试。",
        "Account resources could not be verified. Try again.",
        "Não foi possível verificar os recursos da conta. Tente novamente.",
      ),
      409,
    );
  }
  return account.ownerID || listOwner;
}

function storeSnapshot(): void {
  storeText(STORED.loadedAt, String(media.mediaLoadedAt));
  storeText(STORED.cacheVersion, String(media.mediaCacheVersion));
  storeText(STORED.loadedContext, media.mediaLoadedContext);
  storeText(STORED.loadedOwnerID, media.mediaLoadedOwnerID);
  const stored =
    storeQuietly(STORED.sharedResources, resourcesForLocalMediaCache(media.sharedResources)) &&
    storeQuietly(STORED.userResources, resourcesForLocalMediaCache(media.userResources)) &&
    storeQuietly(STORED.blockedUsers, media.blockedUsers);
  // A full store keeps older lists. Without a load time they are shown at the next start, but not trusted.
  if (!stored) removeStored(STORED.loadedAt);
}

function applyCatalog({ shared, own, blocked }: CatalogReply, account: CatalogAccount): void {
  const owner = verifiedOwner(own, account);
  media.sharedResources = shared;
  media.userResources = own;
  media.blockedUsers = blocked;
  media.mediaLoadedAt = Date.now();
  media.mediaCacheVersion = MEDIA_CACHE_VERSION;
  media.mediaLoadedContext = account.snapshotContext;
  media.mediaLoadedOwnerID = owner;
  media.mediaLoadedGeneration = account.generation;
  storeSnapshot();
  media.mediaLoadError = "";
  media.mediaLoadErrorContext = "";
  clearMediaCatalogRetry();
  wordVideosPort.syncWordVideoIndexCatalog();
}

function errorMessage(error: unknown): string {
  return (
    failureText(error).trim() ||
    tr(
      "网络连接暂时不可用，请重试。",
      "The network is temporarily unavailable. Try again.",
      "A rede está temporariamente indisponível. Tente novamente.",
    )
  );
}

/** Whether the server was out of reach rather than unwilling. */
function isRetryable(error: unknown): boolean {
  const status = error instanceof ApiError ? error.status : 0;
  return [0, 502, 503, 504].includes(status);
}

async function load(refresh: Refresh): Promise<boolean> {
  const { account } = refresh;
  try {
    const reply = await requestCatalog(account);
    if (!isCurrent(refresh)) return false;
    applyCatalog(reply, account);
    return true;
  } catch (error) {
    if (!isCurrent(refresh)) return false;
    media.mediaLoadError = errorMessage(error);
    media.mediaLoadErrorContext = account.requestContext;
    if (outcomeIsAwaited) showToast(media.mediaLoadError);
    if (isRetryable(error) && !mediaCatalogHasUsableCache(account)) scheduleMediaCatalogRetry(account);
    return false;
  } finally {
    if (isLatest(refresh)) {
      media.loadingMedia = false;
      media.mediaRefreshPromise = undefined;
      media.mediaRefreshContext = "";
      wordVideosPort.scheduleWordVideoIndexCatalog();
      catalogScreens.showResult();
    }
  }
}

/**
 * Brings the catalog up to date; with `force` also when what is in memory would still do. Resolves true when the
 * lists are good, false when the load failed or was overtaken, and never fails.
 */
export function refreshMedia(force = false): Promise<boolean> {
  const account = catalogAccount();
  if (force) clearMediaCatalogRetry();
  else if (media.mediaRetryTimer !== undefined) {
    clearMediaCatalogRetry(media.mediaRetryContext !== account.requestContext);
  }

  const usable = mediaCatalogHasUsableCache(account);
  if (!force && usable && cachedMediaAccessIsFresh(Date.now(), account)) {
    media.mediaLoadError = "";
    media.mediaLoadErrorContext = "";
    clearMediaCatalogRetry();
    wordVideosPort.scheduleWordVideoIndexCatalog();
    return Promise.resolve(true);
  }
  if (media.mediaRefreshPromise && media.mediaRefreshContext === account.requestContext) {
    outcomeIsAwaited ||= force;
    return media.mediaRefreshPromise;
  }

  outcomeIsAwaited = force;
  media.mediaRefreshRequestID += 1;
  media.mediaRefreshContext = account.requestContext;
  media.loadingMedia = true;
  media.mediaLoadError = "";
  media.mediaLoadErrorContext = account.requestContext;
  if (!usable) catalogScreens.showLoading();
  media.mediaRefreshPromise = load({
    id: media.mediaRefreshRequestID,
    account,
    mutation: media.mediaCatalogMutationGeneration,
  });
  return media.mediaRefreshPromise;
}

/**
 * Loads the catalog after the learner changed it on the server. A reply that was asked for before the change would
 * undo it on the screen, so a running load is let go first.
 */
export async function refreshMediaAfterWrite(): Promise<boolean> {
  media.mediaCatalogMutationGeneration += 1;
  await media.mediaRefreshPromise;
  return refreshMedia(true);
}

export function clearMediaCatalogRetry(resetAttempt = true): void {
  clearTimeout(media.mediaRetryTimer);
  media.mediaRetryTimer = undefined;
  media.mediaRetryContext = "";
  media.mediaRetryToken += 1;
  if (resetAttempt) media.mediaRetryAttempt = 0;
}

/** Whether a retry still makes sense: somebody waits for the catalog, and there is nothing to show. */
function retryIsWanted(requestContext: string): boolean {
  const account = catalogAccount();
  return (
    account.requestContext === requestContext &&
    catalogScreens.areVisible() &&
    !mediaCatalogHasUsableCache(account)
  );
}

function scheduleMediaCatalogRetry({ requestContext }: CatalogAccount): void {
  if (media.mediaRetryTimer !== undefined) return;
  if (!retryIsWanted(requestContext)) {
    clearMediaCatalogRetry();
    return;
  }
  const delay = MEDIA_CATALOG_RETRY_DELAYS_MS[media.mediaRetryAttempt];
  if (delay === undefined) return;
  media.mediaRetryToken += 1;
  media.mediaRetryAttempt += 1;
  media.mediaRetryContext = requestContext;
  const token = media.mediaRetryToken;
  media.mediaRetryTimer = setTimeout(() => {
    if (token !== media.mediaRetryToken) return;
    media.mediaRetryTimer = undefined;
    if (!retryIsWanted(requestContext)) {
      clearMediaCatalogRetry();
      return;
    }
    media.mediaRetryContext = "";
    refreshMedia();
  }, delay);
}

let navigationFrame = 0;
let navigationTimer: ReturnType<typeof setTimeout> | undefined;

/** Looks after the catalog once the newly chosen tab has been painted. Only the last of quick taps counts. */
export function scheduleNavigationMediaRefresh(): void {
  cancelAnimationFrame(navigationFrame);
  clearTimeout(navigationTimer);
  const { tab } = shell;
  if (!isCatalogTab(tab)) return;
  const context = accountContext();
  navigationFrame = requestAnimationFrame(() => {
    navigationTimer = setTimeout(() => {
      if (shell.tab === tab && currentAccountContext(context)) refreshMedia();
    });
  });
}
