/*
 * Gives the account side its access to the media catalog: finding and opening series, and reading
 * and changing the list of blocked uploaders. Both changes to that list end in the same step,
 * which stores it, syncs the word video index and starts a catalog refresh. Signing out empties
 * the account's lists and load marks in memory and clears its lists and owner in storage.
 */
import type { BlockedUser } from "../account/ports";
import type { Markup } from "../shell/html";
import { shell } from "../shell/state";
import { storeQuietly, storeText } from "../shell/storage";
import { mediaArt } from "./cards";
import { refreshMediaAfterWrite } from "./catalog-refresh";
import { openMedia } from "./detail-page";
import { wordVideosPort } from "./ports";
import { findMediaSeries, mediaItems } from "./series";
import { media, STORED } from "./state";

function blockedUsersChanged(): void {
  storeQuietly(STORED.blockedUsers, media.blockedUsers);
  wordVideosPort.syncWordVideoIndexCatalog();
  refreshMediaAfterWrite();
}

/** What favorites, the history and blocked uploaders need of the catalog. */
export const accountRequests = {
  findMediaSeries,
  firstSeriesCard(accepts: (id: string) => boolean): Markup | undefined {
    // Videos are searched before podcasts, and a series also counts when only one of its variants
    // is accepted.
    const series = [...mediaItems("video"), ...mediaItems("podcast")].find(
      ({ id, variants }) => accepts(id) || variants.some((variant) => accepts(variant.id)),
    );
    return series && mediaArt(series);
  },
  openMedia(seriesID: string, variantID?: string): void {
    openMedia(seriesID, variantID, undefined, media.activeMediaPage?.mediaLanguageContext);
  },
  blockedUsers: () => media.blockedUsers,
  blockUser(user: BlockedUser): void {
    media.blockedUsers.push(user);
    blockedUsersChanged();
  },
  unblockUser(id: string): void {
    media.blockedUsers = media.blockedUsers.filter((user) => user.id !== id);
    blockedUsersChanged();
  },
};

/** After a sign-out nothing of the account's own catalog stays, here or on the device. */
export function forgetAccountMedia(): void {
  // Does nothing while a session exists, so the session must be gone before this is called.
  if (shell.session) return;
  media.userResources = [];
  media.blockedUsers = [];
  media.mediaLoadedOwnerID = "";
  media.mediaLoadedGeneration = 0;
  media.updateRequestedResources = new Set();
  storeQuietly(STORED.userResources, []);
  storeQuietly(STORED.blockedUsers, []);
  storeText(STORED.loadedOwnerID, "");
}
