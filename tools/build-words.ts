/** Compiles the vocabulary in content/ into the data files that the page reads: `npm run build:words`. */
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import { fileURLToPath, pathToFileURL } from "node:url";
import type { WordDetail } from "../app/words/word-records";
import { inflectionFiles } from "./dictionaries/inflection-files";
import { readInflectedForms } from "./dictionaries/sample-dictionaries";
import { wordFaults } from "./words/check";
import { type CompiledWord, compileWords, pictureFile } from "./words/compile";
import { parseWords, type WordSource } from "./words/source";

/**
 * Reads by default from this checkout and not from the working folder, as the path hangs on the
 * module's own URL.
 */
const WORDS_FOLDER = fileURLToPath(new URL("../content/words/", import.meta.url));
const PICTURES_FOLDER = fileURLToPath(new URL("../content/dictionaries/media/", import.meta.url));
const DATA_FOLDER = fileURLToPath(new URL("../dist/data/", import.meta.url));

/**
 * Collects faults from three places before it throws: the parser, the checks across words and the
 * search for pictures. One run thus shows all that these found.
 */
export function readWordSources(folder = WORDS_FOLDER): WordSource[] {
  const files = readdirSync(folder)
    .filter((name) => name.endsWith(".txt"))
    .sort();
  const parsed = files.map((name) => parseWords(readFileSync(join(folder, name), "utf8"), name));
  const words = parsed.flatMap((file) => file.words);
  // The words of all files go into this check together, so that it can compare words from
  // different files.
  const faults = [...parsed.flatMap((file) => file.faults), ...wordFaults(words)];
  for (const { place, picture } of words)
    if (picture && !existsSync(join(PICTURES_FOLDER, picture)))
      faults.push(`${place}: there is no ${picture}`);
  if (faults.length > 0) throw new Error(`The vocabulary has ${faults.length} faults:\n${faults.join("\n")}`);
  return words;
}

/** Writes every data file into `folder` and returns the words it wrote. Faulty sources throw before that. */
export function buildWordData(folder = DATA_FOLDER): CompiledWord[] {
  // The sources stay at hand beside the compiled words, because copyPictures needs the picture's
  // name as the source gives it.
  const sources = readWordSources();
  const words = compileWords(sources);
  writeJSON(join(folder, "word-index-all.json"), { items: words.map(({ entry }) => entry) });
  // Must come before copyPictures: it deletes word-details with all its contents, and word-assets
  // lies inside.
  writeDetailShards(join(folder, "word-details"), words);
  copyPictures(join(folder, "word-details/word-assets"), sources);
  writeInflections(join(folder, "word-inflections"));
  return words;
}

function writeDetailShards(folder: string, words: CompiledWord[]): void {
  rmSync(folder, { recursive: true, force: true });
  // Each of the 256 shards gets a file, even one without words, so that a name from 00 to ff leads
  // to a file. Number 10 becomes "0a", the form that entry.shard has to match.
  for (let number = 0; number < 256; number++) {
    const shard = number.toString(16).padStart(2, "0");
    const items: Record<string, WordDetail> = {};
    for (const { entry, detail } of words) if (entry.shard === shard) items[entry.id] = detail;
    writeJSON(join(folder, `${shard}.json`), { shard, items });
  }
}

function copyPictures(folder: string, words: WordSource[]): void {
  // Not recursive, so it throws if the parent is missing or the folder is there already.
  // writeDetailShards has just left a parent without it.
  mkdirSync(folder);
  for (const { picture } of words)
    if (picture) copyFileSync(join(PICTURES_FOLDER, picture), join(folder, pictureFile(picture)));
}

function writeInflections(folder: string): void {
  // A bucket that no longer has forms would otherwise keep its old file.
  rmSync(folder, { recursive: true, force: true });
  for (const [name, content] of inflectionFiles(readInflectedForms())) writeJSON(join(folder, name), content);
}

function writeJSON(path: string, value: unknown): void {
  mkdirSync(join(path, ".."), { recursive: true });
  writeFileSync(path, JSON.stringify(value));
}

// True only when Node starts this module itself, so importing it builds nothing. The optional
// argument names another target folder; without it the default of buildWordData applies.
if (process.argv[1] && import.meta.url === pathToFileURL(process.argv[1]).href) {
  const words = buildWordData(process.argv[2]);
  console.log(`${words.length} Portuguese words`);
}
