import { createHash } from "node:crypto";
import { expect, it } from "vitest";
import {
  compactEpisodeFavoriteMarkers,
  episodeFavoritePrefix,
  nextEpisodeMarker,
  winningEpisodeMarker,
} from "./episode-marker";
import { episodeFavoriteSHA256 } from "./sha256";

const digest = (text: string) => createHash("sha256").update(text, "utf8").digest("hex");

it("hashes like the published standard, at every length around a block and for any text", () => {
  expect(episodeFavoriteSHA256("abc")).toBe(
    "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad",
  );
  const texts = ["", "ação", "中文", "𝒜", "half \ud835 a pair", "x".repeat(100_000)];
  for (let length = 50; length < 130; length += 1) texts.push("x".repeat(length));
  for (const text of texts) expect(episodeFavoriteSHA256(text)).toBe(digest(text));
});

it("counts the bytes of the IDs, not their characters", () => {
  expect(episodeFavoritePrefix("ç", "1")).toBe(`episode:v1:${digest("2:ç1:1")}:`);
  expect(episodeFavoritePrefix("abc", "e1")).toBe(`episode:v1:${digest("3:abc2:e1")}:`);
});

it("ends unselected after two taps in one millisecond, and keeps one marker per episode", () => {
  const prefix = episodeFavoritePrefix("film", "1");
  const first = nextEpisodeMarker(prefix, undefined, 500);
  const second = nextEpisodeMarker(prefix, winningEpisodeMarker([first], prefix), 500);
  expect([first, second]).toEqual([`${prefix}500:1`, `${prefix}501:0`]);
  const upper = first.toUpperCase();
  expect([...compactEpisodeFavoriteMarkers([second, "film", first, upper])]).toEqual(["film", upper, second]);
  const tied = [`${prefix}500:0`, first];
  expect([...compactEpisodeFavoriteMarkers(tied)]).toEqual([`${prefix}500:0`]);
  expect([...compactEpisodeFavoriteMarkers(tied.reverse())]).toEqual([`${prefix}500:0`]);
});
