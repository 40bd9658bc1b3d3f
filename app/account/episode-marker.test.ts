/*
 * Checks the text form of episode favorites and the settling of rival markers, with Node's SHA-256
 * as an independent measure for the shared digest code.
 */
import { createHash } from "node:crypto";
import { expect, it } from "vitest";
import {
  compactEpisodeFavoriteMarkers,
  episodeFavoritePrefix,
  nextEpisodeMarker,
  winningEpisodeMarker,
} from "./episode-marker";

const digest = (text: string) => createHash("sha256").update(text, "utf8").digest("hex");

it("counts the bytes of the IDs, not their characters", () => {
  // "ç" is one character but two bytes in UTF-8, hence "2:ç". The lengths keep pairs apart that
  // would otherwise join to the same text: "ab" with "c" gives "2:ab1:c", "a" with "bc" gives
  // "1:a2:bc".
  expect(episodeFavoritePrefix("ç", "1")).toBe(`episode:v1:${digest("2:ç1:1")}:`);
  expect(episodeFavoritePrefix("abc", "e1")).toBe(`episode:v1:${digest("3:abc2:e1")}:`);
});

it("ends unselected after two taps in one millisecond, and keeps one marker per episode", () => {
  const prefix = episodeFavoritePrefix("film", "1");
  const first = nextEpisodeMarker(prefix, undefined, 500);
  const second = nextEpisodeMarker(prefix, winningEpisodeMarker([first], prefix), 500);
  expect([first, second]).toEqual([`${prefix}500:1`, `${prefix}501:0`]);
  // Markers are case-sensitive: in capitals the text no longer parses, so it is kept as a plain
  // favorite ahead of the markers.
  const upper = first.toUpperCase();
  expect([...compactEpisodeFavoriteMarkers([second, "film", first, upper])]).toEqual(["film", upper, second]);
  // At equal times the unselected marker wins, whichever comes first.
  const tied = [`${prefix}500:0`, first];
  expect([...compactEpisodeFavoriteMarkers(tied)]).toEqual([`${prefix}500:0`]);
  expect([...compactEpisodeFavoriteMarkers(tied.reverse())]).toEqual([`${prefix}500:0`]);
});
