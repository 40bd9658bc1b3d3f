/*
 * Checks the remembered image links against a fake clock and a stubbed localStorage, so that link
 * ages and device writes are exact. Every test starts from an emptied map and a zeroed write
 * count.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { MEDIA_HOST } from "../shell/settings";
import { clearSignedImageURLs, stableRemoteImageURL, withSignedImageURLWriteBatch } from "./signed-images";

const setItem = vi.fn();
const MINUTE = 60_000;

/** A link signed now. */
const signed = (name: string | number) => `https://${MEDIA_HOST}/${name}.jpg?sign=${Date.now() / 1000}-x`;

beforeEach(() => {
  // The clock stays on whole seconds: a fraction in `sign` would fail the digits-then-hyphen
  // pattern.
  vi.useFakeTimers({ now: 1_800_000_000_000 });
  vi.stubGlobal("localStorage", { getItem: () => null, removeItem: () => {}, setItem });
  clearSignedImageURLs();
  setItem.mockClear();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("keeps an image's link until it has five minutes left", () => {
  const first = signed("a");
  expect(stableRemoteImageURL(first)).toBe(first);
  // Six of the twelve hours' last minutes remain, above the five-minute margin; two minutes later
  // only four do.
  vi.advanceTimersByTime(12 * 60 * MINUTE - 6 * MINUTE);
  expect(stableRemoteImageURL(signed("a"))).toBe(first);
  vi.advanceTimersByTime(2 * MINUTE);
  const next = signed("a");
  expect(stableRemoteImageURL(next)).toBe(next);
});

it("writes the links of a whole catalog once, and the newest 600", () => {
  withSignedImageURLWriteBatch(() => {
    for (let index = 0; index <= 600; index++) {
      // The later savedAt makes image 0 the oldest of 601 links, so it alone is dropped.
      vi.advanceTimersByTime(1000);
      // The inner batch ends at depth 1 and so writes nothing.
      withSignedImageURLWriteBatch(() => stableRemoteImageURL(signed(index)));
    }
  });
  expect(setItem).toHaveBeenCalledOnce();
  const stored = Object.keys(JSON.parse(setItem.mock.calls[0]?.[1]));
  expect(stored).toHaveLength(600);
  expect(stored).not.toContain(`https://${MEDIA_HOST}/0.jpg`);
});

it("leaves unsigned images alone", () => {
  expect(stableRemoteImageURL("https://example.org/a.jpg?v=1")).toBe("https://example.org/a.jpg?v=1");
  expect(setItem).not.toHaveBeenCalled();
});
