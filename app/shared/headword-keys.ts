import { sha256Hex } from "./sha256";

/** The exact key of a headword: accents count, letter case and outer whitespace don't. */
export function wordHeadwordIdentity(value: unknown): string {
  return String(value ?? "")
    .trim()
    .normalize("NFC")
    .toLowerCase()
    .normalize("NFC");
}

/** The search key of any text: neither accents nor letter case count. */
export function normalizeWordSearch(value: unknown): string {
  return String(value ?? "")
    .normalize("NFD")
    .replace(/[\u0300-\u036f]/g, "")
    .trim()
    .toLocaleLowerCase();
}

const CLINGING_PUNCTUATION = /^[.!?¡¿…,:;()[\]{}"“”]+|[.!?¡¿…,:;()[\]{}"“”]+$/g;

/** The headword key of a word cut out of running text: "¿Qué?" and "qué" are one. */
export function videoTokenHeadwordIdentity(value: unknown): string {
  return wordHeadwordIdentity(value).replace(CLINGING_PUNCTUATION, "");
}

export interface LexemeIdentity {
  languageTag: string;
  headword: string;
  normalizedHeadword: string;
  id: string;
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: these are the characters to refuse
const CONTROL_CHARACTER = /[\u0000-\u0008\u000b\u000c\u000e-\u001f\u007f]/;

/**
 * The ID under which every device and the server know a headword of imported dictionaries, or nothing for a
 * word or tag that can't have one. The steps and bounds are the server's: change them here and entries are lost.
 */
export function videoDictionaryIdentity(rawWord: unknown, languageTag: unknown): LexemeIdentity | undefined {
  const tag = String(languageTag ?? "")
    .trim()
    .toLowerCase();
  const language = tag.includes("-x-") ? "" : (tag.split(/[-_]/)[0] ?? "");
  if (!/^[a-z]{2,3}$/.test(language)) return undefined;
  if (typeof rawWord !== "string" || rawWord.length > 2048 || CONTROL_CHARACTER.test(rawWord))
    return undefined;
  const headword = rawWord.normalize("NFC").replace(/\s+/g, " ").trim();
  if (!headword || [...headword].length > 320 || new TextEncoder().encode(headword).length > 4096)
    return undefined;
  const normalizedHeadword = headword.toLowerCase();
  const id = sha256Hex(`dictionary-accent-v1\0${language}\0${normalizedHeadword}`);
  return { languageTag: language, headword, normalizedHeadword, id };
}

/** Whether a value has the form of an imported entry's ID; the app's own words carry hyphenated UUIDs. */
export function isImportedLexemeID(value: unknown): boolean {
  return /^[0-9a-f]{64}$/i.test(String(value ?? ""));
}
