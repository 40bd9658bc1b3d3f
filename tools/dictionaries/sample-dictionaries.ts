/*
 * Builds the sample dictionaries and the map from inflected forms to base forms, both from the
 * same text files. readLanguages hides how English and Spanish differ behind two functions for
 * each language, one for forms and one for tables. Both exported functions call it and thus read
 * and check the sources anew, so a faulty dictionary makes either of them throw.
 */
import { createHash } from "node:crypto";
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { derivedUUID } from "../words/compile";
import { englishFormsOf, parseEnglishForms } from "./english-forms";
import { definitionMarkup, type FormTable } from "./markup";
import type { SampleDictionary, SampleEntry } from "./records";
import { type DictionarySource, type DictionaryWord, PART_NAMES, parseDictionary } from "./source";
import { conjugate, parseSpanishForms, spanishFormsOf } from "./spanish-forms";

const FOLDER = fileURLToPath(new URL("../../content/dictionaries/", import.meta.url));
/**
 * By file extension; one that is not listed here leads to an empty type.
 */
const MIME_TYPES: Record<string, string> = { css: "text/css", mp3: "audio/mpeg", svg: "image/svg+xml" };

/** A dictionary's words and what is known about their inflected forms. */
interface Language {
  source: DictionarySource;
  /** Words with irregular forms, in the dictionary or not, and their part codes. */
  irregular: Map<string, string[]>;
  formsOf(word: string, parts: string[]): string[];
  /**
   * Gives undefined for a verb that is not in the list of irregular ones, and its entry then has
   * no table.
   */
  tableOf(verb: string): FormTable | undefined;
}

const read = (name: string): string => readFileSync(join(FOLDER, name), "utf8");

function readLanguages(): Language[] {
  // parseDictionary compares the files that words name with this set.
  const media = new Set(readdirSync(join(FOLDER, "media")));
  const english = parseEnglishForms(read("english-forms.txt"));
  const spanish = parseSpanishForms(read("spanish-forms.txt"));
  // Pairs each word with a list of one part code, ready for the Map constructor.
  const withPart = (words: Iterable<string>, part: string) =>
    Array.from(words, (word) => [word, [part]] as [string, string[]]);
  return [
    {
      source: parseDictionary(read("english.txt"), "english.txt", media),
      irregular: new Map([...withPart(english.plurals.keys(), "n"), ...withPart(english.verbs.keys(), "v")]),
      formsOf: (word, parts) => englishFormsOf(word, parts, english),
      tableOf: (verb) => {
        // The list holds the past tense and the participle, so "go" gives the row go, went, gone
        // under the three column names.
        const forms = english.verbs.get(verb);
        return (
          forms && [
            ["原形", "过去式", "过去分词"],
            [verb, ...forms],
          ]
        );
      },
    },
    {
      source: parseDictionary(read("spanish.txt"), "spanish.txt", media),
      irregular: new Map(withPart(spanish.verbs.keys(), "v")),
      formsOf: (word, parts) => spanishFormsOf(word, parts, spanish),
      tableOf: (verb) => {
        // conjugate would also answer for a regular verb, by rule. This test keeps the table to
        // verbs in the list.
        if (!spanish.verbs.has(verb)) return undefined;
        const { present, past, future } = conjugate(verb, spanish.verbs);
        // Must keep the order of the persons in the tenses of conjugate, because the index joins
        // them: 0 is "yo", 5 is "ellos".
        const persons = ["yo", "tú", "él, ella", "nosotros", "vosotros", "ellos"];
        const rows = persons.map((person, index) => [person, present[index], past[index], future[index]]);
        return [["", "现在时", "过去时", "将来时"], ...rows];
      },
    },
  ];
}

/** The two small dictionaries that the server starts with. */
export function readSampleDictionaries(): SampleDictionary[] {
  return readLanguages().map(({ source, tableOf }) => {
    const { language, name, attribution, words } = source;
    // Takes in the language but none of the content, which goes into the revision alone.
    const id = derivedUUID("veltrana-sample-dictionary-v1", language);
    const entries = words.map((word) => compileEntry(word, language, tableOf));
    // A file that several words share is listed once. The style sheet is added by hand, as every
    // definition needs it and the words name only their own files.
    const files = new Set(["dictionary.css", ...words.flatMap((word) => word.files)]);
    return {
      id,
      // Another content is another revision, as after an import.
      revisionID: derivedUUID(id, createHash("sha256").update(JSON.stringify(entries)).digest("hex")),
      displayName: name,
      attribution,
      languageTag: language,
      assets: Array.from(files, (file) => ({
        key: file,
        mimeType: MIME_TYPES[file.split(".").at(-1) ?? ""] ?? "",
        file,
      })),
      entries,
    };
  });
}

function compileEntry(word: DictionaryWord, language: string, tableOf: Language["tableOf"]): SampleEntry {
  // The table needs a sense as a verb, so a noun that is spelled like an irregular verb gets none.
  const isVerb = word.senses.some(({ part }) => part === "v");
  return {
    headword: word.word,
    partOfSpeech: [...new Set(word.senses.flatMap(({ part }) => PART_NAMES[part] ?? []))],
    levels: [word.level],
    studyDefinitions: word.senses.map(({ meaning }) => meaning),
    definitionHTML: definitionMarkup(word, language, isVerb ? tableOf(word.word) : undefined),
    assets: word.files,
  };
}

/**
 * The base forms of every inflected form, by language, the likeliest first. Verbs come first: "leaves" is more
 * often a form of leave than of leaf.
 */
export function readInflectedForms(): Map<string, Map<string, string[]>> {
  return new Map(
    readLanguages().map(({ source, irregular, formsOf }) => {
      // Starts with the irregular words, so that their forms are known even if the dictionary
      // lacks them. Words of the dictionary then add their own part codes.
      const partsOf = new Map(irregular);
      for (const { word, senses } of source.words)
        partsOf.set(word, [...new Set([...(partsOf.get(word) ?? []), ...senses.map(({ part }) => part)])]);
      const forms = new Map<string, string[]>();
      // The first pass takes only the verb codes, the second all others. New bases go to the end
      // of a form's list, so "leaves" gets leave first and then leaf.
      for (const verbs of [true, false]) {
        for (const [word, parts] of partsOf) {
          // May be empty, and the call below still matters then: formsOf also returns listed forms
          // that depend on no part code. The Set below drops a base that comes up in both passes.
          const codes = parts.filter((part) => (part === "v") === verbs);
          for (const form of formsOf(word, codes))
            forms.set(form, [...new Set([...(forms.get(form) ?? []), word])]);
        }
      }
      return [source.language, forms];
    }),
  );
}
