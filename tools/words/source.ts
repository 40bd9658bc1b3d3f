/**
 * The source of the app's own vocabulary: text files of short blocks, one for each headword, separated by blank lines.
 *
 *   casa  f A1 /ˈkazɐ/ house, home            headword, two spaces, parts, level, pronunciation, English gloss
 *   房子；家                                   short meaning
 *   指供人居住的房屋，也指自己的家。              explanation, one paragraph a line
 *   - Minha *casa* fica perto. | 我家很近。     example with the word marked, and its translation
 *   = lar                                     synonyms;  ≠ antonyms;  + derived words;  ~ related words
 *
 * A second pronunciation after PT, as in /ˈlejtʃi/ PT /ˈlɐjtɨ/, is the European one where it differs strongly.
 * An inflected form with an entry of its own names its base word in a line "< base", and a word may have a picture
 * from content/dictionaries/media in a line "! house.svg". Lines with # are remarks.
 */

export interface WordExample {
  text: string;
  translation: string;
}

export interface WordSource {
  place: string;
  word: string;
  parts: string[];
  level: string;
  pronunciation: string;
  english: string;
  meaning: string;
  explanation: string[];
  examples: WordExample[];
  synonyms: string[];
  antonyms: string[];
  derivatives: string[];
  related: string[];
  parent?: string;
  picture?: string;
}

export interface ParsedWords {
  words: WordSource[];
  faults: string[];
}

export interface TextBlock {
  place: string;
  lines: string[];
}

const HEADER =
  /^(?<word>\S.*?) {2,}(?<parts>[a-z]+(?: [a-z]+)*) (?<level>\w+) \/(?<ipa>[^/]+)\/(?: PT \/(?<european>[^/]+)\/)? (?<english>.+)$/;

const RELATION_LINES = { "=": "synonyms", "≠": "antonyms", "+": "derivatives", "~": "related" } as const;

/** The blocks of a source file, without remarks; `place` is "file:line" of a block's first line. */
export function textBlocks(text: string, file: string): TextBlock[] {
  const blocks: TextBlock[] = [];
  let open: TextBlock | undefined;
  for (const [index, line] of text.split("\n").entries()) {
    if (line.startsWith("#")) continue;
    if (!line.trim()) {
      open = undefined;
    } else if (open) {
      open.lines.push(line.trimEnd());
    } else {
      open = { place: `${file}:${index + 1}`, lines: [line.trimEnd()] };
      blocks.push(open);
    }
  }
  return blocks;
}

export function parseWords(text: string, file: string): ParsedWords {
  const words: WordSource[] = [];
  const faults: string[] = [];
  for (const block of textBlocks(text, file)) {
    const [header = "", ...lines] = block.lines;
    const fields = HEADER.exec(header)?.groups;
    if (!fields) {
      faults.push(
        `${block.place}: the first line is not "word  parts level /pronunciation/ English": ${header}`,
      );
      continue;
    }
    const word: WordSource = {
      place: block.place,
      word: fields.word ?? "",
      parts: (fields.parts ?? "").split(" "),
      level: fields.level ?? "",
      // The page puts the outer slashes around the whole text.
      pronunciation: fields.european ? `${fields.ipa}/ · PT /${fields.european}` : (fields.ipa ?? ""),
      english: fields.english ?? "",
      meaning: "",
      explanation: [],
      examples: [],
      synonyms: [],
      antonyms: [],
      derivatives: [],
      related: [],
    };
    for (const line of lines) readLine(word, line);
    words.push(word);
  }
  return { words, faults };
}

function readLine(word: WordSource, line: string): void {
  const mark = line.slice(0, 2);
  const rest = line.slice(2).trim();
  if (mark === "- ") {
    const [text = "", translation = ""] = rest.split(" | ");
    word.examples.push({ text, translation });
  } else if (mark === "< ") {
    word.parent = rest;
  } else if (mark === "! ") {
    word.picture = rest;
  } else if (mark[1] === " " && mark[0] && mark[0] in RELATION_LINES) {
    word[RELATION_LINES[mark[0] as keyof typeof RELATION_LINES]].push(...rest.split(", "));
  } else if (!word.meaning) {
    word.meaning = line;
  } else {
    word.explanation.push(line);
  }
}
