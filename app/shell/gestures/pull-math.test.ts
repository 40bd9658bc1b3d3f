/*
 * Pins the limits of the touch arithmetic with plain numbers, needing neither a page nor touch
 * events.
 */
import { expect, test } from "vitest";
import { nearestCard, pageOffset, pullDistance, pullIntent, sheetCloses, swipeTarget } from "./pull-math";

test("a finger pulls only when it moves mostly down", () => {
  expect(pullIntent(0, 9)).toBe("undecided");
  expect(pullIntent(8, 10)).toBe("pull");
  // The sideways limit is 0.85 * 20 = 17, and reaching it is already too much; (8, 10) stays below
  // its 8.5.
  expect(pullIntent(17, 20)).toBe("other");
  expect(pullIntent(12, 4)).toBe("other");
  expect(pullIntent(0, -12)).toBe("other");
});

test("the page follows at half speed up to its limits", () => {
  // 184 is the first movement to reach the cap: (184 - 8) * 0.5 = 88.
  expect([0, 8, 120, 184, 400].map(pullDistance)).toEqual([0, 0, 56, 88, 88]);
  expect([0, 55.5, 88, Number.NaN].map(pageOffset)).toEqual([0, 56, 64, 0]);
});

test("a swipe leads to the next card and stays on the last", () => {
  expect(nearestCard(150, [0, 300, 600])).toBe(0);
  expect(nearestCard(290, [0, 300, 600])).toBe(1);
  expect(swipeTarget(1, -25, 0, 3)).toBe(2);
  expect(swipeTarget(2, -25, 0, 3)).toBe(2);
  expect(swipeTarget(1, 24, 0, 3)).toBeUndefined();
  expect(swipeTarget(1, -40, 41, 3)).toBeUndefined();
});

test("a sheet goes when it is dragged far or fast", () => {
  expect(sheetCloses(100, 900)).toBe(true);
  // Short but fast: 60 / 50 = 1.2 pixels per millisecond passes 0.65.
  expect(sheetCloses(60, 50)).toBe(true);
  expect(sheetCloses(60, 200)).toBe(false);
});
