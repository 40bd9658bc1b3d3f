/*
 * Looks an entry's headword up in each dictionary of its language that the entry doesn't already
 * show in its current revision. `relatedSources` goes through the catalog one dictionary at a
 * time, lets `relatedSummaries` search for list items, and loads the whole entry behind each hit
 * to pick out that dictionary's sources. `relatedHeadwordMatch` decides which hits count.
 * Searching and loading are passed in as functions, and `isCurrent` is asked between requests so
 * that the work stops once the caller has moved on.
 */
import { catalogLanguages, primary, sourceHeadwordIdentity } from "./imported-rules";
import type {
  DictionaryCatalogEntry,
  ImportedDictionarySource,
  ImportedLexemeDetail,
  LexemeItem,
  LexemeSearchPage,
} from "./lexeme-records";

/** Finds a headword in the other dictionaries of its language. */

const PART_LABELS = new Set(
  (
    "f m fpl mpl mf m/f s sf sm n nf nm adj adv v vtr vintr tr intr prep pron conj interj num " +
    "noun verb adjective adverb"
  ).split(" "),
);

/** 2 for the same headword, 1 for one that only names its part of speech: banco (m.), 0 for another. */
export function relatedHeadwordMatch(candidate: unknown, headword: unknown): 0 | 1 | 2 {
  const wanted = sourceHeadwordIdentity(headword);
  const found = sourceHeadwordIdentity(candidate);
  // Without this check two empty headwords would compare as the same one.
  if (!wanted) return 0;
  if (found === wanted) return 2;
  // Only a parenthesis at the very end is split off. Spaces and dots are then dropped from the
  // label, so "n. m." becomes "nm" and is known, while a label such as "de peces" is not and gives
  // 0.
  const [, text, label] = /^(.*?)\s*\(([^()]*)\)$/s.exec(found) ?? [];
  if (label === undefined || sourceHeadwordIdentity(text) !== wanted) return 0;
  return PART_LABELS.has(label.replace(/[\s.]/g, "")) ? 1 : 0;
}

type FetchPage = (
  language: string,
  query: string,
  dictionaryID: string,
) => Promise<LexemeSearchPage | undefined>;

const headwordOf = (item: LexemeItem): string => item.headword || item.word || item.normalizedHeadword || "";

export async function relatedSummaries(
  headword: string,
  language: string,
  dictionaryID: string,
  fetchPage: FetchPage,
  isCurrent = () => true,
): Promise<LexemeItem[]> {
  const tag = primary(language);
  const collected = new Map<string, LexemeItem>();
  const matching = (match: 1 | 2) =>
    [...collected.values()].filter((item) => relatedHeadwordMatch(headwordOf(item), headword) === match);

  // The longer queries reach headwords with a label when the first page was too short to hold
  // them. An exact match ends the search at once; labelled ones count only after the loop, from
  // all pages read.
  for (const query of [headword, `${headword} (`, `${headword}(`]) {
    if (!isCurrent()) return [];
    const page = await fetchPage(tag, query, dictionaryID);
    // Asked again because the caller may have moved on during the request.
    if (!isCurrent()) return [];
    for (const item of page?.items ?? []) {
      if (primary(item.languageTag) === tag && !collected.has(item.id)) collected.set(item.id, item);
    }
    const same = matching(2);
    if (same.length) return same;
    // One page held everything that begins with the headword.
    if (query === headword && !page?.nextCursor) break;
  }
  return matching(1);
}

export interface RelatedSources {
  /** The dictionaries of the language, in the order of the catalog. */
  dictionaries: DictionaryCatalogEntry[];
  sources: ImportedDictionarySource[];
  /** Source ID → the headword under which its dictionary has it. */
  sourceHeadwords: Map<string, string>;
  /** Dictionaries without the headword. */
  missing: string[];
  /** Dictionary ID → why it could not be read. */
  errors: Map<string, string>;
}

export interface RelatedSourcesOptions {
  detail: ImportedLexemeDetail;
  catalog: readonly DictionaryCatalogEntry[];
  isCurrent?: () => boolean;
  fetchPage: FetchPage;
  /** `force` asks past every cache. */
  loadDetail: (id: string, force?: boolean) => Promise<ImportedLexemeDetail>;
}

/** What the other dictionaries say about the headword of an entry; nothing once nobody wants to know. */
export async function relatedSources(options: RelatedSourcesOptions): Promise<RelatedSources | undefined> {
  const { detail, catalog, isCurrent = () => true, fetchPage, loadDetail } = options;
  const language = primary(detail.languageTag);
  const dictionaries = catalog.filter((dictionary) => catalogLanguages(dictionary).includes(language));
  const result: RelatedSources = {
    dictionaries,
    sources: [],
    sourceHeadwords: new Map(),
    missing: [],
    errors: new Map(),
  };
  const details = new Map<string, Promise<ImportedLexemeDetail>>();
  // Entries already loaded with `force`. Each gets one such load at most, however many
  // dictionaries lead to it.
  const reloaded = new Set<string>();
  // Keeps the promise, not its result, so a failed load is kept too: another dictionary that leads
  // to the same entry gets the same error without a new request.
  const loadOnce = (id: string) => {
    const known = details.get(id) ?? loadDetail(id);
    details.set(id, known);
    return known;
  };

  async function sourcesIn(dictionary: DictionaryCatalogEntry, candidate: LexemeItem) {
    const { id: dictionaryID, currentRevisionID } = dictionary;
    const belongs = (source: ImportedDictionarySource) =>
      source.dictionaryID === dictionaryID && (!currentRevisionID || source.revisionID === currentRevisionID);
    const usable = (entry: ImportedLexemeDetail) => {
      const isSameWord =
        primary(entry.languageTag) === language &&
        sourceHeadwordIdentity(entry.headword) === sourceHeadwordIdentity(headwordOf(candidate));
      return isSameWord ? (entry.sources ?? []).filter(belongs) : [];
    };
    const sources = usable(await loadOnce(candidate.id));
    // If the catalog names revision r2 and the loaded copy holds r1, `usable` returns nothing and
    // the entry is loaded once more. Without a revision in the catalog there is nothing to
    // compare, so the empty result stands.
    if (sources.length || !currentRevisionID || reloaded.has(candidate.id)) return sources;
    // The copy at hand may be older than the dictionary.
    reloaded.add(candidate.id);
    const fresh = loadDetail(candidate.id, true);
    // Later dictionaries that share this entry then use the fresh copy.
    details.set(candidate.id, fresh);
    return usable(await fresh);
  }

  for (const dictionary of dictionaries) {
    if (!isCurrent()) return undefined;
    const isShown = (detail.sources ?? []).some(
      (source) =>
        source.dictionaryID === dictionary.id &&
        (!dictionary.currentRevisionID || source.revisionID === dictionary.currentRevisionID),
    );
    if (isShown) continue;
    // A failure concerns this dictionary alone and the loop goes on. Sources gathered before the
    // failure stay in the result, so a dictionary can have both sources and an error.
    try {
      const headword = detail.headword ?? "";
      const candidates = await relatedSummaries(headword, language, dictionary.id, fetchPage, isCurrent);
      let found = false;
      for (const candidate of candidates) {
        for (const source of await sourcesIn(dictionary, candidate)) {
          // Set before the check for duplicates: a dictionary whose source is already listed still
          // has the headword and isn't missing.
          found = true;
          if (result.sourceHeadwords.has(source.id)) continue;
          result.sources.push(source);
          result.sourceHeadwords.set(source.id, headwordOf(candidate));
        }
      }
      if (!found) result.missing.push(dictionary.id);
    } catch (error) {
      result.errors.set(dictionary.id, error instanceof Error ? error.message : String(error));
    }
  }
  return isCurrent() ? result : undefined;
}
