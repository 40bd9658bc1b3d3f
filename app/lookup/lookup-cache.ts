import type {
  DictionaryCatalogEntry,
  ImportedLexemeDetail,
  ImportedLexemeSummary,
} from "../dictionaries/lexeme-records";
import { dictionaries } from "../dictionaries/state";
import { joinOrStart } from "../shared/single-flight";
import { type AccountContext, accountContext, currentAccountContext } from "../shell/account-context";
import { abortError } from "../shell/problems";
import type { WordDetail } from "../words/word-records";

/** What lookups in imported dictionaries have learnt, for one account and one set of dictionaries. */
export interface LookupCache {
  context: AccountContext;
  catalog: readonly DictionaryCatalogEntry[];
  catalogAt: number;
  /** Entries that the server confirmed, by exact headword. */
  positive: Map<string, ImportedLexemeSummary>;
  /** Headwords that the server surely lacks. Void once the prepared lists have changed. */
  exactMisses: Map<string, { at: number; generation: number | undefined }>;
  /** The imported entry that a tapped form led to. */
  resolved: Map<string, { id: string; headword: string; at: number }>;
  requests: Map<string, Promise<LookupEntry | undefined>>;
  /** When the full entry of a word was last loaded, and what its list entry said then. */
  bodies: Map<string, { at: number; fingerprint: string }>;
  bodyRequests: Map<string, Promise<WordDetail | ImportedLexemeDetail>>;
}

/** The list form of an imported entry standing in for the whole one. */
export type LookupSummary = ImportedLexemeSummary & { _videoLookupSummary: true };
export type LookupEntry = ImportedLexemeDetail | LookupSummary;

export const isLookupSummary = (entry: LookupEntry): entry is LookupSummary => "_videoLookupSummary" in entry;

export const REMEMBERED = 128;

let current: LookupCache | undefined;

/** The caches of this account and these dictionaries; empty after either has changed. */
export function videoLookupCache(): LookupCache {
  const { dictionaryCatalog: catalog, dictionaryCatalogLoadedAt: catalogAt } = dictionaries;
  const isValid =
    current?.catalog === catalog && current.catalogAt === catalogAt && currentAccountContext(current.context);
  if (current && isValid) return current;
  current = {
    context: accountContext(),
    catalog,
    catalogAt,
    positive: new Map(),
    exactMisses: new Map(),
    resolved: new Map(),
    requests: new Map(),
    bodies: new Map(),
    bodyRequests: new Map(),
  };
  return current;
}

/** Ends work that began for another account or other dictionaries. */
export function assertCurrentCache(cache: LookupCache): void {
  if (videoLookupCache() !== cache) throw abortError();
}

/**
 * Joins the request that runs under a key, or starts one when fewer than `limit` run. After waiting for a free
 * place it looks again: the same request may have started meanwhile.
 */
export async function shareRequest<T>(
  running: Map<string, Promise<T>>,
  key: string,
  limit: number,
  assertWanted: () => void,
  start: () => Promise<T>,
): Promise<T> {
  while (!running.has(key) && running.size >= limit) {
    await Promise.race([...running.values()].map((request) => request.catch(() => {})));
    assertWanted();
  }
  return joinOrStart(running, key, start);
}
