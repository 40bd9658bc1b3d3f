/*
 * Tests how an episode is found in the catalog and when a fresh record counts as changed content.
 * One fixture serves both tests, and a connected port notes what `mergeFreshPlaybackResource`
 * announces.
 */
import { afterEach, expect, test } from "vitest";
import { media } from "../media/state";
import type { MediaResource } from "../media/types";
import { connectPort } from "../shell/ports";
import { mergeFreshPlaybackResource } from "./playback-access";
import { mediaPlaybackSelection, wordVideoResourceMetadataEqual } from "./playback-selection";
import { wordVideosPort } from "./ports";

/**
 * The tracks cover both cases of `trackKeys`: one is known by the path of its link, the other by
 * its object key.
 */
const resource: MediaResource = {
  id: "r",
  title: "Malas Trocadas",
  processingStatus: "ready",
  coverURL: "https://a/cover.jpg?sign=1",
  videoURLs: ["https://a/1.mp4?sign=1", "https://a/2.mp4?sign=1", "https://a/3.mp4?sign=1"],
  subtitleURLs: ["https://a/1.vtt?sign=1"],
  subtitleTracks: [
    { mediaType: "video", episodeIndex: 1, language: "BR", fileName: "2.vtt", url: "https://a/2.vtt?sign=1" },
    { mediaType: "video", episodeIndex: 2, language: "BR", fileName: "3.vtt", objectKey: "3.vtt" },
  ],
};

const replaced: boolean[] = [];
connectPort(wordVideosPort, {
  sharedCatalogReplaced: (_before, _after, onlyLinksChanged) => replaced.push(onlyLinksChanged),
});

afterEach(() => {
  media.sharedResources = [];
  // Empties the array in place, because the connected port keeps pushing into this same one.
  replaced.length = 0;
});

test("an ID finds its own variant and episode or nothing", () => {
  media.sharedResources = [resource];
  // The index may be a string: "2" is turned into a number and picks the third video, as the IDs
  // count from 0.
  expect(mediaPlaybackSelection("r", "2")?.episode.id).toBe("r-video-2");
  expect(mediaPlaybackSelection("r", 0, "r", "r-video-1")?.episode.id).toBe("r-video-1");
  expect(mediaPlaybackSelection("r", 0, "other")).toBeUndefined();
  // Index 0 does have an episode, so undefined shows that it isn't used as a fallback.
  expect(mediaPlaybackSelection("r", 0, undefined, "r-video-9")).toBeUndefined();
});

test("new signatures leave the index of word videos as it is, changed content doesn't", () => {
  // The round trip through JSON changes every signature and also gives a deep copy, so the
  // reversal below leaves the fixture's own tracks in order.
  const resigned = JSON.parse(JSON.stringify(resource).replaceAll("sign=1", "sign=2")) as MediaResource;
  // Track keys are sorted before they are compared, so the order must not matter.
  resigned.subtitleTracks?.reverse();
  expect(wordVideoResourceMetadataEqual(resource, resigned)).toBe(true);
  const changes: Partial<MediaResource>[] = [
    { title: "Malas" },
    { coverURL: "" },
    { subtitleURLs: ["https://a/other.vtt"] },
    { videoURLs: resource.videoURLs?.slice(1) ?? [] },
    { subtitleTracks: [] },
  ];
  for (const change of changes) {
    expect(wordVideoResourceMetadataEqual(resource, { ...resigned, ...change })).toBe(false);
  }

  const before = [resource];
  media.sharedResources = before;
  // The first merge differs from the catalog only in signatures and announces true. The second is
  // compared with that merged record and announces false for its title. The third has an ID the
  // list doesn't hold, so the list stays the same and nothing is announced.
  mergeFreshPlaybackResource(resigned);
  mergeFreshPlaybackResource({ ...resigned, title: "Malas" });
  mergeFreshPlaybackResource({ ...resigned, id: "unknown" });
  expect(replaced).toEqual([true, false]);
  // The list taken before the merges still holds the old record, which shows that lists are
  // replaced and not changed in place.
  expect(before).toEqual([resource]);
  expect(media.sharedResources[0]?.title).toBe("Malas");
});
