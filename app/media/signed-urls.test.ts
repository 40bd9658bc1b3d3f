/*
 * Checks how signed links are read and what follows from them: when a link ends, whether enough of
 * it is left for playback, which image it stands for, and which links a stored record may keep.
 * Times are passed in as a fixed `now`, so no fake clock is needed.
 */
import { describe, expect, it } from "vitest";
import { MEDIA_HOST } from "../shell/settings";
import {
  canonicalRemoteImageURL,
  declaredMediaCount,
  mediaURLIsFresh,
  resourceMediaAccessIsComplete,
  resourcesForLocalMediaCache,
  signedRemoteURLExpiry,
} from "./signed-urls";
import type { MediaResource } from "./types";

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const NOW = 1_800_000_000_000;
/**
 * Offsets must come to whole seconds, because a signing time with a fraction is read as unusable.
 */
const seconds = (offset: number) => (NOW + offset) / 1000;
const file = `https://${MEDIA_HOST}/a.mp4`;

describe("the end of a signed link", () => {
  // Each row gives a link, its expected end and whether it is fresh. A `sign` link ends twelve
  // hours after its signing time, so one signed 4 minutes ahead ends in 12 hours 4 minutes. Fresh
  // means strictly more than two hours left, hence exactly two fails. An end of 0 counts as over,
  // while undefined means the link never ends and is fresh.
  it.each([
    ["signed an hour ago", `${file}?sign=${seconds(-HOUR)}-x`, NOW + 11 * HOUR, true],
    ["less than two hours left", `${file}?sign=${seconds(-10.5 * HOUR)}-x`, NOW + 1.5 * HOUR, false],
    ["exactly two hours left", `${file}?sign=${seconds(-10 * HOUR)}-x`, NOW + 2 * HOUR, false],
    [
      "signed by a clock 4 minutes ahead",
      `${file}?sign=${seconds(4 * MINUTE)}-x`,
      NOW + 4 * MINUTE + 12 * HOUR,
      true,
    ],
    ["signed 6 minutes in the future", `${file}?sign=${seconds(6 * MINUTE)}-x`, 0, false],
    ["no hyphen after the time", `${file}?sign=${seconds(0)}`, 0, false],
    ["letters before the time", `${file}?sign=a${seconds(0)}-x`, 0, false],
    [
      "a bad sign decides over a good q-sign-time",
      `${file}?sign=x&q-sign-time=1;${seconds(9 * HOUR)}`,
      0,
      false,
    ],
    [
      "storage, valid",
      `https://s.example/a?q-sign-time=${seconds(0)};${seconds(3 * HOUR)}`,
      NOW + 3 * HOUR,
      true,
    ],
    ["storage, already over", "https://s.example/a?q-sign-time=1;2", 2000, false],
    ["storage, start equals end", "https://s.example/a?q-sign-time=5;5", 0, false],
    ["storage, no end", `https://s.example/a?q-sign-time=${seconds(0)}`, 0, false],
    ["unsigned on the media host", file, 0, false],
    ["unsigned elsewhere", "https://example.org/a.mp4", undefined, true],
    ["no address", "a.mp4", 0, false],
  ])("%s", (_case, url, expiry, fresh) => {
    expect(signedRemoteURLExpiry(url, NOW)).toBe(expiry);
    expect(mediaURLIsFresh(url, NOW)).toBe(fresh);
  });
});

it("knows an image again under a new signature, and only there drops the query", () => {
  const image = `https://${MEDIA_HOST}/cover.jpg`;
  // The fragment goes along with the query, or the two links would differ.
  expect(canonicalRemoteImageURL(`${image}?sign=1-a#x`)).toBe(canonicalRemoteImageURL(`${image}?sign=2-b`));
  expect(canonicalRemoteImageURL("https://example.org/c.jpg?v=2")).toBe("https://example.org/c.jpg?v=2");
  expect(canonicalRemoteImageURL("covers/a.jpg")).toBe("covers/a.jpg");
  expect(canonicalRemoteImageURL("")).toBeUndefined();
});

it("counts the declared files, and misses the links that are not granted", () => {
  const resource: MediaResource = {
    id: "r",
    videoFileNames: ["a", "", "b"],
    videoObjectKeys: ["k"],
    videoURLs: [`${file}?sign=1-a`, ""],
  };
  // The empty name is skipped, leaving two names against one key, and the longest list counts.
  expect(declaredMediaCount(resource, "video")).toBe(2);
  expect(resourceMediaAccessIsComplete(resource)).toBe(false);
  // Only the number of filled links matters here, not whether they parse or are still valid.
  expect(resourceMediaAccessIsComplete({ ...resource, videoURLs: ["x", "y"] })).toBe(true);
});

it("keeps covers and the names of files on the device, but no link that grants access", () => {
  const [stored] = resourcesForLocalMediaCache([
    {
      id: "r",
      coverURL: `${file}?sign=1-a`,
      videoURLs: [file],
      audioSubtitleURLs: [file],
      subtitleTracks: [{ language: "BR", fileName: "a.vtt", objectKey: "k", url: file }],
    },
  ]);
  // The cover keeps its signature, unlike the media links, which become empty lists.
  expect(stored).toMatchObject({ coverURL: `${file}?sign=1-a`, videoURLs: [], audioSubtitleURLs: [] });
  expect(stored?.subtitleTracks).toEqual([{ language: "BR", fileName: "a.vtt", objectKey: "k" }]);
});
