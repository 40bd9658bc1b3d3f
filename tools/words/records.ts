/** The records of the app's own vocabulary, as the page reads them from its data files and from the server. */

export interface WordIndexEntry {
  id: string;
  word: string;
  letter: string;
  tags: string[];
  levels: string[];
  meaning: string;
  english: string;
  shard: string;
  parentId?: string;
  relationOnly: boolean;
}

export interface RichTextFragment {
  text: string;
  bold?: boolean;
  color?: string;
}

export interface WordDetailBlock {
  type: string;
  richText?: RichTextFragment[];
  color?: string;
  /**
   * Blocks nest in their own shape, so code that walks them has to recurse.
   */
  children?: WordDetailBlock[];
  source?: string;
  caption?: RichTextFragment[];
}

export interface WordRelation {
  id: string;
  title: string;
}

export type RelationGroup = "derivatives" | "synonyms" | "antonyms" | "related";
/**
 * All four groups are required keys, so a word without synonyms still needs an empty array there.
 */
export type WordRelations = Record<RelationGroup, WordRelation[]>;

/**
 * Shares most fields with the index entry but has no `english`, `shard` or `parentId`; the parent
 * sits beside the item in `WordDetail`.
 */
export interface WordDetailItem {
  id: string;
  word: string;
  letter: string;
  pronunciation: string;
  meaning: string;
  tags: string[];
  levels: string[];
  relations: WordRelations;
  relationOnly: boolean;
}

export interface WordDetail {
  item: WordDetailItem;
  parent?: { id: string; word: string };
  notion: { id: string; title: string; blocks: WordDetailBlock[] };
}
