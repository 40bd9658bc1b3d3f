/*
 * Finds a word's imported entry in steps, from the cheapest to the most costly. An exact lookup
 * tries the prepared library, then the remembered answers, and only then a search on the server;
 * whichever gives an ID, the full detail is loaded by it. The language-aware lookup starts with
 * the exact one and, for English and Spanish, goes on to possible base forms, each asked through
 * the same `loadExact`. What comes back may be a weak match, which is marked so that the caller
 * can look further.
 */
import { isImportedLexemeID, wordHeadwordIdentity } from "../shared/headword-keys";
import {
  dictionaryLanguageMatches,
  dictionaryLearningLanguage,
  dictionaryPrimaryLanguage,
} from "../shared/learning-language";
import { joinOrStart } from "../shared/single-flight";
import { ApiError } from "../shell/api";
import { tr } from "../shell/i18n";
import { exactHeadwords, importedExactDetailKey } from "./exact-headwords";
import { importedInflectionCandidateIsWeak, inflectionCandidateCompatible } from "./inflection-fit";
import { importedWordEntry, rememberImportedSummary, searchLexemes } from "./lexeme-api";
import { loadImportedLexemeDetail } from "./lexeme-details";
import {
  type ImportedLexemeDetail,
  type ImportedLexemeSummary,
  isPortugueseEnglishDictionarySource,
} from "./lexeme-records";
import { importedVocabularyPort } from "./ports";
import { wordInflections } from "./word-inflections";

/** Finds the imported entry of a word, in one language. */

const EXACT_LIMIT = 20;
const MAX_CANDIDATES = 12;
const BATCH = 3;

/**
 * Searches still under way, by language and headword, so that callers who ask for the same word
 * together share one request.
 */
const exactRequests = new Map<string, Promise<ImportedLexemeDetail | undefined>>();

/** The entry whose headword is exactly this word, or nothing. Rejects when a request fails. */
export function loadExactImportedDetailForWord(
  word: string,
  languageTag = "pt",
): Promise<ImportedLexemeDetail | undefined> {
  const key = importedExactDetailKey(word, languageTag);
  // A word without an identity, such as an empty one, could match nothing and is answered without
  // a request.
  if (!wordHeadwordIdentity(word)) return Promise.resolve(undefined);
  const prepared = importedVocabularyPort.library()?.find(word, dictionaryLearningLanguage(languageTag));
  if (prepared) {
    rememberImportedSummary(prepared);
    return loadImportedLexemeDetail(prepared.id);
  }
  const known = exactHeadwords();
  const id = known.get(key);
  if (id) return loadImportedLexemeDetail(id);
  // A key with no ID is a remembered miss. `get` alone can't tell it from a word that was never
  // asked for.
  if (known.has(key)) return Promise.resolve(undefined);
  return joinOrStart(exactRequests, key, () => searchExactly(word, languageTag, key));
}

async function searchExactly(
  word: string,
  languageTag: string,
  key: string,
): Promise<ImportedLexemeDetail | undefined> {
  // Taken before the first await. If the catalog changes during the search, the answer goes into
  // the old map and not into the new one.
  const known = exactHeadwords();
  const language = dictionaryLearningLanguage(languageTag);
  const isTheWord = (entry: { languageTag?: string; headword?: string }) =>
    dictionaryLanguageMatches(entry.languageTag, language) &&
    wordHeadwordIdentity(entry.headword) === wordHeadwordIdentity(word);
  const page = await searchLexemes({ language, q: word.trim(), limit: EXACT_LIMIT });
  const target = (page?.items ?? []).flatMap((item) => importedWordEntry(item) ?? []).find(isTheWord);
  // Noted before the detail is loaded: if that request fails, the next call goes straight to the
  // ID. A search that rejects never gets here, so a failure isn't remembered as a miss.
  known.set(key, target?.id);
  if (!target) return undefined;
  rememberImportedSummary(target);
  const detail = await loadImportedLexemeDetail(target.id);
  return isTheWord(detail) ? detail : undefined;
}

/** Whether a Portuguese entry rests on more than the bilingual dictionary. */
export function importedDetailHasNativePortugueseSource(detail: ImportedLexemeDetail | undefined): boolean {
  if (!detail || dictionaryPrimaryLanguage(detail.languageTag) !== "pt") return false;
  // Built-in word IDs settle the question before the sources are looked at. Without them, an entry
  // with no sources gives false.
  if (detail.builtinWordIDs?.length) return true;
  return (detail.sources ?? []).some((source) => !isPortugueseEnglishDictionarySource(source));
}

/** The entry found is a name or a fragment; a better one may exist in another language. */
export type LanguageAwareDetail = ImportedLexemeDetail & { _lookupWeakInflection?: true };

/** The data files of word forms can't be read. Other languages may still have the word. */
export class WordFormDataError extends Error {
  override readonly name = "WordFormDataError";
}

export interface LanguageAwareOptions {
  /** An entry already known to be the base form of the word. */
  knownLocalLemma?: ImportedLexemeSummary | undefined;
  loadExact?: (word: string, languageTag: string) => Promise<ImportedLexemeDetail | undefined>;
}

export const isAuthorizationError = (error: unknown): boolean =>
  error instanceof ApiError && (error.status === 401 || error.status === 403);

/**
 * The imported entry of a word as written or, in English and Spanish, of its base form. Portuguese forms are
 * the business of the app's own vocabulary.
 */
export async function loadLanguageAwareImportedDetailForWord(
  rawWord: string,
  sourceLanguageTag = "pt",
  { knownLocalLemma, loadExact = loadExactImportedDetailForWord }: LanguageAwareOptions = {},
): Promise<LanguageAwareDetail | undefined> {
  const surface = rawWord.trim();
  if (!surface) return undefined;
  // Portuguese ends here after one question: "casas" with "pt-BR" is asked once, as "pt".
  if (dictionaryPrimaryLanguage(sourceLanguageTag) === "pt") return loadExact(surface.normalize("NFC"), "pt");
  const language = dictionaryLearningLanguage(sourceLanguageTag);
  const exact = await loadExact(surface, language);
  // Other languages end here too, with or without an entry; only English and Spanish go on to base
  // forms.
  if (exact || (language !== "en" && language !== "es")) return exact;

  const candidates = await baseForms(surface, language);
  // A known base form that passes the checks is returned as it is, its summary standing for the
  // detail, and saves the requests of the search.
  if (knownLocalLemma && fitsKnownLemma(knownLocalLemma, surface, language, candidates))
    return knownLocalLemma;
  return searchBaseForms(surface, language, candidates, loadExact);
}

async function baseForms(surface: string, language: string): Promise<string[]> {
  // Given an error class of its own, so that unreadable form data can be told from a failed
  // request.
  const candidates = await wordInflections.candidates(surface, language).catch(() => {
    throw new WordFormDataError(
      tr(
        "无法读取本地词形资料，请重新打开查词。",
        "Word-form data could not be read. Please reopen the word lookup.",
        "Não foi possível ler os dados de flexão. Volte a abrir a consulta.",
      ),
    );
  });
  // Starts with the empty identity and that of the written form, which has already been asked for
  // without success.
  const seen = new Set(["", wordHeadwordIdentity(surface)]);
  const distinct = candidates.filter((candidate) => {
    const identity = wordHeadwordIdentity(candidate);
    // `add` returns the set, which is truthy, so a new identity is noted and kept in one step.
    // Duplicates go before the cut to twelve and take up no places.
    return !seen.has(identity) && seen.add(identity);
  });
  return distinct.slice(0, MAX_CANDIDATES);
}

function fitsKnownLemma(
  lemma: ImportedLexemeSummary,
  surface: string,
  language: string,
  candidates: readonly string[],
): boolean {
  const headword = lemma.headword || lemma.word;
  return (
    isImportedLexemeID(lemma.id) &&
    dictionaryLanguageMatches(lemma.languageTag, language) &&
    candidates.some((candidate) => wordHeadwordIdentity(candidate) === wordHeadwordIdentity(headword)) &&
    inflectionCandidateCompatible(lemma, surface, headword, language) &&
    !importedInflectionCandidateIsWeak(lemma, surface, headword, language)
  );
}

/** Asks for a few base forms at a time, in order. Only a refused authorization ends the search early. */
async function searchBaseForms(
  surface: string,
  language: string,
  candidates: readonly string[],
  loadExact: NonNullable<LanguageAwareOptions["loadExact"]>,
): Promise<LanguageAwareDetail | undefined> {
  let weak: ImportedLexemeDetail | undefined;
  const failures: unknown[] = [];
  for (let start = 0; start < candidates.length; start += BATCH) {
    const batch = candidates.slice(start, start + BATCH);
    // Twelve candidates make four batches. `allSettled` waits for the whole batch and keeps its
    // order, so an earlier candidate wins even when a later one answers first, and one failure
    // doesn't discard the other answers.
    const results = await Promise.allSettled(batch.map((candidate) => loadExact(candidate, language)));
    for (const result of results) if (result.status === "rejected") failures.push(result.reason);
    const refused = failures.find(isAuthorizationError);
    // Thrown before the batch's results are looked at, so a refusal counts more than an entry
    // found beside it.
    if (refused) throw refused;
    for (const [index, result] of results.entries()) {
      const detail = result.status === "fulfilled" ? result.value : undefined;
      const candidate = batch[index] ?? "";
      if (!detail || !inflectionCandidateCompatible(detail, surface, candidate, language)) continue;
      // The first entry that fits well ends the search, and the remaining batches are never sent.
      if (!importedInflectionCandidateIsWeak(detail, surface, candidate, language)) return detail;
      // Only the first weak entry is kept, as the candidates come in order.
      weak ??= detail;
    }
  }
  if (weak) return { ...weak, _lookupWeakInflection: true };
  // Reached when no entry was usable. If one request failed and the others found nothing, the
  // caller gets that failure; undefined means that every candidate was answered.
  if (failures.length) throw failures[0];
  return undefined;
}
