/*
 * Checks parsed vocabulary entries and returns the faults as text, each with its place, instead of
 * stopping at the first. One pass over all words collects the headwords and reports duplicates; a
 * second tests each entry by itself and then its relations against that collection. Headwords are
 * compared by their identity key, not by their spelling. The part labels also serve as the list of
 * valid part codes.
 */
import { LEVELS } from "../../app/shared/constants";
import { wordHeadwordIdentity } from "../../app/shared/headword-keys";
import type { WordSource } from "./source";

/** The part codes of the sources and the label under which the app lists them. */
export const PART_LABELS: Record<string, string> = {
  f: "名词（阴性）",
  m: "名词（阳性）",
  v: "动词",
  adj: "形容词",
  adv: "副词",
  pron: "代词",
  prep: "介词",
  conj: "连词",
  art: "其他",
  num: "其他",
  interj: "其他",
  phrase: "其他",
  name: "其他",
};

/** Names open when tapped, but nobody studies them. */
export const isName = (word: WordSource): boolean => word.parts.includes("name");

/**
 * Covers characters only, not Chinese punctuation, so a meaning made of signs such as 。 alone does
 * not pass.
 */
const HAN = /[\u3400-\u9fff]/;
/**
 * Each sign may carry a combining tilde. The longer alternative lets a second transcription,
 * marked PT, follow the first. Letters outside the list, such as a plain r or h, are faults.
 */
const IPA = /^(?:[abdefgijklmnopstuvwzɐɛɔɨɾʁʎɲʃʒɫãẽĩõũˈ ]\u0303?|\/ · PT \/)+$/u;

/** Everything that would show a learner a wrong, empty or dead entry, each with the place where it stands. */
export function wordFaults(words: WordSource[]): string[] {
  const faults: string[] = [];
  const known = new Map<string, WordSource>();
  // This pass must finish before relations are tested, since a word may name one that comes later.
  // Of duplicates, the first stays in the map and the later ones are reported.
  for (const word of words) {
    const earlier = known.get(wordHeadwordIdentity(word.word));
    if (earlier) faults.push(`${word.place}: "${word.word}" is already at ${earlier.place}`);
    else known.set(wordHeadwordIdentity(word.word), word);
  }
  for (const word of words) {
    for (const fault of [...entryFaults(word), ...relationFaults(word, known)]) {
      faults.push(`${word.place}: "${word.word}" ${fault}`);
    }
  }
  return faults;
}

function* entryFaults(word: WordSource): Generator<string> {
  for (const part of word.parts) if (!PART_LABELS[part]) yield `has the unknown part of speech "${part}"`;
  if (!LEVELS.some((level) => level === word.level)) yield `has the unknown level "${word.level}"`;
  if (!IPA.test(word.pronunciation)) yield `has unexpected signs in its pronunciation: ${word.pronunciation}`;
  if (!HAN.test(word.meaning)) yield "has no Chinese meaning";
  // Forms of another word and names may go without explanation and examples, but those they have
  // are checked all the same.
  const needsMore = !word.parent && !isName(word);
  if (needsMore && word.explanation.length === 0) yield "has no explanation";
  if (needsMore && word.examples.length === 0) yield "has no example";
  for (const text of [word.meaning, ...word.explanation]) yield* chineseFaults(text);
  for (const { text, translation } of word.examples) {
    // The asterisks mark the headword in the sentence, and at least one marked stretch is
    // required.
    if (!/\*[^*]+\*/.test(text)) yield `is not marked in the example: ${text}`;
    // A closing quotation mark may follow the final sign. Chinese characters here suggest that
    // text and translation were not separated.
    if (!/[.!?…]”?$/.test(text) || HAN.test(text)) yield `has an example that is no whole sentence: ${text}`;
    if (!/[。！？…]”?$/.test(translation)) yield `has an example without a whole translation: ${text}`;
    yield* chineseFaults(translation);
  }
}

/** Western punctuation between Chinese characters is the commonest slip in such texts. */
function* chineseFaults(text: string): Generator<string> {
  // Finds a western sign after a Chinese character, as in 房子,家, or before one. The second part
  // leaves out the full stop, so a Latin abbreviation before Chinese text passes.
  if (/[\u3400-\u9fff] ?[.,;:?!()]|[,;:?!()][\u3400-\u9fff]/.test(text))
    yield `has western punctuation in: ${text}`;
  // An e followed by a separate accent looks like é but is a different string.
  if (text !== text.normalize("NFC")) yield `has decomposed letters in: ${text}`;
}

function* relationFaults(word: WordSource, known: Map<string, WordSource>): Generator<string> {
  const targets = [...word.synonyms, ...word.antonyms, ...word.derivatives, ...word.related];
  // The parent counts as one more target, so it needs an entry too, and naming it again as a
  // synonym is reported as a repetition.
  if (word.parent) targets.push(word.parent);
  for (const [index, target] of targets.entries()) {
    const key = wordHeadwordIdentity(target);
    if (!known.has(key)) yield `names "${target}", which has no entry`;
    if (key === wordHeadwordIdentity(word.word)) yield "names itself as a relation";
    if (targets.indexOf(target) !== index) yield `names "${target}" twice`;
  }
  // Forms go one level deep: if casinha belongs to casa, casa may not belong to a further word.
  const base = known.get(wordHeadwordIdentity(word.parent));
  if (base?.parent) yield `belongs to "${base.word}", which is itself a form of "${base.parent}"`;
}
