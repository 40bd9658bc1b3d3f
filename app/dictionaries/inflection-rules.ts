/** Base forms that an English or Spanish word form may belong to, by the rules of its ending alone. */

export type InflectionLanguage = "en" | "es";

const list = (text: string): string[] => text.trim().split(/\s+/);

/** English words that look inflected and are not. */
export const INVARIANT_ENGLISH = new Set(list("news physics mathematics economics politics series species"));

const LETTERS_ONLY = /^[\p{L}\p{M}]+$/u;

/** Collects results in order, without the surface itself and without repetitions. */
function collector(surface: string) {
  const results = new Set<string>();
  const add = (value: string) => {
    if (value && value !== surface) results.add(value);
  };
  /** Replaces an ending, when the word is longer than the given length. */
  const replace = (word: string, ending: string, replacement: string, longerThan = 0) => {
    if (word.length > longerThan && word.endsWith(ending)) add(word.slice(0, -ending.length) + replacement);
  };
  return { results, add, replace };
}

/** What the word may be as a noun or adjective in the singular or masculine. */
export function nominalCandidates(surface: string, language: InflectionLanguage): string[] {
  if (!LETTERS_ONLY.test(surface) || (language === "en" && INVARIANT_ENGLISH.has(surface))) return [];
  const { results, replace } = collector(surface);
  if (language === "es") {
    replace(surface, "ces", "z", 4);
    if (/[bcdfghjklmnñpqrstvwxyz]es$/.test(surface)) replace(surface, "es", "", 4);
    if (!surface.endsWith("ss")) replace(surface, "s", "", 3);
    for (const word of [surface, ...results]) {
      replace(word, "oras", "or", 5);
      replace(word, "ora", "or", 4);
      replace(word, "as", "o", 4);
      replace(word, "a", "o", 3);
    }
  } else {
    replace(surface, "ies", "y", 4);
    replace(surface, "ves", "f", 4);
    replace(surface, "ves", "fe", 4);
    if (/(?:[sxz]|ch|sh)es$/.test(surface)) replace(surface, "es", "", 4);
    if (!/[sui]s$/.test(surface)) replace(surface, "s", "", 3);
  }
  return [...results];
}

const ENGLISH_CONTRACTIONS: readonly (readonly [ending: string, verb: string])[] = [
  ["'re", "be"],
  ["'m", "be"],
  ["'ve", "have"],
  ["'ll", "will"],
];
const NEGATED_STEMS: Record<string, string> = { ca: "can", wo: "will", sha: "shall" };
const SPANISH_PRONOUNS = list(`
  noslos noslas melos melas telos telas selos selas noslo nosla oslos oslas melo mela telo tela
  selo sela oslo osla nos los las les me te se os lo la le`);
const UNACCENTED: Record<string, string> = { á: "a", é: "e", í: "i", ó: "o", ú: "u" };

/** The word without what is attached to it: don't is do, dámelo is da. */
export function detachedForms(surface: string, language: InflectionLanguage): string[] {
  const { results, add } = collector(surface);
  if (language === "en") {
    add(surface.replace(/'s?$/, ""));
    if (surface.endsWith("n't")) {
      const stem = surface.slice(0, -3);
      add(NEGATED_STEMS[stem] ?? stem);
    }
    for (const [ending, verb] of ENGLISH_CONTRACTIONS) if (surface.endsWith(ending)) add(verb);
  } else {
    for (const pronoun of SPANISH_PRONOUNS) {
      if (!surface.endsWith(pronoun)) continue;
      const base = surface.slice(0, -pronoun.length);
      const isVerb = /[áéíóú]|(?:[aei]r|ando|[iy]endo|[nrsdz])$/.test(base) || base.length <= 3;
      if (base.length < 2 || !isVerb) continue;
      add(base);
      add(base.replace(/[áéíóú]/g, (vowel) => UNACCENTED[vowel] ?? vowel));
    }
  }
  return [...results].slice(0, 4);
}

const SPANISH_VERB_ENDINGS = list(`
  aríamos>ar aríais>ar arían>ar arías>ar aría>ar aremos>ar aréis>ar arán>ar arás>ar ábamos>ar
  abais>ar aban>ar abas>ar aba>ar asteis>ar aron>ar aste>ar ando>ar ados>ar adas>ar ado>ar ada>ar
  eríamos>er eríais>er erían>er erías>er ería>er eremos>er eréis>er erán>er erás>er iríamos>ir
  iríais>ir irían>ir irías>ir iría>ir iremos>ir iréis>ir irán>ir irás>ir íamos>er íamos>ir íais>er
  íais>ir ían>er ían>ir ías>er ías>ir ía>er ía>ir isteis>er isteis>ir ieron>er ieron>ir iste>er
  iste>ir iendo>er iendo>ir idos>er idos>ir idas>er idas>ir ido>er ido>ir ida>er ida>ir`).map((rule) =>
  rule.split(">"),
);

/** Whether the English ending is that of a comparative: later, happiest. */
export const isCompared = (surface: string): boolean => /(?:er|est)$/.test(surface);

/** What the word may be as a conjugated verb, in English also as a compared adjective. */
export function finiteCandidates(surface: string, language: InflectionLanguage): string[] {
  const { results, add, replace } = collector(surface);
  if (language === "es") {
    for (const [ending = "", infinitive = ""] of SPANISH_VERB_ENDINGS)
      replace(surface, ending, infinitive, ending.length + 1);
    return [...results];
  }
  if (!/^[a-z]+$/.test(surface)) return [];
  const addStems = (ending: string, longerThan: number) => {
    if (surface.length <= longerThan || !surface.endsWith(ending)) return;
    const stem = surface.slice(0, -ending.length);
    if (stem.length < 2) return;
    add(stem);
    if (/([b-df-hj-np-tv-z])\1$/.test(stem)) add(stem.slice(0, -1));
    add(`${stem}e`);
  };
  replace(surface, "ied", "y", 4);
  addStems("ing", 5);
  addStems("ed", 4);
  replace(surface, "ed", "e", 4);
  replace(surface, "iest", "y", 5);
  replace(surface, "ier", "y", 4);
  addStems("est", 5);
  addStems("er", 4);
  return [...results];
}

const NOUN_OR_ADJECTIVE =
  /名词|形容词|限定词|sustantivo|substantivo|adjetivo|\b(?:noun|adj|adjective|[nmf](?:pl)?)\b/i;
const VERB = /动词|\b(?:verbo?|v|vtr|vintr|vt|vi)\b/i;
const ADJECTIVE = /形容词|\b(?:adjetivo|adj|adjective)\b/i;
const OTHER_PART = /介词|代词|连词|冠词|副词|\b(?:adverb|adv|preposition|prep|pronoun|pron|conj)\b/i;

/** The texts of a value that is a text, a list, or a list of lists: dictionaries differ there. */
export function flatTexts(value: unknown): string[] {
  if (Array.isArray(value)) return value.flatMap(flatTexts);
  return typeof value === "string" ? [value] : [];
}

/**
 * How a candidate was found: only by the rules for nouns and adjectives, for verbs or for comparatives, or in a way
 * that says nothing of its part of speech.
 */
export type CandidateKind = "nominal" | "verbal" | "compared" | "other";

const FITTING: Record<CandidateKind, RegExp> = {
  nominal: NOUN_OR_ADJECTIVE,
  verbal: VERB,
  compared: ADJECTIVE,
  other: /^/,
};

/** Whether an entry with these parts of speech can stand for such a candidate. One that names none can. */
export function acceptsKind(kind: CandidateKind, parts: unknown): boolean {
  const named = flatTexts(parts).join(" ");
  return FITTING[kind].test(named) || ![NOUN_OR_ADJECTIVE, VERB, OTHER_PART].some((part) => part.test(named));
}
