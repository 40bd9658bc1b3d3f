/*
 * Checks how shared resources become series and how the home's filters narrow them. The functions
 * under test read the shared `media` object, so each test sets fields on it and then looks at what
 * comes back. The outer `beforeEach` clears that state first, and the one inside the filter group
 * then adds its own resources.
 */
import { beforeEach, describe, expect, it } from "vitest";
import { filteredMedia, findMediaSeries, mediaItems } from "./series";
import { media } from "./state";
import type { MediaResource } from "./types";

/**
 * Defaults to a ready Brazilian video with one file, titled by its ID, so two resources form
 * separate series unless a test gives them the same title.
 */
const resource = (id: string, more: Partial<MediaResource> = {}): MediaResource => ({
  id,
  title: id,
  mainCategory: "影视",
  mediaLanguages: ["BR"],
  processingStatus: "ready",
  videoObjectKeys: ["a"],
  ...more,
});

/**
 * One inner list of IDs per series, so a comparison covers the grouping as well as both orders.
 */
const variants = (kind: "video" | "podcast" = "video") =>
  mediaItems(kind).map((series) => series.variants.map((variant) => variant.id));

beforeEach(() => {
  // Assigns into the existing object, which the tested module also holds. The arrays are new each
  // time, because one test pushes into `blockedUsers`.
  Object.assign(media, {
    sharedResources: [],
    blockedUsers: [],
    mediaSearch: "",
    mediaAccent: undefined,
    mediaLevel: undefined,
    videoCategory: "推荐",
    videoFilmSubcategory: undefined,
    podcastCategory: undefined,
  });
});

describe("the catalog", () => {
  it("groups the resources of one title and uploader, in season order", () => {
    // The titles differ in case, accent and a trailing space and still count as one. Another
    // uploader or the podcast category makes a separate series, and the resource that is not ready
    // is left out.
    media.sharedResources = [
      resource("s2", { title: "Amélie ", seasonNumber: 2, ownerID: "a" }),
      resource("other", { title: "Amélie", ownerID: "b" }),
      resource("none", { title: "amelie", ownerID: "a", coverURL: "https://example.org/c.jpg" }),
      resource("s1", { title: "AMÉLIE", seasonNumber: 1, ownerID: "a" }),
      resource("unready", { title: "amelie", ownerID: "a", processingStatus: "metadataOnly" }),
      resource("pod", { title: "Amélie", ownerID: "a", mainCategory: "Podcast", audioObjectKeys: ["a"] }),
    ];
    // The resources are given as season 2, none, 1 and come back as none, 1, 2.
    expect(variants()).toEqual([["none", "s1", "s2"], ["other"]]);
    expect(variants("podcast")).toEqual([["pod"]]);
    // The ID of any season leads to the whole series, which here carries the ID of the variant
    // without a season.
    expect(findMediaSeries("s2")?.id).toBe("none");
    expect(findMediaSeries("unready")).toBeUndefined();
  });

  it("hides a blocked uploader at once, also when the list of blocked ones is changed in place", () => {
    media.sharedResources = [resource("x", { ownerID: "a" }), resource("y")];
    expect(variants()).toEqual([["x"], ["y"]]);
    // Pushes instead of assigning a new array, so a cached catalog that only compared the list's
    // identity would still show "x".
    media.blockedUsers.push({ id: "a", displayName: "", blockedAt: "" });
    expect(variants()).toEqual([["y"]]);
  });

  it("is built once per list", () => {
    media.sharedResources = [resource("x")];
    // `toBe` compares identity: the second call must return the very same array, not an equal one.
    expect(mediaItems("video")).toBe(mediaItems("video"));
  });
});

describe("the home's filters", () => {
  beforeEach(() => {
    // "br" and "en" share a title and form one series with three files in all; "film" stands
    // alone.
    media.sharedResources = [
      resource("br", { title: "Rua", levels: ["A1"], subcategories: ["电影片段"], createdAt: "1" }),
      resource("en", {
        title: "Rua",
        levels: ["B2"],
        mediaLanguages: ["EN"],
        createdAt: "2",
        coverURL: "https://example.org/en.jpg",
        videoObjectKeys: ["a", "b"],
      }),
      resource("film", { levels: ["C1"], subcategories: ["电影"], summary: "Uma História" }),
    ];
  });

  it("shows a series to a language through its matching variants, its badge still names all languages", () => {
    media.mediaAccent = "BR";
    // The cover stays undefined although the English variant has one, and only the single
    // Brazilian episode is counted.
    expect(filteredMedia("video")[0]).toMatchObject({
      id: "br",
      coverURL: undefined,
      level: "A1",
      episodeCount: 1,
      coverMediaLanguages: ["BR", "EN"],
      preferredMediaLanguage: "BR",
    });
    media.mediaAccent = "EN";
    // Matching against an array also checks its length, so "film", which is Brazilian only, must
    // be gone.
    expect(filteredMedia("video")).toMatchObject([{ id: "en", level: "B2", episodeCount: 2 }]);
  });

  it("keeps a series whole when only one of its variants has the level", () => {
    media.mediaLevel = "B2";
    // Both variants count, 1 + 2 episodes, although only "en" has level B2.
    expect(filteredMedia("video")).toMatchObject([{ level: "A1 · B2", episodeCount: 3 }]);
  });

  // Search ignores case and outer spaces but not accents, so "historia" misses "História". The
  // film subcategory must match whole, which keeps out "br" with its longer name, and it has no
  // effect under "推荐". In the last row no single variant is both English and A1.
  it.each([
    [{ mediaSearch: " uma hist " }, ["film"]],
    [{ mediaSearch: "historia" }, []],
    [{ videoCategory: "影视", videoFilmSubcategory: "电影" }, ["film"]],
    [{ videoCategory: "推荐", videoFilmSubcategory: "电影" }, ["en", "film"]],
    [{ videoCategory: "新闻" }, []],
    [{ mediaAccent: "EN", mediaLevel: "A1" }, []],
  ])("%j", (filters, ids) => {
    Object.assign(media, filters);
    expect(filteredMedia("video").map((item) => item.id)).toEqual(ids);
  });
});
