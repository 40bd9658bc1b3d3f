import { normalizeWordSearch, wordHeadwordIdentity } from "../shared/headword-keys";
import type { WordForms } from "../words/word-forms";
import type { WordIndexEntry } from "../words/word-records";
import {
  cleanPortugueseSurface,
  portugueseLemmaCandidates,
  portugueseMorphologyTransforms,
  portugueseVerbForms,
} from "./portuguese-candidates";
import { isFeminine, isPlural, isVerbForm } from "./portuguese-forms";

/** Forms with a likelier reading than the rules would find. */
const KNOWN_FORMS: Record<string, string> = {
  mães: "mãe",
  países: "país",
  vira: "virar",
  viras: "virar",
  "sente-se": "sentar",
  constrói: "construir",
  destrói: "destruir",
  dói: "doer",
  // In Portugal
  oiça: "ouvir",
  oiço: "ouvir",
  // Sr. and the like, as they are left without their full stop
  sr: "senhor",
  sra: "senhora",
  dr: "doutor",
  dra: "doutor",
};

type Test = (entry: WordIndexEntry) => boolean;

const isTagged =
  (labels: RegExp) =>
  ({ tags }: Pick<WordIndexEntry, "tags">): boolean =>
    labels.test(tags.join(" "));
const isVerb = isTagged(/动词|\bverbo?\b/i);
const isAdjective = isTagged(/形容词|adjetivo|adjective/i);
const isNominal = isTagged(/名词|形容词|substantivo|adjetivo|adjective|\bnoun\b/i);
const isFeminineNoun = isTagged(/^(?!.*阳).*阴/);
/** Articles, pronouns and contractions such as pelo. Names are listed with them, but have no other forms. */
const isInflectedParticle: Test = (entry) =>
  isTagged(/代词|介词|其他/)(entry) && !/^(?:\p{Lu}|(?:algo|não)$)/u.test(entry.word);

/**
 * Nouns whose feminine is the same kind of person or animal. That of others is another thing: prato is a plate,
 * prata silver, banheiro a bathroom, banheira its tub.
 */
const PERSON_ENDING = /(?:[dst]or|^(?!banh|cart|rib).*eiro|..ado|ário|ólogo|[áéíóúâêô][^aeiou]+ico)$/;
const PERSONS = new Set(
  (
    "aluno amigo cachorro coelho dono filho garoto gato inimigo macaco menino moço neto noivo primo sobrinho " +
    "sogro tio vizinho"
  ).split(" "),
);
const hasFeminine: Test = ({ word, tags }) =>
  (PERSONS.has(word) || PERSON_ENDING.test(word)) && !isFeminineNoun({ tags });

/**
 * The entry that a written Portuguese form belongs to, or nothing. An entry spelled exactly so wins; then
 * readings as noun or adjective, then as verb. Never answers with a word that differs only in its accents.
 */
export function findWordEntryMatchingSurface(
  surfaceForm: unknown,
  forms: WordForms,
): WordIndexEntry | undefined {
  const exact = wordHeadwordIdentity(cleanPortugueseSurface(surfaceForm));
  if (!/[a-z]/.test(normalizeWordSearch(exact))) return undefined;
  if (forms.wordLookupCache.has(exact)) return forms.wordLookupCache.get(exact);
  const entry = forms.wordExactFormMap.get(exact) ?? matchInflected(exact, forms);
  forms.wordLookupCache.set(exact, entry);
  return entry;
}

function matchInflected(exact: string, forms: WordForms): WordIndexEntry | undefined {
  const known = forms.wordExactFormMap.get(KNOWN_FORMS[exact] ?? "");
  if (known) return known;

  const verbForms = portugueseVerbForms(exact);
  const entries = [...new Set([exact, ...verbForms].flatMap((form) => entriesNear(form, forms)))];
  const isPluralOf: Test = ({ word }) => isPlural(exact, wordHeadwordIdentity(word));
  const isFeminineOf: Test = ({ word }) => isFeminine(exact, wordHeadwordIdentity(word));
  const verb = firstDefined(verbForms, (form) =>
    entries.find(
      (entry) => (isVerb(entry) || !entry.tags.length) && isVerbForm(form, wordHeadwordIdentity(entry.word)),
    ),
  );
  const isParticiple = /[ai]d[ao]s?$/.test(exact);

  // From the likeliest reading to the least.
  return (
    entries.find((entry) => (isNominal(entry) || !entry.tags.length) && isPluralOf(entry)) ??
    entries.find((entry) => isAdjective(entry) && isFeminineOf(entry)) ??
    (isParticiple ? undefined : verb) ??
    entries.find((entry) => hasFeminine(entry) && isFeminineOf(entry)) ??
    verb ??
    entries.find((entry) => isInflectedParticle(entry) && (isPluralOf(entry) || isFeminineOf(entry))) ??
    // Where the verb of comprá-lo is missing, the noun compra still explains it.
    forms.wordExactFormMap.get(exact.replace(/á-l[ao]s?$/, "a"))
  );
}

function firstDefined<T>(keys: Iterable<string>, find: (key: string) => T | undefined): T | undefined {
  for (const key of keys) {
    const found = find(key);
    if (found) return found;
  }
  return undefined;
}

/** Entries under the spellings that the form may come from, whatever their accents. */
function entriesNear(form: string, forms: WordForms): WordIndexEntry[] {
  const { wordExactFormMap, wordFormMap } = forms;
  const written = portugueseMorphologyTransforms(form).map((spelling) => wordExactFormMap.get(spelling));
  const keys = portugueseLemmaCandidates(form).flatMap((key) => [
    // The preposition has no other forms, so what leads to this key is a form of the verb.
    wordExactFormMap.get(key === "por" ? "pôr" : withAccentsOf(form, key)),
    wordFormMap.get(key),
  ]);
  // Both parts of terça-feira take a plural.
  const compound = wordExactFormMap.get(form.replace(/s(?=-|$)/g, ""));
  return [compound, ...written, ...keys].filter((entry) => entry !== undefined);
}

/** A verb's key as it is written when it begins like the form: "forcar" from forçou is forçar. */
function withAccentsOf(form: string, key: string): string {
  const plain = normalizeWordSearch(form);
  let shared = 0;
  while (shared < key.length - 2 && plain[shared] === key[shared]) shared += 1;
  return form.slice(0, shared) + key.slice(shared);
}
