import { importedExactDetailKey } from "../dictionaries/exact-headwords";
import {
  importedDetailHasNativePortugueseSource,
  isAuthorizationError,
  loadLanguageAwareImportedDetailForWord,
} from "../dictionaries/imported-lookups";
import { importedInflectionCandidateIsWeak } from "../dictionaries/inflection-fit";
import { cachedImportedDetail } from "../dictionaries/lexeme-details";
import type { ImportedLexemeDetail } from "../dictionaries/lexeme-records";
import { dropOldest } from "../shared/capped-map";
import { isImportedLexemeID, wordHeadwordIdentity } from "../shared/headword-keys";
import { dictionaryLanguageMatches } from "../shared/learning-language";
import { abortError, isAbort } from "../shell/problems";
import type { LookupLanguage } from "./formal-words";
import { loadVideoImportedLookup } from "./imported-lookup";
import { videoImportedSummary, videoKnownImportedLemma } from "./imported-summary";
import {
  isLookupSummary,
  type LookupEntry,
  type LookupSummary,
  REMEMBERED,
  videoLookupCache,
} from "./lookup-cache";
import { dictionaryImportedLookupPayload, type WordLookupPayload } from "./lookup-payload";
import { importedWordBody } from "./word-body";

const ROUTE_MS = 30_000;

/** The part of one lookup that searches the imported dictionaries, language by language. */
export interface ImportedSearch {
  find(language: LookupLanguage): Promise<WordLookupPayload | undefined>;
  /** Waits for the question asked ahead: nothing is shown to somebody to whom the server just refused it. */
  settle(): Promise<void>;
  /** What was passed over in the hope of a better entry. */
  fallback(): Promise<WordLookupPayload | undefined>;
}

export function createImportedSearch(
  surface: string,
  order: readonly LookupLanguage[],
  isCurrent: () => boolean,
): ImportedSearch {
  /** A question to the second language, asked while the first one is searched. */
  let probe:
    | {
        language: LookupLanguage;
        lemma?: LookupSummary | undefined;
        result: Promise<LookupEntry | undefined>;
      }
    | undefined;
  /** A Portuguese entry that only the bilingual dictionary has: the word may well be English. */
  let weakPortuguese: ImportedLexemeDetail | undefined;

  const check = () => {
    if (!isCurrent()) throw abortError();
  };

  async function knownLemma(language: LookupLanguage): Promise<LookupSummary | undefined> {
    const lemma = await videoKnownImportedLemma(surface, language).catch(() => undefined);
    check();
    return lemma;
  }

  /** Asks the second language early when the device already knows that it has the word. */
  async function askAhead(language: LookupLanguage | undefined): Promise<void> {
    if (!language) return;
    const literal = videoImportedSummary(surface, language);
    const lemma = literal ? undefined : await knownLemma(language);
    const isProven = lemma && !importedInflectionCandidateIsWeak(lemma, surface, lemma.headword, language);
    if (!literal && !isProven) return;
    const result = loadVideoImportedLookup(surface, language, () => true, !isProven);
    // Its failure counts only when the language's turn comes.
    result.catch(() => {});
    probe = { language, lemma, result };
  }

  async function search(
    language: LookupLanguage,
    literal: LookupSummary | undefined,
  ): Promise<LookupEntry | undefined> {
    const planned = probe?.language === language ? probe.lemma : undefined;
    const lemma = planned ?? (literal ? undefined : await knownLemma(language));
    return loadLanguageAwareImportedDetailForWord(surface, language, {
      knownLocalLemma: lemma,
      loadExact: (word, tag) =>
        probe?.language === tag && word === surface
          ? probe.result
          : loadVideoImportedLookup(word, tag, isCurrent, !(lemma && word === surface)),
    });
  }

  /** The entry itself when it proves that the word is Portuguese; otherwise it waits for the other languages. */
  async function provenPortuguese(detail: LookupEntry): Promise<LookupEntry | undefined> {
    if (detail.hasBuiltinWord) return detail;
    const whole = isLookupSummary(detail) ? await importedWordBody(detail, "pt") : detail;
    check();
    if (importedDetailHasNativePortugueseSource(whole)) return whole;
    weakPortuguese ??= whole;
    return undefined;
  }

  async function settle(): Promise<void> {
    await probe?.result.catch((error) => {
      check();
      if (isAuthorizationError(error) || isAbort(error)) throw error;
    });
    check();
  }

  return {
    async find(language) {
      const literal = videoImportedSummary(surface, language);
      if (language === order[0] && !literal) await askAhead(order[1]);
      const found = knownRoute(surface, language, literal) ?? (await search(language, literal));
      check();
      const isEntry =
        isImportedLexemeID(found?.id) && dictionaryLanguageMatches(found?.languageTag, language);
      if (!found || !isEntry) return undefined;
      const detail = language === "pt" ? await provenPortuguese(found) : found;
      if (!detail) return undefined;
      await settle();
      if (!("_lookupWeakInflection" in found)) rememberRoute(surface, language, detail);
      return dictionaryImportedLookupPayload(detail, surface, language, isCurrent);
    },
    settle,
    fallback: () => dictionaryImportedLookupPayload(weakPortuguese, surface, "pt", isCurrent),
  };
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
