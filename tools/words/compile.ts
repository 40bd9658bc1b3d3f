/*
 * Turns checked vocabulary sources into the records that the app reads: a short index entry and a
 * full detail for each word. IDs are derived from the headword alone, so a link to another word
 * can be computed without looking up its record. Relations are worked out for the whole vocabulary
 * first, because a word also shows links that only the other word names. Each word is then
 * compiled by itself, with explanation, picture and examples laid out as blocks.
 */
import { createHash } from "node:crypto";
import { extname } from "node:path";
import { wordHeadwordIdentity } from "../../app/shared/headword-keys";
import type {
  RelationGroup,
  RichTextFragment,
  WordDetail,
  WordDetailBlock,
  WordIndexEntry,
  WordRelation,
} from "../../app/words/word-records";
import { isName, PART_LABELS } from "./check";
import type { WordExample, WordSource } from "./source";

export interface CompiledWord {
  entry: WordIndexEntry;
  detail: WordDetail;
}

/**
 * The same headword always gets the same ID, so that saved words survive every new edition of the vocabulary.
 */
export const wordID = (word: string): string => derivedUUID("veltrana-word-v1", wordHeadwordIdentity(word));

/**
 * The same namespace and name always give the same UUID. The zero character keeps the two apart:
 * without it, "a" with "bc" and "ab" with "c" would be hashed alike. Changing a namespace changes
 * every ID made with it.
 */
export function derivedUUID(namespace: string, name: string): string {
  const digest = createHash("sha256").update(`${namespace}\0${name}`).digest();
  // Sets the UUID version to 8, the one for custom schemes, and keeps the lower four bits: 0x3c
  // becomes 0x8c. The next line sets the variant bits in the same way.
  digest[6] = ((digest[6] ?? 0) & 0x0f) | 0x80;
  digest[8] = ((digest[8] ?? 0) & 0x3f) | 0x80;
  const hex = digest.toString("hex");
  // Uses the first 32 hex digits, half of the digest.
  return [hex.slice(0, 8), hex.slice(8, 12), hex.slice(12, 16), hex.slice(16, 20), hex.slice(20, 32)].join(
    "-",
  );
}

export function compileWords(words: WordSource[]): CompiledWord[] {
  const titles = new Map(words.map((word) => [wordHeadwordIdentity(word.word), word.word]));
  const relations = linkedRelations(words);
  return words.map((word) => {
    const id = wordID(word.word);
    // Decomposing first splits off accents, so água is filed under A.
    const letter = word.word.normalize("NFD").charAt(0).toUpperCase();
    // Several part codes share one label, so a word that is both numeral and interjection gets it
    // once.
    const tags = [...new Set(word.parts.map((part) => PART_LABELS[part] ?? "其他"))];
    const levels = [word.level];
    const { meaning, english } = word;
    // The last two hex digits of the ID spread the words over at most 256 shards.
    const shard = id.slice(-2);
    const entry: WordIndexEntry = {
      id,
      word: word.word,
      letter,
      tags,
      levels,
      meaning,
      english,
      shard,
      relationOnly: isName(word),
    };
    const detail: WordDetail = {
      item: {
        id,
        word: word.word,
        letter,
        pronunciation: word.pronunciation,
        meaning,
        tags,
        levels,
        relations: relations.get(wordHeadwordIdentity(word.word)) ?? noRelations(),
        relationOnly: isName(word),
      },
      notion: { blocks: detailBlocks(word) },
    };
    if (word.parent) {
      // Takes the spelling of the parent's own entry, so the shown title matches that entry even
      // if the source writes it differently.
      const parent = titles.get(wordHeadwordIdentity(word.parent)) ?? word.parent;
      entry.parentId = wordID(parent);
      detail.parent = { id: entry.parentId, word: parent };
    }
    return { entry, detail };
  });
}

type WordRelations = Record<RelationGroup, WordRelation[]>;

/**
 * A function, so that each word gets its own lists; `link` pushes into them.
 */
const noRelations = (): WordRelations => ({ derivatives: [], synonyms: [], antonyms: [], related: [] });

/** Sources name a relation at one of its two words; the other word shows it as well. */
function linkedRelations(words: WordSource[]): Map<string, WordRelations> {
  const relations = new Map(words.map((word) => [wordHeadwordIdentity(word.word), noRelations()]));
  const titles = new Map(words.map((word) => [wordHeadwordIdentity(word.word), word.word]));
  // Does nothing if either word has no entry. A target already present in one group is not added
  // to another, so the first link wins.
  const link = (from: string, group: RelationGroup, to: string) => {
    const own = relations.get(wordHeadwordIdentity(from));
    const title = titles.get(wordHeadwordIdentity(to));
    if (!own || !title) return;
    const id = wordID(title);
    if (!Object.values(own).some((list) => list.some((relation) => relation.id === id)))
      own[group].push({ id, title });
  };
  // Pairs each group with the one used in the other direction: if casa names casinha as a
  // derivative, casinha shows casa as related.
  const groups = [
    ["synonyms", "synonyms"],
    ["antonyms", "antonyms"],
    ["derivatives", "related"],
    ["related", "related"],
  ] as const;
  // All links named by the words themselves go in before the reverse ones. If casinha names casa
  // as a synonym, that stays, and the reverse link does not add it again as related.
  for (const word of words)
    for (const [group] of groups) for (const target of word[group]) link(word.word, group, target);
  for (const word of words)
    for (const [group, back] of groups) for (const target of word[group]) link(target, back, word.word);
  return relations;
}

/** Name of a picture's copy among the details, by which blocks refer to it. */
export const pictureFile = (picture: string): string =>
  derivedUUID("veltrana-word-picture-v1", picture).replaceAll("-", "") + extname(picture);

function detailBlocks(word: WordSource): WordDetailBlock[] {
  const blocks = word.explanation.map((text) => textBlock([{ text }]));
  // Put in front, so the picture stands above the explanation.
  if (word.picture) blocks.unshift({ type: "image", source: `/word-assets/${pictureFile(word.picture)}` });
  if (word.examples.length > 0) {
    blocks.push({
      type: "callout",
      richText: [],
      color: "gray_background",
      children: [textBlock([{ text: "例句", bold: true, color: "yellow" }]), ...exampleBlocks(word.examples)],
    });
  }
  return blocks;
}

function exampleBlocks(examples: WordExample[]): WordDetailBlock[] {
  // A spacer comes before every example but the first.
  return examples.flatMap(({ text, translation }, index) => [
    ...(index > 0 ? [{ type: "spacer" }] : []),
    textBlock(markedFragments(text)),
    textBlock([{ text: translation }]),
  ]);
}

/** "Minha *casa* é azul." with the marked words bold. */
function markedFragments(text: string): RichTextFragment[] {
  // Splitting at the asterisks leaves marked words at odd positions: "Minha ", "casa", " é azul.".
  // Empty parts, as when a sentence begins with a marked word, are dropped only after the
  // positions have been used.
  return text
    .split("*")
    .map((part, index) => (index % 2 === 1 ? { text: part, bold: true } : { text: part }))
    .filter((fragment) => fragment.text);
}

function textBlock(richText: RichTextFragment[]): WordDetailBlock {
  return { type: "text", richText };
}
