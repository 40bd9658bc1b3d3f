import { isImportedLexemeID } from "../shared/headword-keys";
import { canonicalDictionaryLanguageTag } from "../shared/learning-language";
import { api } from "../shell/api";
import { tr } from "../shell/i18n";
import { mergeSummary, primary } from "./imported-rules";
import type {
  ImportedLexemeDetail,
  ImportedLexemeSummary,
  LexemeItem,
  LexemeResolveReply,
  LexemeSearchPage,
} from "./lexeme-records";
import { dictionaries } from "./state";

/** The way in which the server derives the IDs of entries; sent along so that it can change one day. */
const IDENTITY = "accent-v1";

export interface LexemeSearch {
  language: string;
  /** Empty lists everything. */
  q: string;
  /** Searches one dictionary only. */
  dictionaryID?: string;
  /** Asks for the entries prepared for study. */
  prepared?: boolean;
  limit: number;
  cursor?: string | null;
}

export function searchLexemes(search: LexemeSearch): Promise<LexemeSearchPage | undefined> {
  const { language, q, dictionaryID, prepared, limit, cursor } = search;
  const parameters = new URLSearchParams({ identity: IDENTITY, language, q });
  if (dictionaryID) parameters.set("dictionaryID", dictionaryID);
  if (prepared) parameters.set("prepared", "1");
  parameters.set("limit", String(limit));
  if (cursor) parameters.set("cursor", cursor);
  return api(`api/native/lexemes/search?${parameters}`);
}

export function fetchLexeme(id: string): Promise<ImportedLexemeDetail | undefined> {
  return api(`api/native/lexemes/${encodeURIComponent(id)}?identity=${IDENTITY}`);
}

/** At most 200 IDs at once. */
export function resolveLexemes(
  ids: readonly string[],
  auth = false,
): Promise<LexemeResolveReply | undefined> {
  return api("api/native/lexemes/resolve", { method: "POST", body: { ids, identity: IDENTITY }, auth });
}

/** The list form of an entry that the server sent, or nothing for one without an ID or a headword. */
export function importedWordEntry(item: LexemeItem | undefined): ImportedLexemeSummary | undefined {
  if (!item || !isImportedLexemeID(item.id)) return undefined;
  const normalizedHeadword = item.normalizedHeadword?.trim() ?? "";
  const word = item.headword?.trim() || normalizedHeadword;
  if (!word) return undefined;
  return {
    id: item.id.toLowerCase(),
    legacyIDs: (item.legacyIDs ?? []).filter(isImportedLexemeID),
    word,
    headword: word,
    normalizedHeadword: normalizedHeadword || word,
    languageTag: canonicalDictionaryLanguageTag(item.languageTag),
    letter: [...word][0]?.toUpperCase() ?? "#",
    tags: Array.isArray(item.partOfSpeech)
      ? item.partOfSpeech
      : [tr("导入词典", "Imported dictionary", "Dicionário importado")],
    levels: item.levels ?? [],
    sceneCategoryIDs: item.sceneCategoryIDs ?? [],
    studyDefinitions: item.studyDefinitions ?? [],
    studyVersion: item.studyVersion ?? 0,
    gradeSource: item.gradeSource ?? "",
    sourceCount: item.sourceCount ?? 0,
    hasBuiltinWord: item.hasBuiltinWord ?? false,
    imported: true,
  };
}

export function rememberImportedSummary(summary: ImportedLexemeSummary): void {
  dictionaries.importedLexemeByID.set(summary.id, summary);
}

/**
 * The list form of a whole entry. A whole entry often lacks the labels that its list form came with, so what is
 * already known of them stays.
 */
export function summaryOfDetail(detail: ImportedLexemeDetail): ImportedLexemeSummary | undefined {
  const fresh = importedWordEntry({
    ...detail,
    sourceCount: detail.sources?.length ?? 0,
    hasBuiltinWord: Boolean(detail.hasBuiltinWord || detail.builtinWordIDs?.length),
  });
  const known = fresh && dictionaries.importedLexemeByID.get(fresh.id);
  if (!fresh || !known) return fresh;
  const named = Array.isArray(detail.partOfSpeech) ? fresh : { ...fresh, tags: [] };
  const { partOfSpeech = [], ...merged } = mergeSummary(known, named, primary(fresh.languageTag));
  return {
    ...fresh,
    tags: partOfSpeech,
    levels: merged.levels ?? [],
    sceneCategoryIDs: merged.sceneCategoryIDs ?? [],
    studyDefinitions: merged.studyDefinitions ?? [],
    studyVersion: merged.studyVersion ?? 0,
    gradeSource: merged.gradeSource ?? "",
  };
}
