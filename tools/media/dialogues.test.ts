/*
 * Reads the real series to check their number, ids and length, then gives the parser small faulty
 * texts and one correct text.
 */
import { expect, test } from "vitest";
import { parseSeries, readSeries } from "./dialogues";

test("the series in the repository can be read", () => {
  const series = readSeries("content/series");
  const resources = series.flatMap((entry) => entry.resources);
  expect(series.length).toBeGreaterThanOrEqual(8);
  // The records are told apart by this value, and the catalog's test looks up its lines by it.
  expect(new Set(resources.map(({ id }) => id)).size).toBe(resources.length);
  for (const { episodes } of resources) {
    for (const { lines } of episodes) expect(lines.length).toBeGreaterThanOrEqual(8);
  }
});

test("a mistake in a dialogue is reported with its line", () => {
  // Ends inside an episode, so that a case adds only its spoken lines. With two languages a
  // forgotten PT text can be noticed.
  const head =
    "title: T\nuploader: U\nsummary: S\ncast: Ana (woman)\nlanguages: BR, PT\nlevels: A1\n" +
    "category: VLOG\ncreated: 2026-01-01\n# 1\n## Oi\n";
  // The first two mistakes show only when the open line is closed at the end of the text, and the
  // last one only when the cast is checked.
  const cases: [string, string][] = [
    ["Ana: Oi!\nPT: Olá!\n", "no translation"],
    ["Ana: Oi!\n你好！\n", "no PT text"],
    ["Ana: Oi\nPT: Olá!\n你好！\n", "doesn't end a sentence"],
    ["Ana: Oi!\nPT: Olá!\n“你好！”\n", "begins with a Chinese character"],
    ["Rui: Oi!\nPT: Olá!\n你好！\n", "not in the cast"],
  ];
  for (const [text, message] of cases) expect(() => parseSeries("t", head + text)).toThrow(message);
  expect(
    parseSeries("t", `${head}place: bar\nAna: Oi!\nPT: Olá!\n你好！\n`).resources[0]?.episodes[0]?.lines,
  ).toEqual([{ speaker: "Ana", text: { BR: "Oi!", PT: "Olá!" }, chinese: "你好！", place: "bar" }]);
});
