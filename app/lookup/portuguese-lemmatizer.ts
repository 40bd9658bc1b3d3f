import { normalizeWordSearch, wordHeadwordIdentity } from "../shell/headword-keys";
import type { WordForms } from "../words/word-forms";
import type { WordIndexEntry } from "../words/word-records";
import {
  cleanPortugueseSurface,
  endsInEnclitic,
  portugueseLemmaCandidates,
  portugueseMorphologyTransforms,
} from "./portuguese-candidates";
import { PORTUGUESE_IRREGULAR_LEMMAS } from "./portuguese-irregular";

const NOMINAL = /名词|形容词|substantivo|adjetivo|adjective|\bnoun\b/i;
const VERBAL = /动词|\bverbo?\b/i;
const INFINITIVE = /(?:[aei]r|por)$/;

const isNominal = (entry: WordIndexEntry): boolean => NOMINAL.test(entry.tags.join(" "));
/** A noun such as começo, unlike an adjective, has no feminine form. */
const isMasculineNoun = (entry: WordIndexEntry): boolean =>
  /^(?!.*(?:阴|形容词)).*阳/.test(entry.tags.join(" "));
const isVerb = (entry: WordIndexEntry): boolean => VERBAL.test(entry.tags.join(" "));

/** Forms that the rules below would lead astray. */
const PLURAL_EXCEPTIONS: Record<string, string> = { maes: "mãe", paises: "país" };

/**
 * The entry that a written Portuguese form belongs to, or nothing. An entry spelled exactly so wins; then
 * readings as noun or adjective, then as verb. Never answers with a word that differs only in its accents.
 */
export function findWordEntryMatchingSurface(
  surfaceForm: unknown,
  forms: WordForms,
): WordIndexEntry | undefined {
  const exact = wordHeadwordIdentity(cleanPortugueseSurface(surfaceForm));
  const folded = normalizeWordSearch(exact).replace(/^[^a-z]+|[^a-z]+$/gi, "");
  if (!folded) return undefined;
  if (forms.wordLookupCache.has(exact)) return forms.wordLookupCache.get(exact);
  const entry = forms.wordExactFormMap.get(exact) ?? matchInflected(exact, folded, forms);
  forms.wordLookupCache.set(exact, entry);
  return entry;
}

function matchInflected(exact: string, folded: string, forms: WordForms): WordIndexEntry | undefined {
  const withForm = (form: string) => forms.wordExactFormMap.get(wordHeadwordIdentity(form));

  const exception = PLURAL_EXCEPTIONS[folded];
  const plural = exception ? withForm(exception) : undefined;
  if (plural) return plural;

  // "Começa" is a form of começar, though the rules for adjectives lead to the noun começo.
  const infinitives = /as?$/.test(exact) ? ["ar", "er", "ir"].map((end) => exact.replace(/as?$/, end)) : [];
  const verb = infinitives.flatMap((infinitive) => withForm(infinitive) ?? []).find(isVerb);
  const isNominalReading = (entry: WordIndexEntry): boolean =>
    isNominal(entry) && !(verb && isMasculineNoun(entry));

  const written = portugueseMorphologyTransforms(exact);
  for (const form of written) {
    const entry = withForm(form);
    if (entry && isNominalReading(entry)) return entry;
  }

  // A written avós may lead to avó, never to avô: where the form shows accents, the entry must have them.
  const accented = new Map<string, Set<string>>();
  // Masculine and feminine share their accents too: seria is no form of sério.
  const masculine = exact.replace(/as?$/, "o");
  for (const form of [...written, masculine]) {
    const key = normalizeWordSearch(form);
    if (form === masculine || /[^\p{ASCII}]/u.test(form))
      accented.set(key, (accented.get(key) ?? new Set()).add(form));
  }
  const resolve = (key: string): WordIndexEntry | undefined => {
    // The preposition has no other forms, so what leads to this key is a form of the verb.
    const entry = key === "por" ? withForm("pôr") : forms.wordFormMap.get(key);
    if (!entry || normalizeWordSearch(entry.word) === folded) return undefined;
    const spellings = accented.get(key);
    return spellings && !spellings.has(wordHeadwordIdentity(entry.word)) ? undefined : entry;
  };

  const nominalKeys = portugueseMorphologyTransforms(folded);
  for (const key of [...nominalKeys, ...nominalKeys.flatMap(portugueseMorphologyTransforms)]) {
    const entry = resolve(key);
    if (entry && (isNominalReading(entry) || (!entry.tags.length && !INFINITIVE.test(key)))) return entry;
  }

  for (const lemma of PORTUGUESE_IRREGULAR_LEMMAS.get(normalizeWordSearch(exact)) ?? []) {
    const entry = withForm(lemma);
    if (entry) return entry;
  }

  if (verb) return verb;

  const found = portugueseLemmaCandidates(exact).flatMap((key) => resolve(key) ?? []);
  if (!endsInEnclitic(folded)) return found[0];
  // Only a verb takes a pronoun: tê-la is ter, not tela, and casa-se is casar, not casa.
  const joined = folded.replaceAll("-", "");
  return found.find(isVerb) ?? found.find((entry) => normalizeWordSearch(entry.word) !== joined) ?? found[0];
}
