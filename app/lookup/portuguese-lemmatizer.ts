import { normalizeWordSearch, wordHeadwordIdentity } from "../shared/headword-keys";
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
  const resolve = accentAwareResolver(exact, folded, forms);

  // "Começa" is a form of começar, though the rules for adjectives lead to the noun começo.
  const infinitives = /as?$/.test(exact) ? ["ar", "er", "ir"].map((end) => exact.replace(/as?$/, end)) : [];
  const verb = infinitives.flatMap((infinitive) => withForm(infinitive) ?? []).find(isVerb);

  const irregular = PORTUGUESE_IRREGULAR_LEMMAS.get(normalizeWordSearch(exact)) ?? [];
  return (
    withForm(PLURAL_EXCEPTIONS[folded] ?? "") ??
    findNominal(
      exact,
      folded,
      forms,
      resolve,
      (entry) => isNominal(entry) && !(verb && isMasculineNoun(entry)),
    ) ??
    firstDefined(irregular, withForm) ??
    verb ??
    findGenerated(exact, folded, resolve)
  );
}

function firstDefined<T>(keys: Iterable<string>, find: (key: string) => T | undefined): T | undefined {
  for (const key of keys) {
    const found = find(key);
    if (found) return found;
  }
  return undefined;
}

type Resolve = (key: string) => WordIndexEntry | undefined;

/** Finds entries by keys without accents, but not those that the accents of the written form rule out. */
function accentAwareResolver(exact: string, folded: string, forms: WordForms): Resolve {
  const spellings = new Map<string, Set<string>>();
  const allow = (form: string) => {
    const key = normalizeWordSearch(form);
    spellings.set(key, (spellings.get(key) ?? new Set()).add(form));
  };
  // A written avós may lead to avó, never to avô.
  for (const form of portugueseMorphologyTransforms(exact)) if (/[^\p{ASCII}]/u.test(form)) allow(form);
  // Masculine and feminine share their accents too: seria is no form of sério.
  allow(exact.replace(/as?$/, "o"));

  return (key) => {
    // The preposition has no other forms, so what leads to this key is a form of the verb.
    const entry = key === "por" ? forms.wordExactFormMap.get("pôr") : forms.wordFormMap.get(key);
    if (!entry || normalizeWordSearch(entry.word) === folded) return undefined;
    const allowed = spellings.get(key);
    return allowed && !allowed.has(wordHeadwordIdentity(entry.word)) ? undefined : entry;
  };
}

/** The form read as a plural or feminine of a noun or adjective. */
function findNominal(
  exact: string,
  folded: string,
  forms: WordForms,
  resolve: Resolve,
  fits: (entry: WordIndexEntry) => boolean,
): WordIndexEntry | undefined {
  const written = firstDefined(portugueseMorphologyTransforms(exact), (form) => {
    const entry = forms.wordExactFormMap.get(form);
    return entry && fits(entry) ? entry : undefined;
  });
  if (written) return written;
  const keys = portugueseMorphologyTransforms(folded);
  return firstDefined([...keys, ...keys.flatMap(portugueseMorphologyTransforms)], (key) => {
    const entry = resolve(key);
    const isUntaggedNoun = entry?.tags.length === 0 && !INFINITIVE.test(key);
    return entry && (isUntaggedNoun || fits(entry)) ? entry : undefined;
  });
}

/** The form taken apart by every rule, verbs included. */
function findGenerated(exact: string, folded: string, resolve: Resolve): WordIndexEntry | undefined {
  const found = portugueseLemmaCandidates(exact).flatMap((key) => resolve(key) ?? []);
  if (!endsInEnclitic(folded)) return found[0];
  // Only a verb takes a pronoun: tê-la is ter, not tela, and casa-se is casar, not casa.
  const joined = folded.replaceAll("-", "");
  return found.find(isVerb) ?? found.find((entry) => normalizeWordSearch(entry.word) !== joined) ?? found[0];
}
