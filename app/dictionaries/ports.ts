import { definePort } from "../shell/ports";
import type { DictionaryCatalogEntry, ImportedLexemeDetail, ImportedLexemeSummary } from "./lexeme-records";

/** What lookups need of the English and Spanish lists that the device keeps for study. */
export interface PreparedLibrary {
  /** The entry of a headword in the language that the library holds at the moment. */
  find(word: string, language: string): ImportedLexemeSummary | undefined;
  /** A list entry seen lately, with its definitions. */
  summary(id: string): Partial<ImportedLexemeSummary> | undefined;
  /** Changes whenever what the library holds becomes void. */
  generation(): number;
  /** The stored copy of a whole entry, if all its dictionaries are still current. */
  detail(id: string, catalog: readonly DictionaryCatalogEntry[]): Promise<ImportedLexemeDetail | undefined>;
  /** Keeps a copy of a whole entry unless the generation has changed. */
  cacheDetail(detail: ImportedLexemeDetail, generation: number): Promise<unknown>;
}

export const importedVocabularyPort = definePort({
  library: (): PreparedLibrary | undefined => undefined,
  /** Language tags of the saved words that come from dictionaries. */
  favoriteLanguages: (): string[] => [],
  /** Repeats the search of the words tab in the dictionaries. */
  scheduleSearch: (_force: boolean): void => {},
  /** Brings the list of the current learning language up to date. */
  prepare: (): void => {},
  /** Prepares the other lists while nothing else is going on. Called after every load of the catalog. */
  prewarm: (): void => {},
});
