import { exactHeadwords, importedExactDetailKey } from "../dictionaries/exact-headwords";
import { WordFormDataError } from "../dictionaries/imported-lookups";
import { cachedImportedDetail } from "../dictionaries/lexeme-details";
import type { ImportedLexemeDetail } from "../dictionaries/lexeme-records";
import { videoTokenHeadwordIdentity, wordHeadwordIdentity } from "../shared/headword-keys";
import { dictionaryLanguageMatches } from "../shared/learning-language";
import { ApiError } from "../shell/api";
import { isLostConnection } from "../shell/failure-text";
import { abortError } from "../shell/problems";
import { wordsPublished } from "../words/word-index";
import type { WordIndexEntry } from "../words/word-records";
import { type LookupLanguage, videoFormalEntryForSurface, videoLookupLanguageOrder } from "./formal-words";
import { createImportedSearch } from "./imported-search";
import {
  formalPayload,
  formalPreviewPayload,
  onceMoreIfCancelled,
  type WordLookupPayload,
} from "./lookup-payload";
import { formalWordBody } from "./word-body";

/** A word as tapped, without invisible characters and without what surrounds its letters. */
function cleanSurface(word: unknown): string {
  return String(word ?? "")
    .normalize("NFC")
    .replace(/[\u00ad\u200b-\u200d\ufeff]/g, "")
    .replace(/^[^\p{L}\p{M}]+|[^\p{L}\p{M}]+$/gu, "");
}

/** Whether another language may still have the word, or another moment. */
function isPassingFailure(error: unknown): boolean {
  if (error instanceof ApiError) return error.status === 0 || error.status >= 500;
  if (error instanceof WordFormDataError) return true;
  return isLostConnection(error) || (error instanceof Error && error.name === "TimeoutError");
}

/**
 * Takes a tapped word to the entry that a sheet shows: language by language, first one of the app's own words,
 * then one of the imported dictionaries. Nothing when no language has it.
 *
 * `enteredArea` and `subtitleSource` (media languages or language tags) decide the order of the languages. As
 * soon as `isCurrent` says that nobody waits any more, the lookup ends with an AbortError.
 */
export async function resolveVideoWordLookup(
  word: string,
  enteredArea?: string,
  subtitleSource?: string,
  isCurrent: () => boolean = () => true,
): Promise<WordLookupPayload | undefined> {
  const surface = cleanSurface(word);
  if (!surface) return undefined;
  const order = videoLookupLanguageOrder(enteredArea, subtitleSource);
  const isFitting = (found: WordLookupPayload) => !isFarFetched(found, order, subtitleSource);
  return onceMoreIfCancelled(isCurrent, () => lookUp(surface, order, isFitting, isCurrent));
}

/**
 * In a language that the learner isn't reading, only the word as it stands counts: an English case that no
 * dictionary has is no form of casar. English words are at home, and inflected, in every text.
 */
function isFarFetched(
  { surface, resolvedLanguage, detail, imported }: WordLookupPayload,
  [entered]: readonly LookupLanguage[],
  subtitleSource: string | undefined,
): boolean {
  if (resolvedLanguage === entered || resolvedLanguage === "en") return false;
  if (subtitleSource && videoLookupLanguageOrder(subtitleSource)[0] === resolvedLanguage) return false;
  const headword = imported ? detail.headword : detail.item.word;
  return videoTokenHeadwordIdentity(surface) !== videoTokenHeadwordIdentity(headword);
}

async function lookUp(
  surface: string,
  order: readonly LookupLanguage[],
  isFitting: (found: WordLookupPayload) => boolean,
  isCurrent: () => boolean,
): Promise<WordLookupPayload | undefined> {
  const imported = createImportedSearch(surface, order, isCurrent);
  let firstFailure: unknown;

  const check = () => {
    if (!isCurrent()) throw abortError();
  };

  /** A failure that may pass doesn't keep the word from being found elsewhere. */
  async function tryStep<T>(step: () => Promise<T>): Promise<T | undefined> {
    try {
      return await step();
    } catch (error) {
      check();
      if (!isPassingFailure(error)) throw error;
      firstFailure ??= error;
      return undefined;
    }
  }

  async function showFormal(entry: WordIndexEntry, language: LookupLanguage): Promise<WordLookupPayload> {
    await imported.settle();
    const preview = formalPreviewPayload(entry, surface, language);
    if (preview) return preview;
    const body = await formalWordBody(entry, language);
    check();
    return formalPayload(entry, body, surface, language, knownImportedDetail(entry, language));
  }

  check();
  await wordsPublished();
  for (const language of order) {
    check();
    const entry = await videoFormalEntryForSurface(surface, language, isCurrent);
    const formal = entry && (await tryStep(() => showFormal(entry, language)));
    const found = formal ?? (await tryStep(() => imported.find(language)));
    if (found && isFitting(found)) return found;
  }
  check();
  const fallback = await imported.fallback();
  if (!fallback && firstFailure) throw firstFailure;
  return fallback;
}

/** What the imported dictionaries say about one of the app's own words, when it is in memory. */
function knownImportedDetail(
  entry: WordIndexEntry,
  language: LookupLanguage,
): ImportedLexemeDetail | undefined {
  const id = exactHeadwords().get(importedExactDetailKey(entry.word, language));
  const detail = id ? cachedImportedDetail(id) : undefined;
  const isSame =
    dictionaryLanguageMatches(detail?.languageTag, language) &&
    wordHeadwordIdentity(detail?.headword) === wordHeadwordIdentity(entry.word);
  return isSame ? detail : undefined;
}
