/*
 * Pins down the rules that decide where, in which language and in which formats playback starts.
 * The functions under test take everything as arguments, so one normalized resource with two
 * episodes serves all tests, and each test varies only options, history or surroundings.
 */
import { expect, test } from "vitest";
import { normalizeResource } from "../media/normalize";
import {
  formatIsSupported,
  lacksLanguage,
  lookupArea,
  type StartSurroundings,
  startPosition,
  wantedLanguage,
} from "./start-plan";
import type { PlayEpisodeOptions } from "./types";

const item = normalizeResource({
  id: "r",
  mediaLanguages: ["BR", "EN"],
  videoURLs: ["https://a/1.mp4", "https://a/2.mp4"],
});
const [first, second] = item.episodes;
// Narrows both episodes for the compiler and stops the run early if normalizing ever yields fewer
// than two.
if (!first || !second) throw new Error("The resource has two episodes");
const selection = { series: item, item, episode: first };
const context = { generation: 1, session: undefined };

test("an episode goes on where it was left, and a finished one starts over", () => {
  const entry = (position: number, duration = 100, episodeID: string | null = first.id) => ({
    ...{ id: "r", title: "", kind: "video", episodeID, position, duration, progress: 0, watchedAt: "" },
  });
  const resume = (position: number, episodeID = ""): PlayEpisodeOptions => ({
    historyResume: { itemID: "r", episodeID, position, context },
  });
  // Each row holds options, history and the expected second. Without a resume, 0.5 is within the
  // first second and gives 0; with one it is kept. At 99.2 of 100 the episode counts as finished,
  // as 99.2 >= 99, but a duration of 0 is unknown and keeps 99.2.
  const cases: [PlayEpisodeOptions, ReturnType<typeof entry>[], number][] = [
    [{}, [], 0],
    [{}, [entry(42)], 42],
    [{}, [entry(0.5)], 0],
    [{}, [entry(42, 100, second.id)], 0],
    [{ fromBeginning: true, ...resume(42, first.id) }, [entry(42)], 0],
    [resume(0.5, first.id), [entry(0.5)], 0.5],
    [resume(42), [entry(42, 100, null)], 0], // an old entry can't say which of two episodes it means
    [{}, [entry(99.2)], 0],
    [{}, [entry(99.2, 0)], 99.2],
    [resume(100, first.id), [entry(100)], 0],
  ];
  for (const [options, history, expected] of cases) {
    expect(startPosition(options, selection, history)).toBe(expected);
  }
  // `episodeCount` has to shrink together with the list, because an entry without an episode ID is
  // accepted only when both say there is one episode.
  const single = { ...item, episodes: [first], episodeCount: 1 };
  expect(startPosition(resume(42), { ...selection, item: single }, [entry(42, 100, null)])).toBe(42);
});

test("the home's language filter is a hint, a language that was asked for is a condition", () => {
  const around = (filter: string, more = {}): StartSurroundings => ({
    ...{ selection, isReview: false, page: undefined, filter, isMediaTab: true },
    ...more,
  });
  expect(wantedLanguage(item, undefined, {}, around("EN"))).toBe("EN");
  // The item doesn't declare ES, so the filter is dropped without a refusal; the same language
  // asked for outright is reported as lacking two lines on.
  expect(wantedLanguage(item, undefined, {}, around("ES"))).toBeUndefined();
  expect(wantedLanguage(item, undefined, {}, around("EN", { isReview: true }))).toBeUndefined();
  expect(lacksLanguage(item, wantedLanguage(item, "ES", {}, around("")))).toBe(true);

  expect(lookupArea({}, around("EN"))).toBe("EN");
  expect(lookupArea({}, around("EN", { isMediaTab: false }))).toBe("ALL");
  // The key is present although its value is undefined, and presence alone decides: the area is
  // "ALL" and the filter isn't consulted.
  expect(lookupArea({ lookupEnteredArea: undefined }, around("EN"))).toBe("ALL");
  expect(lookupArea({ preferredMediaLanguage: "BR" }, around("EN"))).toBe("BR");
});

test("only three kinds of video play, and any kind of audio", () => {
  const plays = (streamURL: string, mediaType: "video" | "audio" = "video") =>
    formatIsSupported({ ...first, streamURL, mediaType });
  expect(["a.MP4?sign=1.x", "a.mov", "a.m4v"].every((url) => plays(url))).toBe(true);
  // The query is cut off first, so "a?b=.mp4" leaves "a". With no dot in it the whole "a" is taken
  // as the extension and fails.
  expect(["a.webm", "a?b=.mp4", ""].some((url) => plays(url))).toBe(false);
  expect(plays("a.ogg", "audio")).toBe(true);
});
