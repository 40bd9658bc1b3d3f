/*
 * Looks up each word spoken in the sample series among the compiled entries, as the app would, and
 * fails when one opens nothing.
 */
import { expect, it } from "vitest";
import { readWordSources } from "../build-words";
import { readSeries } from "../media/dialogues";
import { compileWords } from "./compile";
import { openedEntries, spokenWords } from "./coverage";

it("has an entry for every Portuguese word of the sample dialogues", () => {
  const spoken = spokenWords(readSeries("content/series"), ["BR", "PT"]);
  const entries = compileWords(readWordSources()).map(({ entry }) => entry);
  const missing = [...openedEntries(spoken.keys(), entries)].filter(([, entry]) => !entry);
  // Comparing with an empty list makes a failure print each missing word with its first line.
  expect(missing.map(([word]) => `${word}: ${spoken.get(word)}`)).toEqual([]);
});
