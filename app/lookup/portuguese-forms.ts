import { irregularity, isIrregularForm } from "./portuguese-irregular";

/**
 * Tells whether a written form really is a form of a headword, accents included. The search for entries is
 * generous; without this, pões (you put) would open bread and prazo (deadline) would open pleasure.
 */

const list = (text: string): string[] => text.trim().split(/\s+/);

const VERB_ENDINGS: Record<string, string[]> = {
  ar: list(`
    o as a amos ais am ei aste ou ámos astes aram ava avas ávamos áveis avam ara aras áramos áreis
    arei arás ará aremos areis arão aria arias aríamos aríeis ariam e es emos eis em asse asses
    ássemos ásseis assem ar ares armos ardes arem ai ando ado ada ados adas`),
  er: list(`
    o es e emos eis em i este eu estes eram ia ias íamos íeis iam era eras êramos êreis erei erás
    erá eremos ereis erão eria erias eríamos eríeis eriam a as amos ais am esse esses êssemos êsseis
    essem er eres ermos erdes erem endo ido ida idos idas`),
  ir: list(`
    o es e imos is em i iste iu istes iram ia ias íamos íeis iam ira iras íramos íreis irei irás irá
    iremos ireis irão iria irias iríamos iríeis iriam a as amos ais am isse isses íssemos ísseis
    issem ir ires irmos irdes irem indo ido ida idos idas`),
};

/** The í and ú of saía and reúne only part two vowels; the same verb has them without an accent elsewhere. */
const withoutHiatus = (form: string): string =>
  form.replace(/([aeiou])([íú])/g, (_, vowel, accented) => vowel + (accented === "í" ? "i" : "u"));

/** The endings before which verbs change their stem, and irregular ones most of all. */
const OPEN_ENDING = /^(?:o|as?|amos|ais|am)$/;

/** The stem as written before an ending: buscar, busque; proteger, protejo; passear, passeio; vestir, visto. */
function stemsBefore(ending: string, stem: string, kind: string): string[] {
  const isSoft = /^[eéêií]/.test(ending);
  if (kind === "ar") {
    if (stem.endsWith("e") && /^(?:o|as?|es?|am|em)$/.test(ending)) return [`${stem}i`];
    return [isSoft ? stem.replace(/c$/, "qu").replace(/g$/, "gu").replace(/ç$/, "c") : stem];
  }
  // Some verbs change here (subir, sobe), others don't (surgir, surge).
  if (isSoft)
    return kind === "ir" && /^e/.test(ending) ? [stem, stem.replace(/u([^aeiou]+)$/, "o$1")] : [stem];
  const raised =
    kind === "ir" && OPEN_ENDING.test(ending)
      ? stem.replace(/e([^aeiou]+|gu)$/, "i$1").replace(/o((?!rr)[^aeiou]+)$/, "u$1")
      : stem;
  return [raised.endsWith("gu") ? raised.slice(0, -1) : raised.replace(/g$/, "j").replace(/c$/, "ç")];
}

/** Para sermos, se puderem: endings behind the whole infinitive. */
function isPersonalInfinitive(form: string, infinitive: string): boolean {
  const whole = form.replace(/(?:es|mos|des|em)$/, "");
  return whole !== form && whole === infinitive.replace("ô", "o");
}

/** Escrito, aberto, descoberta */
function isShortParticiple(form: string, infinitive: string): boolean {
  const participle = infinitive.replace(/crever$/, "crito").replace(/brir$/, "berto");
  return participle !== infinitive && form.replace(/[ao]s?$/, "o") === participle;
}

export function isVerbForm(form: string, infinitive: string): boolean {
  if (form === infinitive || isIrregularForm(form, infinitive)) return true;
  if (isPersonalInfinitive(form, infinitive) || isShortParticiple(form, infinitive)) return true;
  const known = irregularity(infinitive);
  // Doído is a form of doer, doido is another word.
  if (known === "whole" || form[0] !== infinitive[0] || /[aeo]id[ao]s?$/.test(form)) return false;
  const kind = infinitive.slice(-2);
  const stem = infinitive.slice(0, -2);
  if (form === stem && stem.endsWith("uz")) return true;
  const plain = withoutHiatus(form);
  return (VERB_ENDINGS[kind] ?? []).some(
    (ending) =>
      !(known === "some" && OPEN_ENDING.test(ending)) &&
      stemsBefore(ending, stem, kind).some((written) => withoutHiatus(written + ending) === plain),
  );
}

/** Each ending with what the plural may have in its place. The first that fits counts. */
const PLURALS: readonly (readonly [ending: RegExp, ...plurals: string[]])[] = [
  [/^([^aeiou]+)ão$/, "$1ães", "$1ãos"],
  [/ão$/, "ões", "ães", "ãos"],
  [/m$/, "ns"],
  [/n$/, "ns", "nes"],
  [/([au])l$/, "$1is"],
  [/el$/, "éis", "eis"],
  [/ol$/, "óis"],
  [/il$/, "is", "eis"],
  [/ês$/, "eses"],
  [/ás$/, "ases"],
  [/([aeu])iz$/, "$1ízes"],
  [/([rz]|us|ís|[^aeiou]s)$/, "$1es"],
  [/([^sx])$/, "$1s"],
];

export function isPlural(form: string, singular: string): boolean {
  if (singular.includes("-") && singular.replace(/(?=-|$)/g, "s") === form) return true;
  const [ending, ...plurals] = PLURALS.find(([end]) => end.test(singular)) ?? [/$/];
  return plurals.some((plural) => singular.replace(ending, plural) === form);
}

const FEMININES: readonly (readonly [ending: RegExp, ...feminines: string[]])[] = [
  [/tor$/, "tora", "triz"],
  [/ão$/, "ã", "oa", "ona"],
  [/o(s?)$/, "a$1"],
  [/ês$/, "esa"],
  [/eu$/, "eia"],
  [/ói$/, "oína"],
  [/([ds]or|ol|u)$/, "$1a"],
];

/** The feminine forms that a masculine word can have by its spelling. */
function femininesOf(masculine: string): string[] {
  const [ending, ...feminines] = FEMININES.find(([end]) => end.test(masculine)) ?? [/$/];
  return feminines.map((feminine) => masculine.replace(ending, feminine));
}

export const isFeminine = (form: string, masculine: string): boolean =>
  femininesOf(masculine).some((feminine) => form === feminine || isPlural(form, feminine));
