import type { DictionaryCatalogEntry, ImportedLexemeSummary, LexemeItem } from "./lexeme-records";

/** The rules that every list, card and search applies to the entries of imported dictionaries. */

/** The language of a tag without its region. Unlike a learning language, it is never looked up or corrected. */
export const primary = (value: unknown): string =>
  String(value || "pt")
    .toLowerCase()
    .split("-")[0] ?? "";

export const sourceHeadwordIdentity = (value: unknown): string =>
  String(value ?? "")
    .normalize("NFC")
    .toLowerCase()
    .normalize("NFC")
    .trim();

/** The key of a headword in the prepared lists: like the one above, with inner spaces made even. */
export const identity = (value: unknown): string => sourceHeadwordIdentity(value).replace(/\s+/g, " ");

const normalized = (value: string): string =>
  value.normalize("NFD").replace(/\p{M}/gu, "").toLowerCase().trim();

const isPhrase = (value: string): boolean => /\s/.test(value.trim());

export const unique = (values: readonly string[]): string[] => [...new Set(values.filter(Boolean))];

// Written out, since older web views know fewer characters than the dictionaries use.
const HAN = new RegExp(
  "[" +
    "\\u2e80-\\u2e99\\u2e9b-\\u2ef3\\u2f00-\\u2fd5\\u3005\\u3007\\u3021-\\u3029\\u3038-\\u303b\\u3400-\\u4dbf" +
    "\\u4e00-\\u9fff\\uf900-\\ufa6d\\ufa70-\\ufad9\\u{16fe2}-\\u{16fe3}\\u{16ff0}-\\u{16ff6}" +
    "\\u{20000}-\\u{2a6df}\\u{2a700}-\\u{2b81d}\\u{2b820}-\\u{2cead}\\u{2ceb0}-\\u{2ebe0}" +
    "\\u{2ebf0}-\\u{2ee5d}\\u{2f800}-\\u{2fa1d}\\u{30000}-\\u{3134a}\\u{31350}-\\u{33479}" +
    "]",
  "u",
);

export const headwordHasHan = (value: unknown): boolean => HAN.test(String(value ?? ""));

const LATIN = "[A-Za-z\u00c0-\u00d6\u00d8-\u00f6\u00f8-\u024f]";
const LATIN_LETTER = new RegExp(LATIN);
/** A letter lost on the way, text decoded twice, or a control character. */
const DAMAGED = new RegExp(
  `\ufffd|${LATIN}\\?${LATIN}|[ãâ][\\u0080-\\u00bf]|â€|[\\u0001-\\u001f\\u007f-\\u009f]`,
);
const EXCLUDED_LEXEME = "6bddd66bed43341909496ada7d11e25734b2174ef70ed84d25b2d8851d1c3265";

interface HeadwordRecord {
  id?: string;
  headword?: string;
  word?: string;
  languageTag?: string;
}

/** Whether a headword may be studied: bilingual dictionaries list Chinese and damaged words as well. */
export function learningHeadwordAllowed(entry: HeadwordRecord | string, language?: string): boolean {
  const record = typeof entry === "string" ? { headword: entry } : entry;
  const tag = primary(language ?? record.languageTag);
  const headword = record.headword || record.word || "";
  if ((tag === "en" || tag === "es") && headwordHasHan(headword)) return false;
  if (tag !== "es") return true;
  const text = headword
    .normalize("NFC")
    .toLocaleLowerCase("es")
    .normalize("NFC")
    .replace(/^[\s\u0085]+|[\s\u0085]+$/g, "");
  return LATIN_LETTER.test(text) && !DAMAGED.test(text) && record.id?.toLowerCase() !== EXCLUDED_LEXEME;
}

/** The languages that a dictionary has words for. A private dictionary belongs to none. */
export function catalogLanguages(item: Pick<DictionaryCatalogEntry, "languageTag" | "languages">): string[] {
  const isPrivate = (tag: string) => /-x-/i.test(tag);
  const [own = "", ...others] = [item.languageTag ?? "", ...(item.languages ?? [])].map((tag) =>
    tag.replaceAll("_", "-"),
  );
  if (isPrivate(own)) return [];
  return unique([own, ...others].filter((tag) => tag && !isPrivate(tag)).map(primary));
}

type Comparable = Partial<Omit<PreparedVocabularyEntry, "imported">>;

const shownText = (entry: Comparable): string => entry.word || entry.headword || "";
const phraseRank = (entry: Comparable): number => entry._phraseRank ?? (isPhrase(shownText(entry)) ? 1 : 0);
const sortKey = (entry: Comparable): string => (entry.normalizedHeadword || shownText(entry)).toLowerCase();

/** The one order of imported entries: words before phrases, then by headword. */
export function compare(left: Comparable, right: Comparable): number {
  const byRank = phraseRank(left) - phraseRank(right);
  if (byRank) return byRank;
  const [a, b] = [sortKey(left), sortKey(right)];
  if (a !== b) return a < b ? -1 : 1;
  return (left.id ?? "").localeCompare(right.id ?? "");
}

/** How far the levels of an entry can be trusted. */
function gradeTier({ gradeSource = "", levels = [] }: Pick<LexemeItem, "gradeSource" | "levels">): number {
  if (/dictionary|explicit|source.cefr/i.test(gradeSource)) return 3;
  if (/estimated/i.test(gradeSource)) return 1;
  return levels.length ? 2 : 0;
}

const FALLBACK_SCENES = ["imported-general", "imported-function-words", "imported-expressions"];

/** One list form out of two of the same entry: what either knows, levels only from the more reliable. */
export function mergeSummary(old: LexemeItem, fresh: LexemeItem, language: string): LexemeItem {
  if (old.id !== fresh.id) return fresh;
  const isCanonical = (item: LexemeItem) => primary(item.sourceLanguageTag || item.languageTag) === language;
  const pair = isCanonical(fresh) && !isCanonical(old) ? [fresh, old] : [old, fresh];
  const best = Math.max(gradeTier(old), gradeTier(fresh));
  const reliable = [old, fresh].filter((item) => gradeTier(item) === best);
  const scenes = unique(pair.flatMap((item) => item.sceneCategoryIDs ?? []));
  const realScenes = scenes.filter((scene) => !FALLBACK_SCENES.includes(scene));
  return {
    ...(pair[0] as LexemeItem),
    studyDefinitions: unique(pair.flatMap((item) => item.studyDefinitions ?? [])).slice(0, 80),
    partOfSpeech: unique(pair.flatMap((item) => item.partOfSpeech ?? item.tags ?? [])),
    levels: unique(reliable.flatMap((item) => item.levels ?? [])).sort(),
    gradeSource: unique(reliable.map((item) => item.gradeSource ?? "")).join(" + "),
    gradeVersion: Math.max(0, ...reliable.map((item) => item.gradeVersion ?? 0)),
    sceneCategoryIDs: realScenes.length ? realScenes : scenes,
    studyVersion: Math.max(old.studyVersion ?? 0, fresh.studyVersion ?? 0),
    coreEligibility:
      pair.some((item) => item.coreEligibility) || reliable.some((item) => item.levels?.length),
    coreReason: unique(pair.map((item) => item.coreReason ?? "")).join(" + "),
  };
}

/** An entry of the prepared lists. There are hundreds of thousands, so definitions stay in the database. */
export interface PreparedVocabularyEntry extends ImportedLexemeSummary {
  shard: "imported";
  sourceLanguageTag: string;
  _phraseRank: 0 | 1;
}

const EMPTY_LIST: readonly string[] = Object.freeze([]);
const internedLists = new Map<string, readonly string[]>();

/** The short lists of labels that most entries share are kept once for all of them. */
export function compactList(value: readonly string[] | undefined): readonly string[] {
  if (!Array.isArray(value) || !value.length) return EMPTY_LIST;
  const key = value.join("\0");
  const known = internedLists.get(key);
  if (known) return known;
  if (value.length > 8 || key.length >= 200 || internedLists.size >= 64) return value;
  const list = Object.freeze([...value]);
  internedLists.set(key, list);
  return list;
}

export function thin(item: LexemeItem): PreparedVocabularyEntry {
  const word = item.headword || item.word || "";
  return {
    id: item.id,
    legacyIDs: compactList(item.legacyIDs),
    word,
    headword: word,
    normalizedHeadword: identity(word),
    languageTag: primary(item.languageTag),
    letter: normalized(word).charAt(0).toUpperCase(),
    imported: true,
    shard: "imported",
    sourceCount: Number(item.sourceCount) || 0,
    tags: compactList(item.partOfSpeech ?? item.tags),
    levels: compactList(item.levels),
    sceneCategoryIDs: compactList(item.sceneCategoryIDs),
    studyVersion: Number(item.studyVersion) || 0,
    gradeSource: item.gradeSource ?? "",
    sourceLanguageTag: item.sourceLanguageTag || item.languageTag || "",
    _phraseRank: isPhrase(word) ? 1 : 0,
  };
}
