/*
 * Checks the resolver against an in-memory data folder instead of packaged files. `dataFolder`
 * supplies the loader that `createResolver` takes and records each path it is asked for, which
 * lets the later tests tell cached answers from new reads. The tests cover the order of base
 * forms, the kinds remembered for them, and the handling of files and failures.
 */
import { expect, test } from "vitest";
import { acceptsKind } from "./inflection-rules";
import { createResolver, inflectionBucket } from "./word-inflections";

/** A data folder that attests the given forms, with a count of how often each file is read. */
function dataFolder(attested: Record<string, string[]> = {}, manifest: object = {}) {
  const reads: string[] = [];
  // The names run from "00" to "ff". The resolver compares each file name in the manifest with the
  // one it expects and reads no shard when they differ.
  const buckets = Array.from({ length: 256 }, (_, index) => index.toString(16).padStart(2, "0"));
  const files = (language: string) =>
    Object.fromEntries(buckets.map((bucket) => [bucket, { file: `${language}-${bucket}.json` }]));
  const loadJSON = async (path: string): Promise<unknown> => {
    // Recorded before the answer is made, so replies that the resolver refuses count as well.
    reads.push(path);
    if (path.endsWith("manifest.json")) {
      const languages = { en: { files: files("en") }, es: { files: files("es") } };
      return { schemaVersion: 1, bucketCount: 256, hash: "fnv1a32-utf8-nfc-lower", languages, ...manifest };
    }
    // Every shard holds the same words, so a test needn't know which bucket a form belongs to.
    return { v: 1, words: attested };
  };
  return { reads, loadJSON };
}

// The expected text fixes the order too. "Dogs," starts with "dogs" because cleaning changed more
// than its case. "does" puts the attested "do" before "doe", and an attested "dámelo" gives "dar"
// without the forms left by detaching pronouns.
test.each([
  ["running", "en", {}, "runn run runne"],
  ["stopped", "en", {}, "stopp stop stoppe"],
  ["happiest", "en", {}, "happy happi happie"],
  ["cities", "en", {}, "city citie"],
  ["wolves", "en", {}, "wolf wolfe wolve"],
  ["news", "en", {}, ""],
  ["does", "en", { does: ["do"] }, "do doe"],
  ["children", "en", { children: ["child"] }, "child"],
  ["Dogs,", "en", {}, "dogs dog"],
  ["don’t", "en", {}, "don't do"],
  ["they're", "en", {}, "be"],
  ["luces", "es", {}, "luz luc luce"],
  ["profesoras", "es", {}, "profesora profesor profesoro"],
  ["comiendo", "es-MX", {}, "comer comir"],
  ["dámelo", "es", {}, "dá da dáme dame"],
  ["dámelo", "es", { dámelo: ["dar"] }, "dar"],
])("%s (%s) leads to base forms", async (surface, language, attested: Record<string, string[]>, expected) => {
  const { candidates } = createResolver(dataFolder(attested));
  expect((await candidates(surface, language)).join(" ")).toBe(expected);
});

test("other languages, numbers and phrases read no file", async () => {
  const folder = dataFolder();
  const { candidates } = createResolver(folder);
  for (const [text, language] of [
    ["chats", "fr"],
    ["1984", "en"],
    ["ice cream", "en"],
    ["a".repeat(97), "en"],
  ])
    expect(await candidates(text, language)).toEqual([]);
  expect(folder.reads).toEqual([]);
});

test("a noun reading is remembered as one and refused by a verb", async () => {
  const { candidates, candidateKind } = createResolver(dataFolder({ does: ["do"] }));
  await candidates("Does", "en");
  expect([candidateKind("Does", "doe", "en"), candidateKind("Does", "do", "en")]).toEqual([
    "nominal",
    "other",
  ]);
  // "goes" was never passed to `candidates`, so nothing is remembered and the kind falls back to
  // "other".
  expect(candidateKind("goes", "goe", "en")).toBe("other");
  for (const parts of [["n."], ["adjetivo"], [], ["noun", ["verb"]]])
    expect(acceptsKind("nominal", parts)).toBe(true);
  for (const parts of [["vt"], ["动词"], ["pronoun"]]) expect(acceptsKind("nominal", parts)).toBe(false);
  expect(acceptsKind("other", ["verb"])).toBe(true);
});

test("endings of verbs and comparatives lead to no other words", async () => {
  const { candidates, candidateKind } = createResolver(dataFolder());
  // `candidates` has to run first, since `candidateKind` only reads what that call remembered.
  const accepts = async (surface: string, language: string, base: string, part: string) => {
    expect(await candidates(surface, language)).toContain(base);
    return acceptsKind(candidateKind(surface, base, language), [part]);
  };
  expect(await accepts("site", "es", "si", "连词")).toBe(false);
  expect(await accepts("verte", "es", "ver", "动词")).toBe(true);
  expect(await accepts("shower", "en", "show", "动词")).toBe(false);
  expect(await accepts("colder", "en", "cold", "形容词")).toBe(true);
  expect(await accepts("wedding", "en", "wed", "名词")).toBe(false);
});

test("files are read once and the least recently used ones are forgotten", async () => {
  // Pins the hash: a change to it would send lookups to files that don't hold the form.
  expect(["abc", "dogs", "running"].map(inflectionBucket)).toEqual(["0b", "0e", "4c"]);
  const folder = dataFolder();
  const { candidates } = createResolver({ ...folder, maxShards: 2 });
  await Promise.all([candidates("abc", "en"), candidates("abc", "en")]);
  await candidates("sun", "en");
  await candidates("abc", "en");
  await candidates("moon", "en");
  const before = folder.reads.length;
  // The manifest, then one shard each for "abc", "sun" and "moon"; the two simultaneous calls
  // share a read. Using "abc" again made "sun" the oldest, so "moon" pushed "sun" out, and only
  // "sun" must be read anew.
  expect(before).toBe(4);
  await candidates("abc", "en");
  expect(folder.reads.length).toBe(before);
  await candidates("sun", "en");
  expect(folder.reads.length).toBe(before + 1);
});

test("unusable data rejects, and the next call tries again", async () => {
  const folder = dataFolder({}, { hash: "md5" });
  const { candidates } = createResolver(folder);
  await expect(candidates("dogs", "en")).rejects.toThrow("WORD_INFLECTION_MANIFEST_INVALID");
  await expect(candidates("dogs", "en")).rejects.toThrow();
  // Both reads are of the manifest: the refused one isn't kept, and no shard is read without a
  // valid one.
  expect(folder.reads.length).toBe(2);
});
