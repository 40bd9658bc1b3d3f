/*
 * Pins down two pure functions of the player: how a time is written, and which cue counts as
 * spoken.
 */
import { expect, test } from "vitest";
import { formatPlayerTime } from "../shared/player-time";
import { cueAtTime } from "./player-clock";
import type { SubtitleCue } from "./webvtt";

test("times show at least minutes and seconds", () => {
  // Fractions are cut off, so 59.9 stays at 59 seconds, and the hours appear from 3600 on.
  const shown = [undefined, -5, 59.9, 3599, 3600, 360_000].map(formatPlayerTime);
  expect(shown).toEqual(["00:00", "00:00", "00:59", "59:59", "01:00:00", "100:00:00"]);
});

test("the last cue that has begun is the spoken one, in files out of order too", () => {
  const cue = (id: string, start: number, end: number): SubtitleCue => ({
    id,
    start,
    end,
    portuguese: id,
    chinese: "",
  });
  // At 5 nothing is spoken: "next" began last and has just ended, though "long" runs until 30.
  const cues = [cue("late", 10, 12), cue("long", 0, 30), cue("short", 2, 4), cue("next", 4, 5)];
  const at = (time: number) => cueAtTime(cues, time)?.id;
  expect([-1, 0, 2, 4, 5, 11, 12].map(at)).toEqual([
    undefined,
    "long",
    "short",
    "next",
    undefined,
    "late",
    undefined,
  ]);
  // Sorting works on a copy.
  expect(cues[0]?.id).toBe("late");
  expect(cueAtTime([], 1)).toBeUndefined();
});
