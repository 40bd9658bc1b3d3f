import type { DictionaryCatalogEntry, ImportedLexemeSummary } from "./lexeme-records";

export interface DictionariesState {
  /** The published dictionaries in the server's order. A list is replaced, never changed. */
  dictionaryCatalog: readonly DictionaryCatalogEntry[];
  dictionaryCatalogLoaded: boolean;
  dictionaryCatalogLoading: boolean;
  /** Why the last load failed; empty after a success. */
  dictionaryCatalogError: string;
  /** 0 while there is no usable catalog. */
  dictionaryCatalogLoadedAt: number;
  /** Every imported entry seen so far in its list form. Written through `rememberImportedSummary`. */
  importedLexemeByID: Map<string, ImportedLexemeSummary>;
}

export const dictionaries: DictionariesState = {
  dictionaryCatalog: [],
  dictionaryCatalogLoaded: false,
  dictionaryCatalogLoading: false,
  dictionaryCatalogError: "",
  dictionaryCatalogLoadedAt: 0,
  importedLexemeByID: new Map(),
};
