/**
 * Dictionaries come with tags of every kind (pt_BR, es-419, en-GB), a learner has one vocabulary for each
 * language. The learning language is what such a tag means to the learner: "pt", "en", "es", or the canonical
 * tag of any other language. Two tags share words, favorites and study exactly when it is the same text.
 */
export type LearningLanguageTag = string;

/** The canonical form of a tag; "pt" for one that is absent or malformed. */
export function canonicalDictionaryLanguageTag(value: unknown): string {
  const tag = typeof value === "string" ? value.trim().replaceAll("_", "-") : "";
  if (!tag) return "pt";
  try {
    return Intl.getCanonicalLocales(tag)[0] ?? "pt";
  } catch {
    return "pt";
  }
}

export function dictionaryPrimaryLanguage(value: unknown): string {
  return (canonicalDictionaryLanguageTag(value).split("-")[0] ?? "").toLowerCase();
}

export function dictionaryLearningLanguage(value: unknown): LearningLanguageTag {
  // Nearly every call comes with one of these; word lists ask once per entry.
  if (value === undefined || value === "pt" || value === "en" || value === "es") return value ?? "pt";
  const tag = canonicalDictionaryLanguageTag(value);
  // A private dictionary keeps a vocabulary of its own.
  if (/-x-/i.test(tag)) return tag;
  const primary = dictionaryPrimaryLanguage(tag);
  return primary === "pt" || primary === "en" || primary === "es" ? primary : tag;
}

export function dictionaryLanguageMatches(left: unknown, right: unknown): boolean {
  return dictionaryLearningLanguage(left) === dictionaryLearningLanguage(right);
}

/** The learning language of one of the app's own words; those without a tag are Portuguese. */
export function formalWordLanguage(entry: { languageTag?: string } | undefined): LearningLanguageTag {
  return dictionaryLearningLanguage(entry?.languageTag);
}
