/** The records of the app's own vocabulary, as the data files, the server and the page share them. */

/** What a word of any dictionary has wherever a list, a card or a sheet shows it. */
export interface VocabularyEntry {
  id: string;
  /** The headword as shown. */
  word: string;
  /** Index letter of the alphabet list, "#" for a word without one. */
  letter: string;
  /** Absent means Portuguese. */
  languageTag?: string;
  /** Parts of speech; the app's own words carry Chinese labels such as "名词（阴）". */
  tags: readonly string[];
  /** CEFR levels. */
  levels: readonly string[];
  /** True for a word of an imported dictionary. */
  imported?: boolean;
  deleted?: boolean;
  /** Where the levels come from; "estimated" ones are marked. */
  gradeSource?: string;
  sceneCategoryIDs?: readonly string[];
}

/** A word of the app's own vocabulary. */
export interface WordIndexEntry extends VocabularyEntry {
  meaning?: string;
  english?: string;
  /** The detail file that holds the word's full entry, or "cloud" for a word that only the server has. */
  shard: string;
  /** The word this one derives from. */
  parentId?: string | null;
  /** True for a word that exists only because another word names it. */
  relationOnly?: boolean;
  /** The imported entry that this English or Spanish word was promoted from. */
  sourceImportedLexemeID?: string;
  imageURL?: string;
  imageURLs?: readonly string[];
  imageObjectKey?: string;
  imageObjectKeys?: readonly string[];
  sceneCategories?: readonly string[];
  sceneCategoryID?: string;
  sceneCategory?: string;
  sceneExcludedCategoryIDs?: readonly string[];
  sceneCategoryOverride?: boolean;
}

export interface WordRelation {
  id: string;
  title: string;
}

export type RelationGroup = "derivatives" | "synonyms" | "antonyms" | "related";

export interface WordDetailItem {
  id: string;
  word: string;
  letter?: string;
  pronunciation?: string | null;
  meaning?: string | null;
  tags?: readonly string[];
  levels?: readonly string[];
  relations?: Partial<Record<RelationGroup, readonly WordRelation[]>>;
  relationOnly?: boolean;
  imageURL?: string;
  imageURLs?: readonly string[];
  imageObjectKey?: string;
  imageObjectKeys?: readonly string[];
  languageTag?: string;
  sourceImportedLexemeID?: string;
  deleted?: boolean;
}

/** The full entry of one of the app's own words. */
export interface WordDetail {
  item: WordDetailItem;
  /** The word this one derives from; such an entry shows no relations of its own. */
  parent?: { id: string; word: string } | null;
  notion?: { blocks?: readonly WordDetailBlock[] } | null;
}

export interface RichTextFragment {
  text?: string;
  bold?: boolean;
  italic?: boolean;
  underline?: boolean;
  /** Only yellow means something: a highlight. */
  color?: string;
  /** Links of the page that the text was written on. They mark editorial rows and are never followed. */
  pageId?: string;
  href?: string;
}

/** A block of an explanation. Which fields count depends on the type; all but the type may be missing. */
export interface WordDetailBlock {
  type: string;
  richText?: readonly RichTextFragment[];
  children?: readonly WordDetailBlock[];
  color?: string;
  source?: string;
  caption?: readonly RichTextFragment[];
  checked?: boolean;
}

/** Two records with this text in common describe the same version of a word. */
export function vocabularyIndexFingerprint(entry: Partial<VocabularyEntry>): string {
  return [entry.word ?? "", (entry.tags ?? []).join("|"), (entry.levels ?? []).join("|")].join("\0");
}

function listOrSingle(list: readonly string[] | undefined, single: string | undefined): string[] {
  const values = [...new Set((list ?? []).filter(Boolean))];
  return values.length || !single ? values : [single];
}

type Pictured = Pick<WordDetailItem, "imageURL" | "imageURLs" | "imageObjectKey" | "imageObjectKeys">;

export const wordImageURLs = (item: Pictured): string[] => listOrSingle(item.imageURLs, item.imageURL);

export const wordImageObjectKeys = (item: Pictured): string[] =>
  listOrSingle(item.imageObjectKeys, item.imageObjectKey);
