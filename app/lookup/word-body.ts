/*
 * Gives lookups the full entry behind an index entry or an imported summary, reusing a loaded one
 * for a short while. Both exported functions pass their cached copy and loader to loadBody, which
 * keeps only a time and a fingerprint per word in the lookup cache; the entries themselves stay in
 * the stores that the callers read. A loaded entry counts only once its language and headword
 * match the request.
 */
import { cachedImportedDetail, loadImportedLexemeDetail } from "../dictionaries/lexeme-details";
import type { ImportedLexemeDetail, ImportedLexemeSummary } from "../dictionaries/lexeme-records";
import { dropOldest } from "../shared/capped-map";
import { wordHeadwordIdentity } from "../shared/headword-keys";
import { dictionaryLanguageMatches } from "../shared/learning-language";
import { tr } from "../shell/i18n";
import { vocabularyIndexFingerprint, type WordDetail, type WordIndexEntry } from "../words/word-records";
import {
  assertCurrentCache,
  type LookupCache,
  REMEMBERED,
  shareRequest,
  videoLookupCache,
} from "./lookup-cache";
import { lookup } from "./state";
import { loadWordDetail } from "./word-detail";

const FRESH_MS = 30_000;
const MAX_REQUESTS = 8;

interface Body {
  deleted?: boolean;
  languageTag?: string;
  headword?: string;
  word?: string;
}

/** Loads the full entry behind a word, unless that was done a moment ago, and makes sure that it is that word's. */
async function loadBody<Detail extends WordDetail | ImportedLexemeDetail>(
  entry: WordIndexEntry | ImportedLexemeSummary,
  language: string,
  cached: Detail | undefined,
  load: () => Promise<Detail | undefined>,
  itemOf: (detail: Detail) => Body | undefined,
): Promise<Detail> {
  const cache: LookupCache = videoLookupCache();
  const key = `${language}\0${entry.id}`;
  const fingerprint = vocabularyIndexFingerprint(entry);
  const stamp = cache.bodies.get(key);
  // All three must hold, so a copy that the word page loaded without leaving a stamp is loaded
  // again. A stamp set at 1,000 ms serves until 30,999; at 31,000 the difference is no longer
  // below FRESH_MS.
  if (cached && stamp?.fingerprint === fingerprint && Date.now() - stamp.at < FRESH_MS) return cached;

  const assertWanted = () => assertCurrentCache(cache);
  const request = shareRequest(cache.bodyRequests, key, MAX_REQUESTS, assertWanted, async () => {
    const detail = await load();
    // The cache may have been replaced during the load; checking again keeps a late answer from
    // being stamped.
    assertWanted();
    const item = detail && itemOf(detail);
    const headword = "headword" in entry ? entry.headword : entry.word;
    const isTheWord =
      item &&
      !item.deleted &&
      dictionaryLanguageMatches(item.languageTag || entry.languageTag, language) &&
      wordHeadwordIdentity(item.headword || item.word) === wordHeadwordIdentity(headword);
    if (!isTheWord)
      throw new Error(
        tr(
          "词条已更新，请重新查词。",
          "This word changed. Look it up again.",
          "A entrada mudou. Consulte novamente.",
        ),
      );
    // Stamped only after the check: loadWordDetail may already have stored an entry that is
    // refused here, and without a new stamp the next lookup loads it again.
    cache.bodies.set(key, { at: Date.now(), fingerprint });
    dropOldest(cache.bodies, REMEMBERED);
    return detail;
  });
  return request as Promise<Detail>;
}

/** The full entry of one of the app's own words. */
export function formalWordBody(entry: WordIndexEntry, language: string): Promise<WordDetail> {
  // Runs without requireNetwork, so the copy that ships with the app may answer when the server
  // doesn't.
  return loadBody(
    entry,
    language,
    lookup.wordDetails.get(entry.id),
    () => loadWordDetail(entry),
    (detail) => detail.item,
  );
}

/** The full entry of a word of the imported dictionaries. */
export function importedWordBody(
  entry: ImportedLexemeSummary,
  language: string,
): Promise<ImportedLexemeDetail> {
  return loadBody(
    entry,
    language,
    cachedImportedDetail(entry.id),
    () => loadImportedLexemeDetail(entry.id),
    (detail) => detail,
  );
}
