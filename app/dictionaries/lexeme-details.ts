import { isImportedLexemeID } from "../shared/headword-keys";
import { joinOrStart } from "../shared/single-flight";
import { tr } from "../shell/i18n";
import { fetchLexeme, rememberImportedSummary, summaryOfDetail } from "./lexeme-api";
import type { ImportedLexemeDetail } from "./lexeme-records";
import { importedVocabularyPort } from "./ports";
import { dictionaries } from "./state";

/**
 * Whole imported entries. Some run to megabytes, so the ones kept in memory are limited by their size: the
 * least recently used go first.
 */

const TOTAL_BYTES = 12 * 1024 * 1024;
const ITEM_BYTES = 2 * 1024 * 1024;

const cache = new Map<string, { detail: ImportedLexemeDetail; bytes: number }>();
const requests = new Map<string, Promise<ImportedLexemeDetail>>();
let totalBytes = 0;

function detailBytes(detail: ImportedLexemeDetail): number {
  try {
    return new TextEncoder().encode(JSON.stringify(detail)).length;
  } catch {
    return Number.POSITIVE_INFINITY;
  }
}

function evict(id: string): void {
  totalBytes -= cache.get(id)?.bytes ?? 0;
  cache.delete(id);
}

/** The entry kept in memory, by the ID that it was asked for. Looking doesn't count as use. */
export const cachedImportedDetail = (id: string): ImportedLexemeDetail | undefined => cache.get(id)?.detail;

/** The load of an entry that is on its way. */
export const pendingImportedDetail = (id: string): Promise<ImportedLexemeDetail> | undefined =>
  requests.get(id);

/** Keeps an entry in memory; false when it is too large for that. */
export function cacheImportedLexemeDetail(id: string, detail: ImportedLexemeDetail): boolean {
  evict(id);
  const bytes = detailBytes(detail);
  if (bytes > ITEM_BYTES) return false;
  cache.set(id, { detail, bytes });
  totalBytes += bytes;
  for (const oldest of cache.keys()) {
    if (totalBytes <= TOTAL_BYTES) break;
    evict(oldest);
  }
  return true;
}

/** Marks an entry as used. */
export function touchImportedLexemeDetailCache(id: string): void {
  const kept = cache.get(id);
  if (!kept) return;
  cache.delete(id);
  cache.set(id, kept);
}

/** Loads a whole entry; `force` asks the server whatever is kept. */
export function loadImportedLexemeDetail(lexemeID: string, force = false): Promise<ImportedLexemeDetail> {
  const id = String(lexemeID).toLowerCase();
  if (!isImportedLexemeID(id))
    return Promise.reject(
      new Error(tr("导入词条 ID 无效", "Invalid imported entry ID", "ID da entrada importada inválido")),
    );
  if (force) return readDetail(id, true);
  const kept = cache.get(id);
  if (kept) {
    touchImportedLexemeDetailCache(id);
    return Promise.resolve(kept.detail);
  }
  return joinOrStart(requests, id, () => readDetail(id, false));
}

async function readDetail(id: string, force: boolean): Promise<ImportedLexemeDetail> {
  const library = importedVocabularyPort.library();
  const generation = library?.generation() ?? 0;
  const stored =
    library && !force && dictionaries.dictionaryCatalogLoaded
      ? await library.detail(id, dictionaries.dictionaryCatalog).catch(() => undefined)
      : undefined;
  const detail = stored ?? (await fetchLexeme(id));
  const isAnswer =
    isImportedLexemeID(detail?.id) && (detail?.id === id || detail?.legacyIDs?.includes(id) === true);
  if (!detail || !isAnswer)
    throw new Error(
      tr("导入词条详情无效", "Invalid imported entry detail", "Detalhe da entrada importada inválido"),
    );
  cacheImportedLexemeDetail(id, detail);
  // A copy for offline use; without it the entry is asked for again.
  if (!stored) library?.cacheDetail(detail, generation).catch(() => {});
  const summary = summaryOfDetail(detail);
  if (summary) rememberImportedSummary(summary);
  return detail;
}
