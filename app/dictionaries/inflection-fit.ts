import { wordHeadwordIdentity } from "../shared/headword-keys";
import { acceptsKind, flatTexts } from "./inflection-rules";
import type { GrammarEvidence, ImportedLexemeDetail } from "./lexeme-records";
import { type InflectionResolver, wordInflections } from "./word-inflections";

/** Decides whether an entry fits the inflected form that led to it. */

/** Anything that says what kind of word it is: an imported entry, its list form or one of the app's own words. */
export type LookupEvidence = GrammarEvidence &
  Partial<Pick<ImportedLexemeDetail, "item" | "senses" | "sources">>;
type Kinds = Pick<InflectionResolver, "candidateKind">;

function evidence(detail: LookupEvidence, withDefinitions: boolean): string[] {
  const places: GrammarEvidence[] = [detail, ...(detail.senses ?? []), ...(detail.sources ?? [])];
  if (detail.item) places.push(detail.item);
  return places.flatMap((place) =>
    flatTexts([
      place.tags,
      place.partOfSpeech,
      place.pos,
      place.grammaticalClass,
      withDefinitions ? place.studyDefinitions : [],
    ]),
  );
}

/** False when the form was read as a noun or adjective and the entry is neither. */
export function inflectionCandidateCompatible(
  detail: LookupEvidence | undefined,
  surface: string,
  candidate: string,
  languageTag: string,
  inflections: Kinds = wordInflections,
): boolean {
  if (!detail) return true;
  const kind = inflections.candidateKind(surface, candidate, languageTag);
  return acceptsKind(kind, evidence(detail, false));
}

const NAME_OR_FRAGMENT =
  /\bproper\s+(?:noun|name)\b|\bn\.?\s*pr\b\.?|\b(?:nome|nombre)\s+pr[óo]pri[oa]\b|专有名词|专名|词组片段|\bfragmento?\b|片段/giu;
const COMMON_NOUN_OR_ADJECTIVE =
  /名词|形容词|\b(?:noun|adj|adjective|adjetiv[oa]|substantivo|sustantivo)\b|(?:^|[\s;:,()])[nmf]\.(?!\s*pr)/i;

/** True when the entry is only a name or part of a phrase, and the form would make it a common word. */
export function importedInflectionCandidateIsWeak(
  detail: LookupEvidence | undefined,
  surface: string,
  candidate: string,
  languageTag: string,
  inflections: Kinds = wordInflections,
): boolean {
  if (!detail || wordHeadwordIdentity(surface) === wordHeadwordIdentity(candidate)) return false;
  if (inflections.candidateKind(surface, candidate, languageTag) !== "nominal") return false;
  const text = evidence(detail, true).join("\n");
  const rest = text.replace(NAME_OR_FRAGMENT, " ");
  return rest !== text && !COMMON_NOUN_OR_ADJECTIVE.test(rest);
}
