import { isImportedLexemeID } from "../shared/headword-keys";
import type { WordIndexEntry } from "./word-records";

/** A record of the server's list; a deletion carries nothing but its ID. */
export type ServerWord = WordIndexEntry | { id: string; deleted: true };

export function sortWords(entries: Iterable<WordIndexEntry>): WordIndexEntry[] {
  const { compare } = new Intl.Collator("pt");
  return [...entries].sort((left, right) => compare(left.word, right.word));
}

/** A record with everything that readers rely on, or nothing for one that can't be a word. */
function readWord(record: WordIndexEntry): WordIndexEntry | undefined {
  if (typeof record.id !== "string" || typeof record.word !== "string" || !record.word.trim())
    return undefined;
  if (record.tags && record.levels) return record;
  return { ...record, tags: record.tags ?? [], levels: record.levels ?? [] };
}

/** The app's own list with the server's words in place of those that carry the same ID. */
export function mergeWordIndex(
  bundled: readonly WordIndexEntry[],
  server: readonly ServerWord[] = [],
): Map<string, WordIndexEntry> {
  const merged = new Map<string, WordIndexEntry>();
  const put = (record: WordIndexEntry) => {
    const entry = readWord(record);
    if (entry) merged.set(entry.id, entry);
  };
  bundled.forEach(put);
  for (const record of server) {
    if (record.deleted) merged.delete(record.id);
    else put(record as WordIndexEntry);
  }
  return merged;
}

/** Repeats on a merged list what was edited or deleted while the server's list was on its way. */
export function replayChanges(
  merged: Map<string, WordIndexEntry>,
  before: ReadonlyMap<string, WordIndexEntry>,
  now: ReadonlyMap<string, WordIndexEntry>,
): void {
  if (before === now) return;
  for (const [id, entry] of now) if (before.get(id) !== entry) merged.set(id, entry);
  for (const id of before.keys()) if (!now.has(id)) merged.delete(id);
}

/** A word of the app's own vocabulary: neither removed nor taken from an imported dictionary. */
export function isFormalWord(entry: WordIndexEntry): boolean {
  return !entry.deleted && !entry.imported && !isImportedLexemeID(entry.id);
}
