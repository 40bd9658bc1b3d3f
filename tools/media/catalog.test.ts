/*
 * Checks the stored catalog against the dialogues it is made from and against the files on disk.
 * The records must equal a fresh `catalogOf`; then their keys lead to the files, whose sizes,
 * subtitles and lengths are tested. The names gathered on the way must in the end be exactly those
 * found in the folder.
 */
import { readdirSync, readFileSync, statSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import type { MediaResource } from "../../app/media/types";
import { parseVtt } from "../../app/player/webvtt";
import { catalogOf, fileOfKey } from "./catalog";
import { readSeries } from "./dialogues";

const FOLDER = "content/media";
const catalog = JSON.parse(readFileSync(join(FOLDER, "catalog.json"), "utf8")) as MediaResource[];

/** The length that an MP4 file states in its movie header. */
function secondsOf(file: string): number {
  const data = readFileSync(file);
  // The offsets count from the box's type and fit version 0 of the header, with its 32-bit times:
  // time scale at 16, duration at 20. A duration of 90000 at a scale of 1000 gives 90 seconds.
  const header = data.indexOf("mvhd");
  expect(header, file).toBeGreaterThan(0);
  return data.readUInt32BE(header + 20) / data.readUInt32BE(header + 16);
}

test("the committed catalog is the one of the dialogues, and its files are complete", () => {
  const series = readSeries("content/series");
  expect(catalog).toEqual(catalogOf(series));
  // Keyed by resource and episode index from 0, which is how the subtitle tracks refer to an
  // episode.
  const lines = new Map(
    series.flatMap(({ resources }) =>
      resources.flatMap(({ id, episodes }) => episodes.map((episode, at) => [`${id} ${at}`, episode.lines])),
    ),
  );
  const files = new Set(["catalog.json"]);
  for (const {
    id,
    coverObjectKey,
    videoObjectKeys = [],
    audioObjectKeys = [],
    subtitleTracks = [],
  } of catalog) {
    // `recordOf` fills only one of the two lists, so an episode's index finds its file in the
    // joined one.
    const media = [...videoObjectKeys, ...audioObjectKeys];
    for (const key of [coverObjectKey ?? "", ...media]) {
      files.add(fileOfKey(key));
      expect(statSync(join(FOLDER, fileOfKey(key))).size, key).toBeGreaterThan(10_000);
    }
    for (const { language = "", episodeIndex = 0, objectKey } of subtitleTracks) {
      const file = fileOfKey(objectKey ?? "");
      files.add(file);
      const cues = parseVtt(readFileSync(join(FOLDER, file), "utf8"));
      // What the player shows is what was written, line by line.
      expect(cues.map(({ portuguese, chinese }) => [portuguese, chinese])).toEqual(
        lines.get(`${id} ${episodeIndex}`)?.map(({ text, chinese }) => [text[language as "BR"], chinese]),
      );
      const times = cues.flatMap(({ start, end }) => [start, end]);
      // Being sorted already means that no cue ends before it starts or runs into the next.
      expect(times, file).toEqual(times.toSorted((a, b) => a - b));
      expect(times.at(-1)).toBeLessThan(secondsOf(join(FOLDER, fileOfKey(media[episodeIndex] ?? ""))));
    }
  }
  const found = readdirSync(FOLDER, { recursive: true, withFileTypes: true }).filter((entry) =>
    entry.isFile(),
  );
  // A leftover file that no record names fails here.
  expect(new Set(found.map((entry) => join(entry.parentPath, entry.name).slice(FOLDER.length + 1)))).toEqual(
    files,
  );
});
