import { readFileSync } from "node:fs";
import { wordHeadwordIdentity } from "../../app/shared/headword-keys";
import { readWordSources } from "../../tools/build-words";
import { type CompiledWord, compileWords, wordID } from "../../tools/words/compile";
import { parseWords } from "../../tools/words/source";

export interface SampleWords {
  /** Every word with its full entry as a reviewer left it. */
  words: Map<string, CompiledWord>;
  /** The words that differ from those that ship with the app. */
  changed: Set<string>;
  deleted: string[];
}

/** Words that reviewers removed: forms such as "viva" lead to their base word without an entry of their own. */
const DELETED_WORDS = ["viva"];

let sample: SampleWords | undefined;

/** The vocabulary of the server, compiled once for all servers of this process. */
export function sampleWords(): SampleWords {
  if (sample) return sample;
  const file = "content/words-server/changes.txt";
  const { words: changes, faults } = parseWords(readFileSync(file, "utf8"), file);
  if (faults.length) throw new Error(faults.join("\n"));
  const changed = new Set(changes.map(({ word }) => wordID(word)));
  const replaced = new Set([...changes.map(({ word }) => word), ...DELETED_WORDS].map(wordHeadwordIdentity));
  const shipped = readWordSources();
  const known = new Set(shipped.map(({ word }) => wordID(word)));
  const kept = shipped.filter(({ word }) => !replaced.has(wordHeadwordIdentity(word)));
  const compiled = compileWords([...kept, ...changes]).map((word) =>
    // A word that doesn't ship with the app has no detail file there.
    known.has(word.entry.id) ? word : { ...word, entry: { ...word.entry, shard: "cloud" } },
  );
  sample = {
    words: new Map(compiled.map((word) => [word.entry.id, word])),
    changed,
    deleted: DELETED_WORDS.map(wordID),
  };
  return sample;
}
