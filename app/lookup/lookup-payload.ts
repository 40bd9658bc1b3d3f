import type { ImportedLexemeDetail, ImportedLexemeSummary } from "../dictionaries/lexeme-records";
import { isImportedLexemeID, wordHeadwordIdentity } from "../shared/headword-keys";
import { dictionaryLanguageMatches } from "../shared/learning-language";
import { accountContext, currentAccountContext } from "../shell/account-context";
import { tr } from "../shell/i18n";
import { abortError, isAbort } from "../shell/problems";
import { id } from "../shell/text";
import { vocabularyPort } from "../words/ports";
import { vocabularyIndexFingerprint, type WordDetail, type WordIndexEntry } from "../words/word-records";
import type { LookupLanguage } from "./formal-words";
import { isLookupSummary, type LookupEntry } from "./lookup-cache";
import { lookup } from "./state";
import { formalWordBody, importedWordBody } from "./word-body";

/** An entry made from what a list knows of a word: its meaning, no explanation and no relations. */
export interface WordLookupPreview extends WordDetail {
  videoPreview: true;
}

interface LookupResult {
  /** The tapped word without what surrounded it. */
  surface: string;
  /** The language in which it was found. */
  resolvedLanguage: LookupLanguage;
}

/** An entry shown in the form of the app's own words; also an imported one until its definitions are there. */
export interface OwnWordPayload extends LookupResult {
  imported: false;
  entry: WordIndexEntry | ImportedLexemeSummary;
  detail: WordDetail | WordLookupPreview;
  /** ID of the element that takes the imported dictionaries' entry beside the app's own; only for own words. */
  slotID?: string;
  /** Only on previews: loads the whole entry. To be run at most once. */
  bodyRequest?: () => Promise<WordLookupPayload>;
  /** The imported entry of the same word, when the device has it. */
  importedRequest?: Promise<ImportedLexemeDetail>;
}

/** An entry shown with the definitions of the imported dictionaries. */
export interface ImportedWordPayload extends LookupResult {
  imported: true;
  entry?: undefined;
  detail: ImportedLexemeDetail;
}

export type WordLookupPayload = OwnWordPayload | ImportedWordPayload;

/**
 * Runs a step again that background work has cut off (new dictionaries, for example) while its result is still
 * wanted. Cut off twice, it fails like anything else: nobody but a newer lookup ends a lookup quietly.
 */
export async function onceMoreIfCancelled<T>(isWanted: () => boolean, run: () => Promise<T>): Promise<T> {
  const cutOff = (error: unknown): undefined => {
    if (!isAbort(error) || !isWanted()) throw error;
  };
  const first = await run().then((value) => ({ value }), cutOff);
  const result = first ?? (await run().then((value) => ({ value }), cutOff));
  if (result) return result.value;
  throw new Error(
    tr(
      "查词被中断，请重试。",
      "The lookup was interrupted. Please try again.",
      "A consulta foi interrompida. Tente novamente.",
    ),
  );
}

function whileAccountStays(): () => boolean {
  const context = accountContext();
  return () => currentAccountContext(context);
}

function previewMeaning(entry: WordIndexEntry | ImportedLexemeSummary): string {
  const definitions = "studyDefinitions" in entry ? (entry.studyDefinitions ?? []) : [];
  const meaning = "meaning" in entry ? entry.meaning : undefined;
  return (
    definitions.filter((text) => text.trim()).join("；") ||
    meaning?.trim() ||
    (entry.imported ? "" : vocabularyPort.entrySummary(entry as WordIndexEntry))
  );
}

/** The preview of a word, or nothing when no short meaning of it is known. */
export function videoWordPreviewDetail(
  entry: WordIndexEntry | ImportedLexemeSummary,
  language: string,
): WordLookupPreview | undefined {
  const meaning = previewMeaning(entry);
  if (!meaning) return undefined;
  const item = { ...entry, word: entry.word, languageTag: language, meaning };
  return { item, notion: { blocks: [] }, videoPreview: true };
}

/** The full entry loaded earlier, if it still describes this word. */
function storedDetail(entry: WordIndexEntry, language: string): WordDetail | undefined {
  const detail = lookup.wordDetails.get(entry.id);
  const item = detail?.item;
  const isValid =
    item &&
    !item.deleted &&
    dictionaryLanguageMatches(item.languageTag || entry.languageTag, language) &&
    wordHeadwordIdentity(item.word) === wordHeadwordIdentity(entry.word) &&
    vocabularyIndexFingerprint(item) === vocabularyIndexFingerprint(entry);
  return isValid ? detail : undefined;
}

/** One of the app's own words with what is at hand, or nothing when that is no more than its name. */
export function formalPreviewPayload(
  entry: WordIndexEntry,
  surface: string,
  resolvedLanguage: LookupLanguage,
): OwnWordPayload | undefined {
  const detail = storedDetail(entry, resolvedLanguage) ?? videoWordPreviewDetail(entry, resolvedLanguage);
  if (!detail) return undefined;
  const isWanted = whileAccountStays();
  return {
    ...formalPayload(entry, detail, surface, resolvedLanguage),
    bodyRequest: () =>
      onceMoreIfCancelled(isWanted, async () =>
        formalPayload(entry, await formalWordBody(entry, resolvedLanguage), surface, resolvedLanguage),
      ),
  };
}

export function formalPayload(
  entry: WordIndexEntry,
  detail: WordDetail,
  surface: string,
  resolvedLanguage: LookupLanguage,
  importedDetail?: ImportedLexemeDetail,
): OwnWordPayload {
  return {
    imported: false,
    entry,
    detail,
    surface,
    resolvedLanguage,
    slotID: `video-imported-dictionary-${id()}`,
    ...(importedDetail && { importedRequest: Promise.resolve(importedDetail) }),
  };
}

/** A word of the imported dictionaries; nothing when the entry is none or belongs to another language. */
export async function dictionaryImportedLookupPayload(
  detail: LookupEntry | undefined,
  surface: string,
  resolvedLanguage: LookupLanguage,
  isCurrent: () => boolean = () => true,
): Promise<WordLookupPayload | undefined> {
  if (!detail || !isImportedLexemeID(detail.id)) return undefined;
  if (!dictionaryLanguageMatches(detail.languageTag, resolvedLanguage)) return undefined;
  const whole = (loaded: ImportedLexemeDetail): ImportedWordPayload => ({
    imported: true,
    detail: loaded,
    surface,
    resolvedLanguage,
  });
  if (!isLookupSummary(detail)) return whole(detail);

  const { _videoLookupSummary, ...summary } = detail;
  const entry: ImportedLexemeSummary = {
    ...summary,
    word: summary.headword || summary.word,
    languageTag: resolvedLanguage,
  };
  const preview = videoWordPreviewDetail(entry, resolvedLanguage);
  if (!preview) {
    const loaded = await importedWordBody(entry, resolvedLanguage);
    if (!isCurrent()) throw abortError();
    return whole(loaded);
  }
  const isWanted = whileAccountStays();
  return {
    imported: false,
    entry,
    detail: preview,
    surface,
    resolvedLanguage,
    bodyRequest: () =>
      onceMoreIfCancelled(isWanted, async () => whole(await importedWordBody(entry, resolvedLanguage))),
  };
}
