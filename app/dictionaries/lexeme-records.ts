import { API_BASE } from "../shell/settings";
import type { VocabularyEntry } from "../words/word-records";

/** The records of imported dictionaries, as the server sends them and the page keeps them. */

export interface DictionaryCatalogEntry {
  id: string;
  displayName: string;
  languageTag: string;
  languages?: readonly string[];
  status?: string;
  hidden?: boolean;
  entryCount?: number;
  currentRevisionID?: string;
}

/** The list form of an imported entry as the server sends it. Only the ID and a headword can be relied on. */
export interface LexemeItem {
  id: string;
  legacyIDs?: readonly string[];
  headword?: string;
  normalizedHeadword?: string;
  word?: string;
  languageTag?: string;
  /** The language of the dictionary side that the entry was taken from. */
  sourceLanguageTag?: string;
  partOfSpeech?: readonly string[];
  tags?: readonly string[];
  levels?: readonly string[];
  sceneCategoryIDs?: readonly string[];
  studyDefinitions?: readonly string[];
  /** Above 0 once the server has prepared the entry for study. */
  studyVersion?: number;
  gradeSource?: string;
  gradeVersion?: number;
  classificationSource?: string;
  coreEligibility?: boolean;
  coreReason?: string;
  sourceCount?: number;
  hasBuiltinWord?: boolean;
}

export interface LexemeSearchPage {
  identity?: string;
  languageTag?: string;
  identityLanguageTag?: string;
  query?: string;
  items?: readonly LexemeItem[];
  total?: number;
  nextCursor?: string | null;
  preparationComplete?: boolean;
  unresolvedSourceCount?: number;
  classificationUpdate?: {
    languageTag: string;
    revision: string;
    ids: readonly string[];
    sourceRevisions: readonly { dictionaryID: string; revisionID: string }[];
  };
}

export interface LexemeResolveReply {
  identity?: string;
  items?: readonly LexemeItem[];
  missingIDs?: readonly string[];
  ambiguousIDs?: readonly string[];
}

export interface DictionaryAsset {
  key: string;
  url: string;
  mimeType: string;
}

/** What one dictionary says about a headword. */
export interface ImportedDictionarySource {
  id: string;
  dictionaryID: string;
  dictionaryName?: string;
  revisionID?: string;
  attribution?: string;
  definitionHTML?: string;
  definitionText?: string;
  assets?: readonly DictionaryAsset[];
  studyDefinitions?: readonly string[];
  ordinal?: number;
}

/** The places where dictionaries name a part of speech; values are texts or lists of them. */
export interface GrammarEvidence {
  tags?: unknown;
  partOfSpeech?: unknown;
  pos?: unknown;
  grammaticalClass?: unknown;
  studyDefinitions?: unknown;
}

/** A whole imported entry with the definitions of every dictionary that has the headword. */
export interface ImportedLexemeDetail {
  id: string;
  legacyIDs?: readonly string[];
  languageTag?: string;
  sourceLanguageTag?: string;
  headword?: string;
  normalizedHeadword?: string;
  word?: string;
  builtinWordIDs?: readonly string[];
  hasBuiltinWord?: boolean;
  sources?: readonly ImportedDictionarySource[];
  studyDefinitions?: readonly string[];
  levels?: readonly string[];
  tags?: readonly string[];
  partOfSpeech?: readonly string[];
  senses?: readonly GrammarEvidence[];
  item?: GrammarEvidence;
}

/** The list form of an imported entry as the page keeps it. */
export interface ImportedLexemeSummary extends VocabularyEntry {
  imported: true;
  languageTag: string;
  legacyIDs: readonly string[];
  headword: string;
  normalizedHeadword: string;
  sceneCategoryIDs: readonly string[];
  studyVersion: number;
  gradeSource: string;
  sourceCount: number;
  sourceLanguageTag?: string;
  /** Absent where a long list is kept without them. */
  studyDefinitions?: readonly string[];
  hasBuiltinWord?: boolean;
  /** The app's own word that stands for this entry in lists, once a reviewer promoted it. */
  formalWordID?: string;
}

/** The bilingual dictionary whose Portuguese entries alone don't prove that a word is Portuguese. */
export function isPortugueseEnglishDictionarySource(source: ImportedDictionarySource): boolean {
  return [source.dictionaryName, source.attribution].includes("葡英英葡词典");
}

/**
 * The address of a dictionary's file when it may be loaded: https, without user name and password. The app's own
 * server may be reached otherwise while it runs on the developer's machine.
 */
export function signedDictionaryAssetURL(
  asset: Pick<DictionaryAsset, "url"> | undefined,
): string | undefined {
  try {
    const url = new URL(asset?.url ?? "");
    const isSafe = url.protocol === "https:" || url.origin === new URL(API_BASE).origin;
    return isSafe && !url.username && !url.password ? url.href : undefined;
  } catch {
    return undefined;
  }
}
