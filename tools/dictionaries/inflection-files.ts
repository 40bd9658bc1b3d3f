/*
 * Spreads the forms of each language over buckets, one JSON file for each bucket in use, and
 * describes them in a manifest. Nothing is written here: the caller gets names with contents, to
 * save or to read from memory.
 */
import { inflectionBucket, normalizeForm } from "../../app/dictionaries/word-inflections";

/** The files in which the page looks up the base forms of English and Spanish words, by file name. */
export function inflectionFiles(forms: Map<string, Map<string, string[]>>): Map<string, unknown> {
  const files = new Map<string, unknown>();
  const languages: Record<string, { files: Record<string, { file: string }> }> = {};
  for (const [language, attested] of forms) {
    const buckets = new Map<string, Record<string, string[]>>();
    for (const [form, lemmas] of attested) {
      const bucket = inflectionBucket(form);
      const words = buckets.get(bucket) ?? {};
      buckets.set(bucket, words);
      // The key is normalized, so a lookup has to normalize its word in the same way.
      words[normalizeForm(form)] = lemmas;
    }
    // Sorting keeps the manifest independent of the order in which forms arrive.
    const names = [...buckets.keys()]
      .sort()
      .map((bucket) => [bucket, { file: `${language}-${bucket}.json` }]);
    languages[language] = { files: Object.fromEntries(names) };
    for (const [bucket, words] of buckets) files.set(`${language}-${bucket}.json`, { v: 1, words });
  }
  // Lists only buckets with words, so there may be fewer files than bucketCount.
  files.set("manifest.json", {
    schemaVersion: 1,
    bucketCount: 256,
    hash: "fnv1a32-utf8-nfc-lower",
    languages,
  });
  return files;
}
