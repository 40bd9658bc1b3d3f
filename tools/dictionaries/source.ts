/*
 * Parses a dictionary's text into words and refuses it as a whole if anything is wrong. textBlocks
 * cuts the text into blocks: the first describes the dictionary, each later one is a word.
 * parseWord doesn't complain but leaves gaps, and wordFaults then finds these along with faults
 * that show only between words.
 */
import { type TextBlock, textBlocks } from "../words/source";

/** The sources of the sample dictionaries; the files themselves explain their lines. */

export interface DictionarySense {
  /**
   * A key of PART_NAMES.
   */
  part: string;
  meaning: string;
  /**
   * The text marks the word in use with asterisks, as in "He *went* home".
   */
  examples: { text: string; translation: string }[];
}

export interface DictionaryWord {
  /**
   * Where the word stands in its source, for messages about faults.
   */
  place: string;
  word: string;
  level: string;
  /**
   * With their slashes. In English the British one comes first, then the American one if there is
   * a second.
   */
  pronunciations: string[];
  senses: DictionarySense[];
  /**
   * Other headwords of the same dictionary, never the word itself.
   */
  seeAlso: string[];
  files: string[];
}

export interface DictionarySource {
  name: string;
  language: "en" | "es";
  attribution: string;
  words: DictionaryWord[];
}

/** What learners read for each part code. */
export const PART_NAMES: Record<string, string[]> = {
  n: ["名词"],
  m: ["名词（阳性）"],
  f: ["名词（阴性）"],
  mf: ["名词（阳性）", "名词（阴性）"],
  v: ["动词"],
  adj: ["形容词"],
  adv: ["副词"],
  pron: ["代词"],
  prep: ["介词"],
  conj: ["连词"],
  det: ["限定词"],
  art: ["冠词"],
  num: ["数词"],
  interj: ["感叹词"],
  phrase: ["短语"],
  form: ["词形"],
};

/**
 * Matches "ice cream  A1 /x/". The two spaces before the level end the headword, which may
 * therefore contain single ones.
 */
const HEADER = /^(\S.*?) {2}([A-C][12]) (\/.+\/)$/;

/** Throws with the places of all faults, so that no broken entry reaches a learner. */
export function parseDictionary(
  text: string,
  file: string,
  mediaFiles: ReadonlySet<string>,
): DictionarySource {
  const [head, ...blocks] = textBlocks(text, file);
  // Only the first two pieces of a line count, so a value must not contain a colon with a space
  // after it.
  const fields = Object.fromEntries((head?.lines ?? []).map((line) => line.split(": ")));
  const words = blocks.map(parseWord);
  const faults = wordFaults(words, mediaFiles);
  if (faults.length > 0) throw new Error(`${file} has ${faults.length} faults:\n${faults.join("\n")}`);
  return { name: fields.name, language: fields.language, attribution: fields.attribution, words };
}

function parseWord({ place, lines }: TextBlock): DictionaryWord {
  const [header = "", ...rest] = lines;
  // A line that doesn't match leaves the headword empty, which wordFaults reports.
  const [, headword = "", level = "", pronunciation = ""] = HEADER.exec(header) ?? [];
  // Pronunciations part only at a space between two slashes: "/a b/ /c/" gives "/a b/" and "/c/".
  const word: DictionaryWord = {
    place,
    word: headword,
    level,
    pronunciations: pronunciation.split(/(?<=\/) (?=\/)/),
    senses: [],
    seeAlso: [],
    files: [],
  };
  for (const line of rest) {
    const space = line.indexOf(" ");
    const mark = line.slice(0, space);
    const value = line.slice(space + 1);
    // Any mark but these three is taken for a part code and opens a new sense. wordFaults reports
    // codes that PART_NAMES doesn't have.
    if (mark === ">") word.seeAlso.push(...value.split(", "));
    else if (mark === "!") word.files.push(...value.split(" "));
    else if (mark === "-") {
      const [example = "", translation = ""] = value.split(" | ");
      // An example belongs to the sense above it, so the order of the lines matters.
      word.senses.at(-1)?.examples.push({ text: example, translation });
    } else word.senses.push({ part: mark, meaning: value, examples: [] });
  }
  return word;
}

function wordFaults(words: DictionaryWord[], mediaFiles: ReadonlySet<string>): string[] {
  const faults: string[] = [];
  // Filled completely before the second loop, so that a word can point to one further down.
  const known = new Set<string>();
  for (const { place, word } of words) {
    if (!word) faults.push(`${place}: the first line is not "word  level /pronunciation/"`);
    if (known.has(word)) faults.push(`${place}: "${word}" is there twice`);
    known.add(word);
  }
  for (const { place, word, senses, seeAlso, files } of words) {
    const fault = (text: string) => faults.push(`${place}: "${word}" ${text}`);
    if (senses.length === 0) fault("has no meaning");
    for (const { part, meaning, examples } of senses) {
      if (!PART_NAMES[part]) fault(`has the unknown part of speech "${part}"`);
      // One Chinese character is enough.
      if (!/[\u3400-\u9fff]/.test(meaning)) fault(`has a meaning without Chinese: ${meaning}`);
      for (const { text, translation } of examples)
        if (!/\*.+\*/.test(text) || !/[\u3400-\u9fff]/.test(translation))
          fault(`has a broken example: ${text}`);
    }
    for (const other of seeAlso) if (!known.has(other) || other === word) fault(`points to "${other}"`);
    for (const file of files) if (!mediaFiles.has(file)) fault(`names the missing file "${file}"`);
  }
  return faults;
}
