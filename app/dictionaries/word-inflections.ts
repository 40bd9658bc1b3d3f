/*
 * Turns a word as it stands in a text into a ranked list of possible base forms. `candidates`
 * cleans the word, gathers proposals from the rules and the attested forms, and remembers by which
 * kind of rule each was found; `candidateKind` reads that memory, so it is useful only after
 * `candidates` ran for the same text. The manifest and the shards, one per language and hash
 * bucket, are loaded on first need and kept per resolver. Simultaneous requests for one file share
 * a single read.
 */
import { keepRecent } from "../shared/capped-map";
import { joinOrStart } from "../shared/single-flight";
import {
  type CandidateKind,
  detachedForms,
  finiteCandidates,
  INVARIANT_ENGLISH,
  type InflectionLanguage,
  isCompared,
  nominalCandidates,
} from "./inflection-rules";

/**
 * Proposes base forms for an English or Spanish word: from the rules and from the forms that the app's data
 * files attest. It never decides; a proposal counts only when a dictionary holds it.
 */

const MAX_CANDIDATES = 12;
const MAX_SHARDS = 24;
/**
 * Surfaces whose kinds are remembered. For one that has been dropped, `candidateKind` answers
 * "other".
 */
const MAX_SURFACES = 128;
const MAX_LENGTH = 96;
const REQUEST_TIMEOUT_MS = 10_000;
/**
 * Runs of letters joined by single hyphens or apostrophes, with one apostrophe allowed at the end,
 * as in "dogs'". Digits and spaces don't match.
 */
const WORD = /^[\p{L}\p{M}]+(?:[-'][\p{L}\p{M}]+)*'?$/u;
/** Their forms are so common that any other reading of them is a curiosity. */
const AUXILIARIES = ["be", "have", "do"];

interface InflectionManifest {
  schemaVersion: number;
  bucketCount: number;
  hash: string;
  languages: Partial<Record<InflectionLanguage, { files?: Record<string, { file?: string }> }>>;
}
type Lemmas = Record<string, string[]>;

/**
 * Lowercasing can leave a text that is no longer in NFC, hence the second pass. Shard keys,
 * candidates and surface keys are compared as exact strings and rely on it.
 */
export const normalizeForm = (value: unknown): string =>
  String(value ?? "")
    .normalize("NFC")
    .toLowerCase()
    .normalize("NFC");

/**
 * Curly apostrophes and the various dashes become plain ones before the edges are trimmed, so
 * "don’t" turns into "don't" and "Dogs," into "dogs". An apostrophe survives at the end but not at
 * the start.
 */
function cleanSurface(raw: unknown): string {
  const text = String(raw ?? "")
    .normalize("NFKC")
    .replace(/[\u00ad\u200b-\u200d\ufeff]/g, "")
    .replace(/[\u2018\u2019]/g, "'")
    .replace(/[\u2010-\u2014\u2212]/g, "-")
    .replace(/^[^\p{L}\p{M}]+|[^\p{L}\p{M}']+$/gu, "");
  return normalizeForm(text.trim());
}

function inflectionLanguage(tag: unknown): InflectionLanguage | undefined {
  const primary = String(tag ?? "")
    .toLowerCase()
    .split(/[-_]/)[0];
  if (primary === "en" || primary === "eng") return "en";
  return primary === "es" || primary === "spa" ? "es" : undefined;
}

/** The data file that holds a form: the low byte of its FNV-1a hash, in hexadecimal digits. */
export function inflectionBucket(form: string): string {
  // Must agree with the hash and the bucket count that `readManifest` demands. `Math.imul` keeps
  // the product within 32 bits; the mask also makes a negative value a byte from 0 to 255.
  let hash = 2166136261;
  for (const byte of new TextEncoder().encode(normalizeForm(form))) hash = Math.imul(hash ^ byte, 16777619);
  return (hash & 0xff).toString(16).padStart(2, "0");
}

/** The web view serves packaged files to this request with status 0, which `fetch` takes for a failure. */
function requestJSON(path: string): Promise<unknown> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    const fail = () => reject(new Error("WORD_INFLECTION_ASSET_UNAVAILABLE"));
    request.open("GET", path);
    request.timeout = REQUEST_TIMEOUT_MS;
    request.onerror = fail;
    request.ontimeout = fail;
    request.onload = () => {
      if (request.status !== 0 && (request.status < 200 || request.status > 299)) return fail();
      // An exception thrown in this handler would not reject the promise, which would then stay
      // pending, so it is passed on by hand.
      try {
        resolve(JSON.parse(request.responseText));
      } catch (error) {
        reject(error);
      }
    };
    request.send();
  });
}

export interface InflectionResolver {
  /** At most 12 base forms, the likeliest first. Rejects when a data file can't be read. */
  candidates(raw: unknown, languageTag: unknown): Promise<string[]>;
  /** How `candidates` came to a candidate of this very surface. */
  candidateKind(raw: unknown, candidate: string, languageTag: unknown): CandidateKind;
}

export function createResolver({ loadJSON = requestJSON, maxShards = MAX_SHARDS } = {}): InflectionResolver {
  const shards = new Map<string, Lemmas>();
  const pendingShards = new Map<string, Promise<Lemmas>>();
  const kindsBySurface = new Map<string, Map<string, CandidateKind>>();
  let manifest: Promise<InflectionManifest> | undefined;

  async function readManifest(): Promise<InflectionManifest> {
    const value = (await loadJSON("word-inflections/manifest.json")) as InflectionManifest | null;
    const isValid =
      value?.schemaVersion === 1 &&
      value.bucketCount === 256 &&
      value.hash === "fnv1a32-utf8-nfc-lower" &&
      value.languages;
    if (!isValid) throw new Error("WORD_INFLECTION_MANIFEST_INVALID");
    return value;
  }

  function loadManifest(): Promise<InflectionManifest> {
    // A failed load is forgotten so that the next call tries again, while calls made during a load
    // share it.
    manifest ??= readManifest().catch((error) => {
      manifest = undefined;
      throw error;
    });
    return manifest;
  }

  async function readShard(key: string, file: string): Promise<Lemmas> {
    const value = (await loadJSON(`word-inflections/${file}`)) as { v?: number; words?: Lemmas } | null;
    if (value?.v !== 1 || !value.words) throw new Error("WORD_INFLECTION_SHARD_INVALID");
    keepRecent(shards, key, value.words, maxShards);
    return value.words;
  }

  /** The base forms that the data files name for a form. */
  async function attestedLemmas(form: string, language: InflectionLanguage): Promise<string[]> {
    const { languages } = await loadManifest();
    const bucket = inflectionBucket(form);
    const key = `${language}:${bucket}`;
    let words = shards.get(key);
    if (words) {
      // Storing it again marks it as the most recently used, which keeps it when others are
      // dropped.
      keepRecent(shards, key, words, maxShards);
    } else {
      const file = `${language}-${bucket}.json`;
      // A bucket that the manifest doesn't list under the expected name counts as having no
      // attested forms, not as an error.
      if (languages[language]?.files?.[bucket]?.file !== file) return [];
      words = await joinOrStart(pendingShards, key, () => readShard(key, file));
    }
    // A plain lookup would find inherited members for words such as "constructor".
    const lemmas = Object.hasOwn(words, form) ? words[form] : undefined;
    return Array.isArray(lemmas) ? lemmas : [];
  }

  // Built from the text before cleaning: "Does" and "does" share a key, but "Does," has its own.
  // Both methods must therefore get the same text apart from case.
  const surfaceKey = (raw: unknown, language: InflectionLanguage) => `${language}\0${normalizeForm(raw)}`;

  return {
    async candidates(raw, languageTag) {
      const language = inflectionLanguage(languageTag);
      const surface = cleanSurface(raw);
      if (!language || surface.length > MAX_LENGTH || !WORD.test(surface)) return [];
      if (language === "en" && INVARIANT_ENGLISH.has(surface)) return [];

      const order: string[] = [];
      const kinds = new Map<string, CandidateKind>();
      // The first proposal fixes a candidate's place, and a second one of another kind makes it
      // "other". For "does" the order is does, doe; the attested "do" is an auxiliary and goes to
      // the front, which leaves do, doe once the surface is filtered out.
      const add = (values: readonly string[], kind: CandidateKind, leading: readonly string[] = []) => {
        for (const value of values) {
          const candidate = normalizeForm(value);
          if (candidate.length > MAX_LENGTH || !WORD.test(candidate)) continue;
          if (!kinds.has(candidate)) {
            if (leading.includes(candidate)) order.unshift(candidate);
            else order.push(candidate);
            kinds.set(candidate, kind);
          } else if (kinds.get(candidate) !== kind) kinds.set(candidate, "other");
        }
      };

      const leading = language === "en" ? AUXILIARIES : [];

      add([surface], "other");
      add(nominalCandidates(surface, language), "nominal");
      const attested = await attestedLemmas(surface, language);
      add(attested, "other", leading);
      const forms = [surface];
      // Attested base forms make detaching needless: with "dar" on file for "dámelo", its shorter
      // forms are not tried.
      if (!attested.length) {
        for (const form of detachedForms(surface, language)) {
          forms.push(form);
          // Spanish pronouns hang on verbs only: site isn't sí with a te.
          add([form], language === "es" ? "verbal" : "other");
          add(nominalCandidates(form, language), "nominal");
          add(await attestedLemmas(form, language), "other", leading);
        }
      }
      // Runs last, so verb and comparative endings rank behind new candidates from the other
      // steps.
      for (const form of forms) {
        const kind = language === "en" && isCompared(form) ? "compared" : "verbal";
        add(finiteCandidates(form, language), kind);
      }

      // Reached only when all reads succeeded; a rejected call leaves no kinds of its own behind.
      keepRecent(kindsBySurface, surfaceKey(raw, language), kinds, MAX_SURFACES);
      const selection = order.filter((candidate) => candidate !== surface).slice(0, MAX_CANDIDATES);
      // The cleaned word itself is worth a lookup only if cleaning changed more than case and
      // outer spaces. It comes first, and the second cut keeps the list at 12.
      if (normalizeForm(String(raw).trim()) !== surface) selection.unshift(surface);
      return selection.slice(0, MAX_CANDIDATES);
    },
    candidateKind(raw, candidate, languageTag) {
      const language = inflectionLanguage(languageTag);
      const kinds = language && kindsBySurface.get(surfaceKey(raw, language));
      return kinds?.get(normalizeForm(candidate)) ?? "other";
    },
  };
}

/** The one resolver that all lookups share. */
export const wordInflections = createResolver();
