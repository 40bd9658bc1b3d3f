/*
 * Answers a word with an imported entry in stages that grow dearer: what the device holds, then a
 * remembered absence, then one server request shared by all who ask for the same word and
 * language. The server stage reads the entry under an ID derived from the word where that is
 * permitted, and otherwise searches for the exact headword. What it finds goes into the lookup
 * cache taken at the start. After each wait for the server that cache is compared with the current
 * one, so an answer for an earlier account or catalogue ends in an abort error and isn't stored.
 */
import { exactHeadwords, importedExactDetailKey } from "../dictionaries/exact-headwords";
import {
  fetchLexeme,
  importedWordEntry,
  rememberImportedSummary,
  searchLexemes,
  summaryOfDetail,
} from "../dictionaries/lexeme-api";
import {
  cachedImportedDetail,
  cacheImportedLexemeDetail,
  pendingImportedDetail,
} from "../dictionaries/lexeme-details";
import type {
  ImportedLexemeDetail,
  ImportedLexemeSummary,
  LexemeItem,
  LexemeSearchPage,
} from "../dictionaries/lexeme-records";
import { importedVocabularyPort } from "../dictionaries/ports";
import { dropOldest } from "../shared/capped-map";
import {
  isImportedLexemeID,
  type LexemeIdentity,
  videoDictionaryIdentity,
  videoTokenHeadwordIdentity,
  wordHeadwordIdentity,
} from "../shared/headword-keys";
import { dictionaryLanguageMatches } from "../shared/learning-language";
import { ApiError } from "../shell/api";
import { tr } from "../shell/i18n";
import { abortError } from "../shell/problems";
import { videoImportedSummary } from "./imported-summary";
import {
  assertCurrentCache,
  type LookupCache,
  type LookupEntry,
  REMEMBERED,
  shareRequest,
  videoLookupCache,
} from "./lookup-cache";

const MISS_MS = 15_000;
const MAX_REQUESTS = 24;
/**
 * Also the largest reply that provesAbsence accepts as whole.
 */
const SEARCH_LIMIT = 20;

/**
 * The imported entry whose headword is this word: what the device knows of it, else the server's answer. A
 * sure absence is remembered for a moment. `allowDirect` permits asking by the ID that the word must have.
 */
export async function loadVideoImportedLookup(
  word: string,
  language: string,
  isCurrent: () => boolean = () => true,
  allowDirect = true,
): Promise<LookupEntry | undefined> {
  const cache = videoLookupCache();
  const key = importedExactDetailKey(word, language);
  // Also runs after each wait for a free request place, so a lookup that nobody wants any more
  // doesn't start one. Once the request runs, only the cache is checked, because other callers may
  // have joined it.
  const assertWanted = () => {
    assertCurrentCache(cache);
    if (!isCurrent()) throw abortError();
  };
  assertWanted();

  const summary = videoImportedSummary(word, language);
  if (summary) return matchingCachedDetail(summary, language) ?? summary;

  const miss = cache.exactMisses.get(key);
  const age = Date.now() - (miss?.at ?? 0);
  // A negative age means that the clock was set back; such a miss doesn't count. With 15,000 ms as
  // the limit, a miss aged 14,999 still answers and one aged 15,000 leads to a new question.
  if (miss && age >= 0 && age < MISS_MS && miss.generation === libraryGeneration()) return undefined;
  cache.exactMisses.delete(key);

  return shareRequest(cache.requests, key, MAX_REQUESTS, assertWanted, () =>
    askServer(cache, key, word, language, allowDirect),
  );
}

/**
 * Undefined without a library. Two undefined generations are equal, so misses work then too.
 */
const libraryGeneration = (): number | undefined => importedVocabularyPort.library()?.generation();

/** The whole entry of a list form, if it is in memory and still the same word. */
function matchingCachedDetail(
  summary: ImportedLexemeSummary,
  language: string,
): ImportedLexemeDetail | undefined {
  const detail = cachedImportedDetail(summary.id);
  const isSame =
    detail &&
    dictionaryLanguageMatches(detail.languageTag, language) &&
    wordHeadwordIdentity(detail.headword) === wordHeadwordIdentity(summary.headword);
  return isSame ? detail : undefined;
}

/**
 * Keeps the places that answer later lookups in step: a found word must not stay listed as a miss.
 */
function remember(cache: LookupCache, key: string, summary: ImportedLexemeSummary): void {
  rememberImportedSummary(summary);
  exactHeadwords().set(key, summary.id);
  cache.exactMisses.delete(key);
  cache.positive.set(key, summary);
  dropOldest(cache.positive, REMEMBERED);
}

async function askServer(
  cache: LookupCache,
  key: string,
  word: string,
  language: string,
  allowDirect: boolean,
): Promise<LookupEntry | undefined> {
  // Portuguese words go straight to the search, as do words without a derivable ID.
  const identity = allowDirect && language !== "pt" ? videoDictionaryIdentity(word, language) : undefined;
  const detail = identity && (await readDirectly(cache, identity));
  if (detail) {
    cacheImportedLexemeDetail(detail.id, detail);
    const summary = summaryOfDetail(detail);
    if (summary) remember(cache, key, summary);
    const library = importedVocabularyPort.library();
    // Not awaited, and a failure is dropped: the lookup has its answer whether or not the library
    // stores it.
    library?.cacheDetail(detail, library.generation()).catch(() => {});
    return detail;
  }

  const page = await searchLexemes({ language, q: word.trim(), limit: SEARCH_LIMIT });
  assertCurrentCache(cache);
  // Items that give no word entry drop out. The comparison uses the token identity, so a headword
  // with punctuation can match the tapped word.
  const target = (page?.items ?? [])
    .flatMap((item) => importedWordEntry(item) ?? [])
    .find(
      (entry) =>
        dictionaryLanguageMatches(entry.languageTag, language) &&
        videoTokenHeadwordIdentity(entry.word) === videoTokenHeadwordIdentity(word),
    );
  if (target) {
    remember(cache, key, target);
    return { ...target, _videoLookupSummary: true };
  }
  // Without proof the result is still undefined, but nothing is remembered and the next lookup
  // asks again.
  if (provesAbsence(page, word, language)) {
    cache.exactMisses.set(key, { at: Date.now(), generation: libraryGeneration() });
    dropOldest(cache.exactMisses, REMEMBERED);
  }
  return undefined;
}

/** The entry under the ID that the word must have, or nothing when the server has none. */
async function readDirectly(
  cache: LookupCache,
  identity: LexemeIdentity,
): Promise<ImportedLexemeDetail | undefined> {
  let detail: ImportedLexemeDetail | undefined;
  try {
    // Joins a load of the same entry that is already under way.
    detail = await (pendingImportedDetail(identity.id) ?? fetchLexeme(identity.id));
  } catch (error) {
    assertCurrentCache(cache);
    // These two statuses mean no entry under this ID, and askServer goes on to search. Other
    // failures end the lookup.
    if (error instanceof ApiError && (error.status === 404 || error.status === 409)) return undefined;
    throw error;
  }
  assertCurrentCache(cache);
  if (!detail || !provesIdentity(detail, identity))
    throw new Error(
      tr(
        "词条身份校验失败，请重试。",
        "Word identity validation failed. Try again.",
        "A validação da entrada falhou. Tente novamente.",
      ),
    );
  return detail;
}

/** Whether an entry is the one asked for by a derived ID, and has something to say. */
function provesIdentity(detail: ImportedLexemeDetail, identity: LexemeIdentity): boolean {
  // Derives the ID again from the entry's own headword and language, so a reply that merely
  // repeats the requested ID doesn't pass.
  const own = videoDictionaryIdentity(detail.headword, detail.languageTag);
  const isDefined = detail.sources?.some(
    (source) => source.dictionaryID && (source.definitionHTML?.trim() || source.definitionText?.trim()),
  );
  return detail.id === identity.id && own?.id === identity.id && isDefined === true;
}

/** Whether a reply without the word is the server's whole answer to exactly this question. */
function provesAbsence(page: LexemeSearchPage | undefined, word: string, language: string): boolean {
  // Only the reply's tag is normalised; `language` must already be in lower case.
  const isAsked = (tag: unknown) => typeof tag === "string" && tag.trim().toLowerCase() === language;
  const isWhole = (item: LexemeItem) =>
    isImportedLexemeID(item?.id) && Boolean(item.headword?.trim()) && isAsked(item.languageTag);
  if (page?.identity !== "accent-v1" || !isAsked(page.languageTag)) return false;
  if ("identityLanguageTag" in page && !isAsked(page.identityLanguageTag)) return false;
  const { items, total, nextCursor, query } = page;
  // Finding 20 items of a total of 35 proves nothing, as the word may be among the other 15. An
  // empty list with total 0 and a null cursor does prove absence.
  return (
    wordHeadwordIdentity(query) === wordHeadwordIdentity(word) &&
    Array.isArray(items) &&
    items.length <= SEARCH_LIMIT &&
    items.every(isWhole) &&
    total === items.length &&
    nextCursor === null
  );
}
