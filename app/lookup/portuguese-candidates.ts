import { normalizeWordSearch } from "../shared/headword-keys";
import { COMPOUND_PREFIXES, PORTUGUESE_IRREGULAR_LEMMAS } from "./portuguese-irregular";

/** Spellings under which an inflected Portuguese form may stand in a vocabulary, the likeliest first. */

const list = (text: string): string[] => text.trim().split(/\s+/);
const endings = (text: string): string[][] => list(text).map((rule) => rule.split(">"));

const LATIN = "A-Za-z\u00c0-\u00d6\u00d8-\u00f6\u00f8-\u00ff";
const OUTER_NON_LETTERS = new RegExp(`^[^${LATIN}]+|[^${LATIN}]+$`, "g");

/** A word as tapped, with typographic variants made plain and everything around its letters removed. */
export function cleanPortugueseSurface(value: unknown): string {
  return String(value ?? "")
    .normalize("NFKC")
    .replace(/[\u00ad\u200b-\u200d\ufeff]/g, "")
    .replace(/[\u2010-\u2014\u2212]/g, "-")
    .replace(/[\u2018\u2019]/g, "'")
    .replace(OUTER_NON_LETTERS, "");
}

const PLURAL_ENDINGS = endings("oes>ao aes>ao aos>ao ais>al eis>el ois>ol uis>ul zes>z");
const FEMININE_ENDINGS = endings(`
  trizes>tores triz>tor oras>ores ora>or esas>eses esa>es eiras>eiros eira>eiro inas>inos ina>ino
  onas>oes ona>ao as>os a>o`);
const BASE_ENDINGS = endings("as>ao a>ao eoa>eao eoas>eao ina>i inas>i");

/** What the word may be in the singular or masculine. The rules don't build on each other. */
export function portugueseMorphologyTransforms(value: string): string[] {
  const results = new Set<string>();
  const replace = (ending: string, replacement: string, longerThan = ending.length) => {
    if (value.length > longerThan && value.endsWith(ending))
      results.add(value.slice(0, value.length - ending.length) + replacement);
  };
  replace("ns", "m", 3);
  for (const [ending = "", replacement = ""] of PLURAL_ENDINGS) replace(ending, replacement);
  replace("eis", "il", 4);
  replace("is", "il", 4);
  replace("es", "", 3);
  replace("s", "", 2);
  for (const [ending = "", replacement = ""] of [...FEMININE_ENDINGS, ...BASE_ENDINGS])
    replace(ending, replacement);
  results.delete(value);
  results.delete("");
  return [...results];
}

const ENCLITICS = list(`
  me te se nos vos lhe lhes o a os as lo la los las no na nas lho lha lhos lhas mo ma mos mas to
  ta tos tas`);
const MESOCLITICS = list("me te se nos vos lhe lhes o a os as lo la los las lho lha lhos lhas");
const ENCLITIC = new RegExp(`^(.+)-(${ENCLITICS.join("|")})$`);
const MESOCLITIC = new RegExp(`^(.+?)-(${MESOCLITICS.join("|")})-([a-zàáãéíóú]+)$`);
const SUBORDINATE = /^(?:que|se|quando|embora|talvez|caso|para)\s/;

const PLAIN_VOWELS: Record<string, string> = { á: "a", ê: "e", í: "i" };

/**
 * What the form can be as a verb: itself or, when pronouns are attached, the verb without them. Before lo and la
 * it has lost its last consonant (comprar + o = comprá-lo), before nos the s of vamos.
 */
export function portugueseVerbForms(form: string): string[] {
  const complete = (verb: string, pronoun: string, ending = ""): string[] => {
    const plain = verb.replace(/[áêí]$/, (vowel) => PLAIN_VOWELS[vowel] ?? vowel);
    if (pronoun.startsWith("l") && !pronoun.startsWith("lh"))
      return [`${plain}r${ending}`, `${verb}s`, `${plain}z`];
    return pronoun === "nos" ? [verb + ending, `${verb}s`] : [verb + ending];
  };
  const [, stem, between, ending] = MESOCLITIC.exec(form) ?? [];
  if (stem && between) return complete(stem, between, ending);
  const [, verb, pronoun] = ENCLITIC.exec(form) ?? [];
  if (verb && pronoun) return complete(verb, pronoun);
  return [SUBORDINATE.test(form) ? (form.split(/\s+/).at(-1) ?? form) : form];
}

/** Endings of regular verbs with the ending of the infinitive. Accents are gone by then. */
const LONG_VERB_ENDINGS = endings(`
  ariamos>ar arieis>ar ariam>ar assemos>ar asseis>ar assem>ar asses>ar asse>ar avamos>ar aveis>ar
  avam>ar avas>ar ava>ar aremos>ar areis>ar arao>ar arias>ar aria>ar arem>ar ardes>ar armos>ar
  ares>ar aram>ar astes>ar aste>ar ando>ar adas>ar ados>ar ada>ar ado>ar amos>ar ou>ar ei>ar
  eriamos>er erieis>er eriam>er essemos>er esseis>er essem>er esses>er esse>er iamos>er ieis>er
  iam>er ias>er ia>er eremos>er ereis>er erao>er erias>er eria>er erem>er erdes>er ermos>er
  eres>er eram>er estes>er este>er endo>er idas>er idos>er ida>er ido>er emos>er eu>er iamos>ir
  ieis>ir iam>ir ias>ir ia>ir iriamos>ir irieis>ir iriam>ir issemos>ir isseis>ir issem>ir isses>ir
  isse>ir iremos>ir ireis>ir irao>ir irias>ir iria>ir irem>ir irdes>ir irmos>ir ires>ir iram>ir
  istes>ir iste>ir indo>ir idas>ir idos>ir ida>ir ido>ir imos>ir iu>ir es>ar emos>ar eis>ar ais>ar
  as>er as>ir amos>er amos>ir ais>er ais>ir is>ir`);
const SHORT_VERB_ENDINGS = endings(`
  o>ar o>er o>ir as>ar a>ar a>er a>ir es>er es>ir e>ar e>er e>ir am>ar am>er am>ir em>ar em>er
  em>ir i>er i>ir eis>er ai>ar ei>er`);

function* infinitives(stem: string, ending: string): Generator<string> {
  yield stem + ending;
  if (ending === "ar") {
    if (stem.endsWith("qu")) yield `${stem.slice(0, -2)}car`;
    if (stem.endsWith("gu")) yield `${stem.slice(0, -1)}ar`;
    if (stem.endsWith("ei")) yield `${stem.slice(0, -1)}ar`;
  } else {
    if (stem.endsWith("j")) yield `${stem.slice(0, -1)}g${ending}`;
    if (stem.endsWith("g")) yield `${stem}u${ending}`;
    // Visto, vestir; cubro, cobrir; consome, consumir.
    const [, start = "", vowel = "", end = ""] = /^(.*)([iou])([^aeiou]+)$/.exec(stem) ?? [];
    if (vowel && ending === "ir") {
      const changed = start + { i: "e", u: "o", o: "u" }[vowel] + end;
      yield `${changed}ir`;
      if (end.endsWith("g")) yield `${changed}uir`;
    }
  }
}

function* irregularLemmas(form: string): Generator<string> {
  yield* PORTUGUESE_IRREGULAR_LEMMAS.get(form) ?? [];
  for (const [lemma, prefixes] of COMPOUND_PREFIXES) {
    for (const prefix of prefixes) {
      if (!form.startsWith(prefix)) continue;
      if (PORTUGUESE_IRREGULAR_LEMMAS.get(form.slice(prefix.length))?.includes(lemma)) yield prefix + lemma;
    }
  }
}

/** What follows the whole infinitive in the future, the conditional and the personal infinitive. */
const AFTER_INFINITIVE = /^(.*[aeio]r)(?:ei|as?|[ae]?mos|e?is|ao|ias?|iamos|ieis|iam|am|es|des|em)$/;

/** The endings in the order in which they are tried, and how long a stem must be for them. */
const VERB_RULES: readonly (readonly [rules: string[][], shortestStem: number])[] = [
  [LONG_VERB_ENDINGS, 2],
  [SHORT_VERB_ENDINGS, 3],
  // Few verbs are as short as amar and rir, so these come last.
  [SHORT_VERB_ENDINGS, 2],
  [LONG_VERB_ENDINGS, 1],
];

function* verbsOf(form: string): Generator<string> {
  for (const [rules, shortestStem] of VERB_RULES) {
    for (const [ending = "", infinitive = ""] of rules) {
      if (form.length < ending.length + shortestStem || !form.endsWith(ending)) continue;
      yield* infinitives(form.slice(0, form.length - ending.length), infinitive);
    }
  }
  yield form.replace(AFTER_INFINITIVE, "$1");
  // Produz, escrito, aberto
  yield form.replace(/uz$/, "uzir");
  yield form.replace(/crit[ao]s?$/, "crever").replace(/bert[ao]s?$/, "brir");
}

/** Search keys to try for a form, itself first. Empty for a text without letters. */
export function portugueseLemmaCandidates(surfaceForm: unknown): string[] {
  const surface = normalizeWordSearch(cleanPortugueseSurface(surfaceForm));
  if (!surface) return [];
  const keys = new Set<string>();
  const add = (...candidates: string[]) => {
    for (const candidate of candidates) keys.add(normalizeWordSearch(candidate));
  };

  add(surface, surface.replaceAll("-", ""), ...irregularLemmas(surface));

  const withoutEnclitic = ENCLITIC.exec(surface)?.[1] ?? "";
  const verbForms = new Set([
    surface,
    withoutEnclitic,
    surface.replace(MESOCLITIC, "$1$3"),
    SUBORDINATE.test(surface) ? (surface.split(/\s+/).at(-1) ?? "") : "",
  ]);
  verbForms.delete("");
  for (const form of verbForms) if (form !== surface) add(form, ...irregularLemmas(form));
  // Before lo and la the verb has lost its last consonant: comprar + o = comprá-lo.
  if (withoutEnclitic && /-l[ao]s?$/.test(surface)) {
    add(`${withoutEnclitic}r`, `${withoutEnclitic}s`, `${withoutEnclitic}z`);
  }

  const transforms = new Set([...verbForms].flatMap(portugueseMorphologyTransforms));
  add(...transforms);
  for (const transform of transforms) add(...portugueseMorphologyTransforms(transform));

  for (const form of verbForms) add(...verbsOf(form));
  return [...keys];
}
