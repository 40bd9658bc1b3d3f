import { exactHeadwords, importedExactDetailKey } from "../dictionaries/exact-headwords";
import {
  importedDetailHasNativePortugueseSource,
  isAuthorizationError,
  loadLanguageAwareImportedDetailForWord,
  WordFormDataError,
} from "../dictionaries/imported-lookups";
import { importedInflectionCandidateIsWeak } from "../dictionaries/inflection-fit";
import { cachedImportedDetail } from "../dictionaries/lexeme-details";
import type { ImportedLexemeDetail } from "../dictionaries/lexeme-records";
import { ApiError } from "../shell/api";
import { dropOldest } from "../shell/capped-map";
import { isImportedLexemeID, wordHeadwordIdentity } from "../shell/headword-keys";
import { dictionaryLanguageMatches } from "../shell/learning-language";
import { abortError, isAbort } from "../shell/problems";
import { wordsPublished } from "../words/word-index";
import type { WordIndexEntry } from "../words/word-records";
import { type LookupLanguage, videoFormalEntryForSurface, videoLookupLanguageOrder } from "./formal-words";
import { loadVideoImportedLookup } from "./imported-lookup";
import { videoImportedSummary, videoKnownImportedLemma } from "./imported-summary";
import {
  isLookupSummary,
  type LookupEntry,
  type LookupSummary,
  REMEMBERED,
  videoLookupCache,
} from "./lookup-cache";
import {
  dictionaryImportedLookupPayload,
  formalPayload,
  formalPreviewPayload,
  onceMoreIfCancelled,
  type WordLookupPayload,
} from "./lookup-payload";
import { formalWordBody, importedWordBody } from "./word-body";

const ROUTE_MS = 30_000;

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
  if (!(error instanceof Error)) return false;
  return (
    error.name === "TimeoutError" || (error instanceof TypeError && /fetch|network/i.test(error.message))
  );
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
  return onceMoreIfCancelled(isCurrent, () => lookUp(surface, order, isCurrent));
}

/** An early question to the second language, asked while the first one is searched. */
interface Probe {
  language: LookupLanguage;
  result: Promise<LookupEntry | undefined>;
}

async function lookUp(
  surface: string,
  order: readonly LookupLanguage[],
  isCurrent: () => boolean,
): Promise<WordLookupPayload | undefined> {
  let firstFailure: unknown;
  /** A Portuguese entry that only the bilingual dictionary has: the word may well be English. */
  let weakPortuguese: ImportedLexemeDetail | undefined;
  let probe: Probe | undefined;
  let probeLemma: LookupSummary | undefined;

  const check = () => {
    if (!isCurrent()) throw abortError();
  };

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

  /** Nothing is shown to somebody whose other request was just refused. */
  async function awaitProbe(): Promise<void> {
    await probe?.result.catch((error) => {
      check();
      if (isAuthorizationError(error) || isAbort(error)) throw error;
    });
    check();
  }

  async function startProbe(language: LookupLanguage | undefined): Promise<void> {
    if (!language) return;
    const literal = videoImportedSummary(surface, language);
    const lemma = literal ? undefined : await knownLemma(language);
    const isProven = lemma && !importedInflectionCandidateIsWeak(lemma, surface, lemma.headword, language);
    if (!literal && !isProven) return;
    probeLemma = lemma;
    const result = loadVideoImportedLookup(surface, language, () => true, !isProven);
    // Its failure counts only when the language's turn comes.
    result.catch(() => {});
    probe = { language, result };
  }

  async function knownLemma(language: LookupLanguage) {
    const lemma = await videoKnownImportedLemma(surface, language).catch(() => undefined);
    check();
    return lemma;
  }

  async function findFormal(entry: WordIndexEntry, language: LookupLanguage): Promise<WordLookupPayload> {
    await awaitProbe();
    const preview = formalPreviewPayload(entry, surface, language);
    if (preview) return preview;
    const body = await formalWordBody(entry, language);
    check();
    const importedID = exactHeadwords().get(importedExactDetailKey(entry.word, language));
    const imported = importedID ? cachedImportedDetail(importedID) : undefined;
    const isSame =
      dictionaryLanguageMatches(imported?.languageTag, language) &&
      wordHeadwordIdentity(imported?.headword) === wordHeadwordIdentity(entry.word);
    return formalPayload(entry, body, surface, language, isSame ? imported : undefined);
  }

  async function findImported(language: LookupLanguage): Promise<WordLookupPayload | undefined> {
    const literal = videoImportedSummary(surface, language);
    if (language === order[0] && !literal) await startProbe(order[1]);

    let detail = knownRoute(surface, language, literal) ?? (await searchImported(language, literal));
    check();
    if (!detail || !isImportedLexemeID(detail.id) || !dictionaryLanguageMatches(detail.languageTag, language))
      return undefined;
    const isWeak = "_lookupWeakInflection" in detail;

    if (
      language === "pt" &&
      !detail.hasBuiltinWord &&
      !("builtinWordIDs" in detail && detail.builtinWordIDs?.length)
    ) {
      if (isLookupSummary(detail)) {
        detail = await importedWordBody(detail, language);
        check();
      }
      if (!importedDetailHasNativePortugueseSource(detail)) {
        weakPortuguese ??= detail;
        return undefined;
      }
    }
    await awaitProbe();
    if (!isWeak) rememberRoute(surface, language, detail);
    return dictionaryImportedLookupPayload(detail, surface, language, isCurrent);
  }

  async function searchImported(
    language: LookupLanguage,
    literal: LookupSummary | undefined,
  ): Promise<LookupEntry | undefined> {
    const planned = probe?.language === language ? probeLemma : undefined;
    const lemma = planned ?? (literal ? undefined : await knownLemma(language));
    return loadLanguageAwareImportedDetailForWord(surface, language, {
      knownLocalLemma: lemma,
      loadExact: (word, tag) =>
        probe?.language === tag && word === surface
          ? probe.result
          : loadVideoImportedLookup(word, tag, isCurrent, !(lemma && word === surface)),
    });
  }

  check();
  await wordsPublished();
  for (const language of order) {
    check();
    const entry = await videoFormalEntryForSurface(surface, language, isCurrent);
    const formal = entry && (await tryStep(() => findFormal(entry, language)));
    const found = formal ?? (await tryStep(() => findImported(language)));
    if (found) return found;
  }
  check();
  if (weakPortuguese) return dictionaryImportedLookupPayload(weakPortuguese, surface, "pt", isCurrent);
  if (firstFailure) throw firstFailure;
  return undefined;
}

/** The entry that this very form led to a moment ago, unless the device now knows another one by that name. */
function knownRoute(
  surface: string,
  language: LookupLanguage,
  literal: LookupSummary | undefined,
): LookupEntry | undefined {
  const route = videoLookupCache().resolved.get(importedExactDetailKey(surface, language));
  if (!route || Date.now() - route.at >= ROUTE_MS || (literal && literal.id !== route.id)) return undefined;
  const detail = cachedImportedDetail(route.id) ?? videoImportedSummary(route.headword, language);
  const isSame =
    detail &&
    dictionaryLanguageMatches(detail.languageTag, language) &&
    wordHeadwordIdentity(detail.headword || detail.word) === wordHeadwordIdentity(route.headword);
  return isSame ? detail : undefined;
}

function rememberRoute(surface: string, language: LookupLanguage, detail: LookupEntry): void {
  const { resolved } = videoLookupCache();
  const key = importedExactDetailKey(surface, language);
  const old = resolved.get(key)?.at ?? 0;
  const now = Date.now();
  const at = now - old < ROUTE_MS ? old : now;
  resolved.set(key, { id: detail.id, headword: detail.headword || detail.word || "", at });
  dropOldest(resolved, REMEMBERED);
}
