/*
 * Serves the sample dictionaries over HTTP: a catalog, a search by beginning, a lookup of many IDs
 * and the details of one entry. At registration the entries of all dictionaries are merged by
 * headword and language into one map, and a sorted list is made from it. The handlers only read
 * these two: the search walks the list, while the lookups by ID use the map. The short form of an
 * entry comes from one helper, which the detailed reply extends with a source for each definition.
 */
import { compare, identity, primary } from "../../app/dictionaries/imported-rules";
import type {
  DictionaryCatalogEntry,
  ImportedDictionarySource,
  ImportedLexemeDetail,
  LexemeItem,
} from "../../app/dictionaries/lexeme-records";
import {
  isImportedLexemeID,
  normalizeWordSearch,
  videoDictionaryIdentity,
} from "../../app/shared/headword-keys";
import type { SampleDictionary, SampleEntry } from "../../tools/dictionaries/records";
import { readSampleDictionaries } from "../../tools/dictionaries/sample-dictionaries";
import type { Platform } from "./platform";
import { readRecord, refuse } from "./replies";

const IDENTITY = "accent-v1";

/** One headword of one language with what every dictionary says about it. */
interface Lexeme {
  id: string;
  headword: string;
  languageTag: string;
  /**
   * One element for each dictionary entry with this headword, in the order in which the
   * dictionaries were read.
   */
  definitions: { dictionary: SampleDictionary; entry: SampleEntry }[];
}

/**
 * Entries whose headword and language give the same ID end up in one lexeme; the first of them
 * decides the spelling shown.
 */
function mergeHeadwords(dictionaries: readonly SampleDictionary[]): Map<string, Lexeme> {
  const lexemes = new Map<string, Lexeme>();
  for (const dictionary of dictionaries) {
    for (const entry of dictionary.entries) {
      const key = videoDictionaryIdentity(entry.headword, dictionary.languageTag);
      // Thrown while the server is being created, so a bad headword stops the start and doesn't
      // surface later in a search.
      if (!key) throw new Error(`"${entry.headword}" can't be a headword`);
      const { id, headword, languageTag } = key;
      const lexeme = lexemes.get(id) ?? { id, headword, languageTag, definitions: [] };
      lexeme.definitions.push({ dictionary, entry });
      lexemes.set(id, lexeme);
    }
  }
  return lexemes;
}

let sample: SampleDictionary[] | undefined;

/** The dictionaries that reviewers imported: their catalog, the search in them and their entries. */
export function registerLexemes({ app, files }: Platform): void {
  // Compiled once for all servers of this process.
  sample ??= readSampleDictionaries();
  const dictionaries = sample;
  files.mount("dictionaries", "content/dictionaries/media");
  const lexemes = mergeHeadwords(dictionaries);
  const sorted = [...lexemes.values()].sort((left, right) =>
    compare(
      { id: left.id, word: left.headword, normalizedHeadword: identity(left.headword) },
      { id: right.id, word: right.headword, normalizedHeadword: identity(right.headword) },
    ),
  );

  const itemOf = ({ id, headword, languageTag, definitions }: Lexeme): LexemeItem => {
    // Gathers one kind of value from all definitions without duplicates, in order of first
    // appearance: ["A1"] and ["A1", "B1"] give ["A1", "B1"].
    const all = (values: (entry: SampleEntry) => string[]) => [
      ...new Set(definitions.flatMap(({ entry }) => values(entry))),
    ];
    const levels = all((entry) => entry.levels);
    return {
      id,
      legacyIDs: [],
      headword,
      normalizedHeadword: identity(headword),
      languageTag,
      partOfSpeech: all((entry) => entry.partOfSpeech),
      levels,
      sceneCategoryIDs: [],
      studyDefinitions: all((entry) => entry.studyDefinitions),
      studyVersion: 1,
      gradeSource: levels.length ? "dictionary" : "",
      sourceCount: definitions.length,
      hasBuiltinWord: false,
    };
  };

  function sourceOf(
    { dictionary, entry }: Lexeme["definitions"][number],
    id: string,
  ): ImportedDictionarySource {
    // Style sheets go with every entry of the dictionary; other assets only with entries that list
    // their key.
    const assets = dictionary.assets.filter(
      (asset) => asset.mimeType === "text/css" || entry.assets?.includes(asset.key),
    );
    return {
      id: `${dictionary.id}:${id}`,
      dictionaryID: dictionary.id,
      dictionaryName: dictionary.displayName,
      revisionID: dictionary.revisionID,
      attribution: dictionary.attribution,
      definitionHTML: entry.definitionHTML,
      definitionText: entry.studyDefinitions.join("\n"),
      assets: assets.map(({ key, mimeType, file }) => ({
        key,
        mimeType,
        url: files.signURL(`dictionaries/${file}`),
      })),
      studyDefinitions: entry.studyDefinitions,
    };
  }

  app.get("/api/native/dictionaries", (c) => {
    const items: DictionaryCatalogEntry[] = dictionaries.map((dictionary) => ({
      id: dictionary.id,
      displayName: dictionary.displayName,
      languageTag: dictionary.languageTag,
      languages: [dictionary.languageTag],
      status: "published",
      hidden: false,
      entryCount: dictionary.entries.length,
      currentRevisionID: dictionary.revisionID,
    }));
    return c.json({ items, nextCursor: null });
  });

  app.get("/api/native/lexemes/search", (c) => {
    const { language = "", q = "", dictionaryID, limit, cursor } = c.req.query();
    const key = normalizeWordSearch(q);
    const found = sorted.filter(
      (lexeme) =>
        lexeme.languageTag === primary(language) &&
        (!dictionaryID || lexeme.definitions.some(({ dictionary }) => dictionary.id === dictionaryID)) &&
        normalizeWordSearch(lexeme.headword).startsWith(key),
    );
    // The word itself comes before words that only begin like it, whatever their order.
    const isExact = (lexeme: Lexeme) => q !== "" && identity(lexeme.headword) === identity(q);
    // Both filters keep the sorted order within their group, so the pages of one search fit
    // together.
    const matches = [...found.filter(isExact), ...found.filter((lexeme) => !isExact(lexeme))];
    // The cursor is an offset into the matches; a missing, unreadable or negative one starts at 0.
    const start = Math.max(Number(cursor) || 0, 0);
    // The limit is 100 by default and kept between 1 and 1000: "0" counts as missing and gives
    // 100, "-5" gives 1, "5000" gives 1000. With 250 matches and a limit of 100, nextCursor is
    // "100", then "200", then null.
    const end = start + Math.min(Math.max(Number(limit) || 100, 1), 1000);
    return c.json({
      identity: IDENTITY,
      languageTag: language,
      query: q,
      items: matches.slice(start, end).map(itemOf),
      total: matches.length,
      nextCursor: end < matches.length ? String(end) : null,
      preparationComplete: true,
      unresolvedSourceCount: 0,
    });
  });

  app.post("/api/native/lexemes/resolve", async (c) => {
    const { ids } = await readRecord(c);
    // One malformed ID refuses the whole request, whereas a well-formed but unknown one is
    // reported in missingIDs. An empty list is accepted.
    if (!Array.isArray(ids) || ids.length > 200 || !ids.every(isImportedLexemeID))
      refuse(400, "Send up to 200 IDs of entries");
    // Unknown IDs leave undefined in their place, so that found and ids share their indexes;
    // missingIDs relies on this and returns the IDs as they were sent.
    const found = ids.map((id) => lexemes.get(id.toLowerCase()));
    return c.json({
      identity: IDENTITY,
      items: found.flatMap((lexeme) => (lexeme ? itemOf(lexeme) : [])),
      missingIDs: ids.filter((_, index) => !found[index]),
      ambiguousIDs: [],
    });
  });

  // Registered after /search, which this pattern would match as well.
  app.get("/api/native/lexemes/:id", (c) => {
    const lexeme = lexemes.get(c.req.param("id")) ?? refuse(404, "No dictionary has this entry");
    const detail: ImportedLexemeDetail = {
      ...itemOf(lexeme),
      builtinWordIDs: [],
      sources: lexeme.definitions.map((definition) => sourceOf(definition, lexeme.id)),
    };
    return c.json(detail);
  });
}
