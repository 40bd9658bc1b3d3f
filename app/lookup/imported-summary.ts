import { exactHeadwords, importedExactDetailKey } from "../dictionaries/exact-headwords";
import {
  importedInflectionCandidateIsWeak,
  inflectionCandidateCompatible,
} from "../dictionaries/inflection-fit";
import type { ImportedLexemeSummary } from "../dictionaries/lexeme-records";
import { importedVocabularyPort } from "../dictionaries/ports";
import { dictionaries } from "../dictionaries/state";
import { wordInflections } from "../dictionaries/word-inflections";
import {
  isImportedLexemeID,
  videoTokenHeadwordIdentity,
  wordHeadwordIdentity,
} from "../shared/headword-keys";
import { dictionaryLanguageMatches, dictionaryLearningLanguage } from "../shared/learning-language";
import { type LookupSummary, videoLookupCache } from "./lookup-cache";

/** Finds imported entries among what the device already holds, without any request. */

let known = { size: -1, byHeadword: new Map<string, ImportedLexemeSummary>() };

/** Every entry seen so far by its headword, and by what a tap leaves of a headword with punctuation. */
function knownHeadwords(): Map<string, ImportedLexemeSummary> {
  const entries = dictionaries.importedLexemeByID;
  if (known.size === entries.size) return known.byHeadword;
  const byHeadword = new Map<string, ImportedLexemeSummary>();
  for (const entry of entries.values()) {
    if (!entry.deleted) byHeadword.set(importedExactDetailKey(entry.word, entry.languageTag), entry);
  }
  for (const entry of entries.values()) {
    const token = videoTokenHeadwordIdentity(entry.word);
    const key = importedExactDetailKey(token, entry.languageTag);
    if (!entry.deleted && token && !byHeadword.has(key)) byHeadword.set(key, entry);
  }
  known = { size: entries.size, byHeadword };
  return byHeadword;
}

/** The imported entry of a word as far as the device knows it, with every definition known of it. */
export function videoImportedSummary(word: string, language: string): LookupSummary | undefined {
  const key = importedExactDetailKey(word, language);
  const library = importedVocabularyPort.library();
  const learningLanguage = dictionaryLearningLanguage(language);
  const positive = videoLookupCache().positive.get(key);
  const entry =
    library?.find(word, learningLanguage) ??
    // Abbreviations are listed with their full stop.
    library?.find(`${word}.`, learningLanguage) ??
    knownHeadwords().get(key) ??
    dictionaries.importedLexemeByID.get(exactHeadwords().get(key) ?? "") ??
    positive;
  const headword = entry?.headword || entry?.word;
  if (!entry || entry.deleted || !isImportedLexemeID(entry.id) || !headword) return undefined;
  if (!dictionaryLanguageMatches(entry.languageTag, language)) return undefined;
  if (videoTokenHeadwordIdentity(headword) !== videoTokenHeadwordIdentity(word)) return undefined;
  const places = [library?.summary(entry.id), dictionaries.importedLexemeByID.get(entry.id), entry, positive];
  const definitions = places.flatMap((place) => place?.studyDefinitions ?? []);
  return {
    ...entry,
    headword,
    studyDefinitions: [...new Set(definitions.filter((text) => text.trim()))],
    _videoLookupSummary: true,
  };
}

/** The known entry of which an English or Spanish word is a form. Rejects when the form data can't be read. */
export async function videoKnownImportedLemma(
  surface: string,
  language: string,
): Promise<LookupSummary | undefined> {
  if (language !== "es" && language !== "en") return undefined;
  let weak: LookupSummary | undefined;
  for (const candidate of await wordInflections.candidates(surface, language)) {
    if (wordHeadwordIdentity(candidate) === wordHeadwordIdentity(surface)) continue;
    const summary = videoImportedSummary(candidate, language);
    if (!summary || !inflectionCandidateCompatible(summary, surface, candidate, language)) continue;
    if (!importedInflectionCandidateIsWeak(summary, surface, candidate, language)) return summary;
    weak ??= summary;
  }
  return weak;
}
