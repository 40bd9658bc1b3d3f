import { formalWordLanguage, type LearningLanguageTag } from "../shared/learning-language";
import { sha256Hex } from "../shared/sha256";
import { words } from "../words/state";
import { isFormalWord } from "../words/word-index-merge";
import type { WordIndexEntry } from "../words/word-records";
import type { ImportedLexemeSummary } from "./lexeme-records";
import { importedVocabularyPort } from "./ports";

/**
 * A reviewer can take an English or Spanish entry of an imported dictionary into the app's own vocabulary. The
 * word made from it stands for the entry in lists, while study and favorites go on under the entry's ID.
 */

/** The ID of the word made from an imported entry: the same on every device. Empty where none can be made. */
export function importedFormalWordID(language: string, sourceID: unknown): string {
  if ((language !== "en" && language !== "es") || !/^[0-9a-f]{64}$/.test(String(sourceID))) return "";
  const digits = [...sha256Hex(`veltrana-imported-word-v1\0${language}\0${sourceID}`).slice(0, 32)];
  digits[12] = "8";
  digits[16] = ((Number.parseInt(digits[16] ?? "", 16) & 3) | 8).toString(16);
  return digits.join("").replace(/^(.{8})(.{4})(.{4})(.{4})/, "$1-$2-$3-$4-");
}

export function samePromotedHeadword(left: unknown, right: unknown): boolean {
  if (typeof left !== "string" || typeof right !== "string" || !left) return false;
  return left.normalize("NFC") === right.normalize("NFC");
}

/** Whether a word was made from an imported entry, and not merely linked to it. */
export function isPromotedWord(
  word: Pick<WordIndexEntry, "id" | "languageTag" | "sourceImportedLexemeID">,
): boolean {
  const promotedID = importedFormalWordID(formalWordLanguage(word), word.sourceImportedLexemeID);
  return promotedID !== "" && promotedID === word.id.toLowerCase();
}

interface FormalWordIndex {
  words: readonly WordIndexEntry[];
  byLanguage: Map<LearningLanguageTag, WordIndexEntry[]>;
  bySource: Map<string, WordIndexEntry>;
}

let index: FormalWordIndex | undefined;

/** Rebuilt whenever the vocabulary was published anew. */
function formalWordIndex(): FormalWordIndex {
  if (index?.words === words.words) return index;
  index = { words: words.words, byLanguage: new Map(), bySource: new Map() };
  for (const word of words.words) {
    if (!isFormalWord(word)) continue;
    const language = formalWordLanguage(word);
    const list = index.byLanguage.get(language);
    if (list) list.push(word);
    else index.byLanguage.set(language, [word]);
    if (isPromotedWord(word)) index.bySource.set(`${language}\0${word.sourceImportedLexemeID}`, word);
  }
  return index;
}

const NONE: readonly WordIndexEntry[] = Object.freeze([]);

export function formalWordsForLanguage(language: LearningLanguageTag): readonly WordIndexEntry[] {
  return formalWordIndex().byLanguage.get(language) ?? NONE;
}

type ImportedEntry = Pick<ImportedLexemeSummary, "id" | "languageTag"> & { word?: string; headword?: string };

/** The word made from an imported entry, as long as both still have the same headword. */
export function formalWordForImportedEntry(
  entry: ImportedEntry | undefined,
  language?: string,
): WordIndexEntry | undefined {
  if (!entry) return undefined;
  const key = `${formalWordLanguage({ languageTag: language ?? entry.languageTag })}\0${entry.id}`;
  const word = formalWordIndex().bySource.get(key);
  return samePromotedHeadword(word?.word, entry.headword || entry.word) ? word : undefined;
}

/** An imported entry as lists show it: with the labels that a reviewer gave the word made from it. */
export function promotedVocabularyEntry(
  entry: ImportedLexemeSummary,
  language: string,
): ImportedLexemeSummary {
  const word = formalWordForImportedEntry(entry, language);
  if (word) return { ...entry, tags: [...word.tags], levels: [...word.levels], formalWordID: word.id };
  if (!entry.formalWordID) return entry;
  const original = importedVocabularyPort.library()?.find(entry.headword || entry.word, language);
  return original?.id === entry.id ? original : entry;
}

/** One of the app's own words as study and favorites hold it. */
export function formalStudyEntry(word: WordIndexEntry): WordIndexEntry & { formalWordID?: string } {
  if (!word.sourceImportedLexemeID || !isPromotedWord(word)) return word;
  return { ...word, id: word.sourceImportedLexemeID, formalWordID: word.id, imported: false };
}
