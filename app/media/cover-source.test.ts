/*
 * Checks which address a cover is loaded from: offline covers pass unchanged, other links go
 * through the bridge, and the plain link serves where the bridge gives no address. The memo
 * outlives a single test, so each one starts with it emptied and the mock's call count at zero.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { OFFLINE_COVER_HOST } from "../shell/settings";
import { clearCoverSources, remoteCoverImageSrc, remoteCoverThumbnailImageSrc } from "./cover-source";

const digest = "0123456789abcdef".repeat(4);
const offline = `https://${OFFLINE_COVER_HOST}/${digest}/${digest}/cover`;
const cover = (name: string | number) => `https://example.org/${name}.jpg`;

const coverImageURL = vi.fn((url: string) => `shell:${url}`);

beforeEach(() => {
  clearCoverSources();
  coverImageURL.mockClear();
});

it.each([
  ["a download's cover stays as it is", offline, offline],
  ["anything like it goes the usual way", `${offline}?x`, `shell:${offline}?x`],
  ["upper-case digits are no download", offline.toUpperCase(), `shell:${offline.toUpperCase()}`],
  ["no cover", "", ""],
])("%s", (_case, given, expected) => {
  expect(remoteCoverImageSrc(given, { coverImageURL })).toBe(expected);
});

it("asks an older shell for the full cover, and does without one that fails or has no answer", () => {
  expect(remoteCoverThumbnailImageSrc(cover(1), 640, { coverImageURL })).toBe(`shell:${cover(1)}`);
  const failing = () => {
    throw new Error("gone");
  };
  expect(remoteCoverThumbnailImageSrc(cover(2), 640, { coverThumbnailURL: failing })).toBe(cover(2));
  // An empty answer is replaced by the link inside `proxied`, whereas the throwing bridge above
  // gets there through the full-size fallback.
  expect(remoteCoverThumbnailImageSrc(cover(3), 640, { coverThumbnailURL: () => "" })).toBe(cover(3));
  expect(remoteCoverThumbnailImageSrc(cover(4), 640, {})).toBe(cover(4));
});

it("asks once per cover, for the last 512 of them", () => {
  // Indexes 0 to 512 make 513 covers, one over the limit, so storing the last drops cover 0. Cover
  // 1 is still known and costs no call; cover 0 is asked for again, call 514.
  for (let index = 0; index <= 512; index++) {
    remoteCoverImageSrc(cover(index), { coverImageURL });
    remoteCoverImageSrc(cover(index), { coverImageURL });
  }
  expect(coverImageURL).toHaveBeenCalledTimes(513);
  remoteCoverImageSrc(cover(1), { coverImageURL });
  expect(coverImageURL).toHaveBeenCalledTimes(513);
  remoteCoverImageSrc(cover(0), { coverImageURL });
  expect(coverImageURL).toHaveBeenCalledTimes(514);
});
