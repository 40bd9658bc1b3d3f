/*
 * Keeps the list of published dictionaries in the shared `dictionaries` state and decides when it
 * is loaded again. Screens ask whether a load is due, and a load redraws them once at its start
 * and once at its end. A failed load sets a timer that calls the loader again, with growing waits,
 * until one succeeds. After a success the remembered headword answers are dropped, because they
 * belonged to the previous catalog.
 */
import { dictionaryPrimaryLanguage } from "../shared/learning-language";
import { api } from "../shell/api";
import { failureText } from "../shell/failure-text";
import { tr } from "../shell/i18n";
import { words } from "../words/state";
import { refreshVocabularySurfaces } from "../words/surfaces";
import { storeWordLanguage } from "../words/word-language";
import { forgetExactHeadwords } from "./exact-headwords";
import { catalogLanguages } from "./imported-rules";
import type { DictionaryCatalogEntry } from "./lexeme-records";
import { importedVocabularyPort } from "./ports";
import { dictionaries } from "./state";

const RETRY_BASE_MS = 1_000;
const RETRY_MAX_MS = 60_000;
const FRESH_MS = 60_000;
const PAGE_SIZE = 100;
const MAX_PAGES = 20;

let retryAttempt = 0;
let retryTimer: ReturnType<typeof setTimeout> | undefined;

/** Whether some published dictionary has words of the language. */
export function dictionaryCatalogHasLanguage(languageTag: unknown): boolean {
  const language = dictionaryPrimaryLanguage(languageTag);
  return dictionaries.dictionaryCatalog.some((item) => catalogLanguages(item).includes(language));
}

const hasCatalog = (): boolean =>
  dictionaries.dictionaryCatalogLoaded && dictionaries.dictionaryCatalogLoadedAt > 0;

/** Whether a screen that shows dictionaries should start a load. */
export function dictionaryCatalogRequestDue(now = Date.now()): boolean {
  if (dictionaries.dictionaryCatalogLoading || retryTimer !== undefined) return false;
  // After a failure the retry timer is in charge; a redraw must not start a load beside it.
  if (dictionaries.dictionaryCatalogError) return false;
  return !hasCatalog() || now - dictionaries.dictionaryCatalogLoadedAt > FRESH_MS;
}

/**
 * Attempts 0 to 5 wait 1, 2, 4, 8, 16 and 32 seconds; attempt 6 would wait 64 and is cut to 60. A
 * negative attempt counts as 0.
 */
export const dictionaryCatalogRetryDelay = (attempt: number): number =>
  Math.min(RETRY_BASE_MS * 2 ** Math.min(Math.max(attempt, 0), 10), RETRY_MAX_MS);

function scheduleRetry(): void {
  if (retryTimer !== undefined) return;
  retryTimer = setTimeout(() => {
    // Emptied before the load, since `scheduleRetry` does nothing while a timer is noted.
    // `retrying` keeps the attempt count, so that the waits grow. Once a catalog is loaded the
    // retry must be forced, or the loader would return at once.
    retryTimer = undefined;
    loadDictionaryCatalog(dictionaries.dictionaryCatalogLoaded, { retrying: true });
  }, dictionaryCatalogRetryDelay(retryAttempt));
  retryAttempt += 1;
}

function clearRetry(): void {
  clearTimeout(retryTimer);
  retryTimer = undefined;
  retryAttempt = 0;
}

async function readCatalog(): Promise<DictionaryCatalogEntry[]> {
  const items: DictionaryCatalogEntry[] = [];
  let cursor: string | null | undefined;
  // The limit ends the loop even if the server keeps sending cursors: at most 20 requests for 100
  // entries each.
  for (let page = 0; page < MAX_PAGES; page += 1) {
    const next = cursor ? `&cursor=${encodeURIComponent(cursor)}` : "";
    const reply = await api<{ items?: DictionaryCatalogEntry[]; nextCursor?: string | null } | undefined>(
      `api/native/dictionaries?limit=${PAGE_SIZE}${next}`,
    );
    items.push(...(reply?.items ?? []));
    cursor = reply?.nextCursor;
    if (!cursor) break;
  }
  return items.filter((item) => item.status === "published");
}

/**
 * Loads the published dictionaries, once unless forced. Never rejects: a failure is noted in the state and
 * tried again by itself, and whatever catalog there was stays in use.
 */
export async function loadDictionaryCatalog(
  force = false,
  { retrying = false, prepareVocabulary = true } = {},
): Promise<void> {
  if (dictionaries.dictionaryCatalogLoading || (dictionaries.dictionaryCatalogLoaded && !force)) return;
  if (!retrying) clearRetry();
  dictionaries.dictionaryCatalogLoading = true;
  dictionaries.dictionaryCatalogError = "";
  refreshVocabularySurfaces();
  // Read before the load changes the state, so that `scheduleSearch` gets true only when the first
  // catalog has just arrived.
  const hadCatalog = hasCatalog();
  try {
    // Assigned only after the last page, so a failure halfway leaves the previous list whole.
    dictionaries.dictionaryCatalog = await readCatalog();
    dictionaries.dictionaryCatalogLoaded = true;
    dictionaries.dictionaryCatalogLoadedAt = Date.now();
    clearRetry();
    forgetExactHeadwords();
    storeWordLanguage(words.wordLanguageTag);
  } catch (error) {
    dictionaries.dictionaryCatalogError =
      failureText(error) ||
      tr(
        "无法读取导入词典",
        "Could not load imported dictionaries",
        "Não foi possível carregar os dicionários importados",
      );
  }
  dictionaries.dictionaryCatalogLoading = false;
  // First the retry, then the screens: drawn without one, they would start a load at once.
  if (dictionaries.dictionaryCatalogError) scheduleRetry();
  refreshVocabularySurfaces();
  // A failed refresh passes this check too when an earlier catalog is still there.
  if (!hasCatalog() || !prepareVocabulary) return;
  importedVocabularyPort.scheduleSearch(!hadCatalog);
  importedVocabularyPort.prepare();
  importedVocabularyPort.prewarm();
}
