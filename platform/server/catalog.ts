/*
 * Serves media records from two sources: those in the store, which can change, and the samples,
 * read once at the start. Routes filter the joined list by who asks, then replace object keys with
 * freshly signed links just before replying, so that expiring links are not stored. Blocks and
 * update requests are written to the same stored section, and deleting an account removes its
 * resources, requests and block list from it.
 */
import { readFileSync } from "node:fs";
import type { BlockedUser } from "../../app/account/ports";
import type { MediaResource } from "../../app/media/types";
import type { Account } from "./accounts";
import { contentReports } from "./accounts-reports";
import type { Platform } from "./platform";
import { readRecord, refuse, textOf } from "./replies";

/**
 * Relative to the working directory, so the server has to be started from the folder that contains
 * it.
 */
const CONTENT_FOLDER = "content/media";

/** What learners add to the catalog and do with it. The sample media of the repository are not kept here. */
interface CatalogSection {
  resources: MediaResource[];
  /** By the ID of the account that blocks. */
  blockedUsers: Record<string, BlockedUser[]>;
  updateRequests: { resourceID: string; resourceType: string; accountID: string; requestedAt: string }[];
}

export function catalogSection(store: Platform["store"]): CatalogSection {
  return store.section<CatalogSection>("catalog", { resources: [], blockedUsers: {}, updateRequests: [] });
}

/** Videos and podcasts: the public catalog, a learner's own resources, and the links to play them. */
export function registerCatalog(platform: Platform): void {
  const { app, store, files, clock, accounts, findSession, requireSession } = platform;
  const section = catalogSection(store);
  const reports = contentReports(store);
  // Read while the routes are registered: a missing or malformed file stops the start, and an edit
  // shows only after a restart.
  const samples = JSON.parse(readFileSync(`${CONTENT_FOLDER}/catalog.json`, "utf8")) as MediaResource[];
  // A key such as "catalog/padaria/1.mp4" is now read from content/media/padaria/1.mp4, and upload
  // links for keys under "catalog/" are refused.
  files.mount("catalog", CONTENT_FOLDER);

  accounts.onDelete(({ id }) => {
    // The lists are replaced, not changed in place, so other code must read them through `section`
    // each time and not hold on to an array.
    section.resources = section.resources.filter((resource) => resource.ownerID !== id);
    section.updateRequests = section.updateRequests.filter((request) => request.accountID !== id);
    delete section.blockedUsers[id];
  });

  // Both are needed: a shared resource stays hidden until it is approved.
  const isPublic = (resource: MediaResource) =>
    resource.isShared === true && resource.moderationStatus === "approved";
  // Stored resources come first, so `find` prefers one over a sample with the same ID.
  const all = () => [...section.resources, ...samples];
  const blockedBy = (account: Account) => section.blockedUsers[account.id] ?? [];

  // An empty key gives an empty link, so positions still match: ["a.mp4", ""] becomes [link, ""].
  // No list gives an empty one.
  const signed = (keys: readonly string[] | undefined) =>
    (keys ?? []).map((key) => (key ? files.signURL(key) : ""));

  /** The record with links that work for the next hours. */
  function withLinks(resource: MediaResource): MediaResource {
    // A cover or track without a key keeps the address it has, while the four URL lists are always
    // rebuilt from their keys.
    return {
      ...resource,
      coverURL: resource.coverObjectKey ? files.signURL(resource.coverObjectKey) : resource.coverURL,
      videoURLs: signed(resource.videoObjectKeys),
      subtitleURLs: signed(resource.subtitleObjectKeys),
      audioURLs: signed(resource.audioObjectKeys),
      audioSubtitleURLs: signed(resource.audioSubtitleObjectKeys),
      subtitleTracks: resource.subtitleTracks?.map((track) =>
        track.objectKey ? { ...track, url: files.signURL(track.objectKey) } : track,
      ),
    };
  }

  app.get("/api/native/shared-resources", (c) => {
    const account = findSession(c);
    // A report hides the resource only from the account that made it. A guest has no account ID to
    // match, so nothing is hidden.
    const reported = new Set(
      reports.items.filter((report) => report.accountID === account?.id).map((report) => report.resourceID),
    );
    const items = all().filter((resource) => isPublic(resource) && !reported.has(resource.id));
    return c.json({ items: items.map(withLinks) });
  });

  app.get("/api/native/resources", (c) => {
    const account = requireSession(c);
    return c.json({
      items: all()
        .filter((resource) => resource.ownerID === account.id)
        .map(withLinks),
    });
  });

  // Guests may play what everybody may see.
  app.get("/api/native/resources/:id/playback-access", (c) => {
    const account = findSession(c);
    const resource = all().find((candidate) => candidate.id === c.req.param("id"));
    // What isn't public plays only for its owner and for any role other than learner.
    const mayPlay =
      resource &&
      (isPublic(resource) || (account && (account.role !== "learner" || account.id === resource.ownerID)));
    // An unknown ID and a forbidden one get the same answer, so a guest can't find out that a
    // private resource exists.
    if (!mayPlay) refuse(404, "This content is no longer available");
    return c.json({ resource: withLinks(resource) });
  });

  app.get("/api/native/blocked-users", (c) => c.json({ items: blockedBy(requireSession(c)) }));

  app.post("/api/native/blocked-users", async (c) => {
    const account = requireSession(c);
    const id = textOf(await readRecord(c), "ownerID");
    // An uploader is known only by a resource, so an account that owns none can't be blocked. The
    // first match also supplies the name.
    const uploader = all().find((resource) => resource.ownerID === id);
    if (!id || !uploader) refuse(404, "This uploader does not exist");
    // Blocking the same uploader again replaces the old entry and moves it to the end with a new
    // time, so the list holds no duplicates.
    section.blockedUsers[account.id] = [
      ...blockedBy(account).filter((user) => user.id !== id),
      { id, displayName: uploader.uploaderName ?? "", blockedAt: new Date(clock.now()).toISOString() },
    ];
    return c.body(null, 204);
  });

  app.delete("/api/native/blocked-users/:id", (c) => {
    const account = requireSession(c);
    // Unblocking someone who isn't on the list changes nothing and also answers 204.
    section.blockedUsers[account.id] = blockedBy(account).filter((user) => user.id !== c.req.param("id"));
    return c.body(null, 204);
  });

  app.post("/api/native/update-requests", async (c) => {
    const account = requireSession(c);
    const body = await readRecord(c);
    const [resourceID, resourceType] = [textOf(body, "resourceID"), textOf(body, "resourceType")];
    if (!["video", "podcast"].includes(resourceType)) refuse(400, "Name the kind of the resource");
    if (!all().some((resource) => resource.id === resourceID)) refuse(404, "This resource does not exist");
    const requestedAt = new Date(clock.now()).toISOString();
    // Repeated requests are each kept as an entry of their own.
    section.updateRequests.push({ resourceID, resourceType, accountID: account.id, requestedAt });
    return c.body(null, 204);
  });
}
