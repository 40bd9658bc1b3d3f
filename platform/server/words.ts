/*
 * Answers the requests about the vocabulary: listing, reading, saving and deleting words,
 * uploading pictures and choosing scene categories. Lookups go through `find`, which lays the
 * words that reviewers saved over the sample vocabulary and hides the deleted ones. Handlers that
 * change something, or hand out an upload address, call `requireReviewer` before anything else.
 * Changes go straight into the live section of the store, which is saved once the request is done.
 */
import { randomUUID } from "node:crypto";
import { isRecord } from "../../app/shared/is-record";
import { type WordDetail, type WordIndexEntry, wordImageObjectKeys } from "../../app/words/word-records";
import type { Platform } from "./platform";
import { readRecord, refuse, textOf } from "./replies";
import { sampleWords } from "./words-sample";

interface SavedWord {
  entry: WordIndexEntry;
  detail: WordDetail;
}

interface SceneCategories {
  id: string;
  word: string;
  sceneCategoryIDs: string[];
  sceneExcludedCategoryIDs: string[];
  sceneCategoryOverride: true;
}

/** What reviewers changed since the server's first start. The sample vocabulary itself is not kept here. */
interface WordsSection {
  /**
   * By word ID. An entry here wins over the sample's word with the same ID.
   */
  saved: Record<string, SavedWord>;
  deleted: string[];
  /**
   * Newest first, with one record at most for a word ID.
   */
  sceneCategories: SceneCategories[];
}

/**
 * The accepted content types with the ending of the stored key: "image/png" leads to a key ending
 * in ".png", while "image/svg+xml" is refused.
 */
const imageTypes: Record<string, string> = {
  "image/jpeg": "jpg",
  "image/png": "png",
  "image/webp": "webp",
  "image/gif": "gif",
};

/**
 * Reads a list from an unchecked body: ["a", 1, null] gives ["a"], and anything but an array gives
 * an empty list.
 */
const textsOf = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((text) => typeof text === "string") : [];

/** The app's own vocabulary: its list, the full entries, and what reviewers do to them. */
export function registerWords({ app, store, files, requireReviewer }: Platform): void {
  const section = store.section<WordsSection>("words", { saved: {}, deleted: [], sceneCategories: [] });
  const sample = sampleWords();

  // A saved version outweighs both lists of deletions, so a word that the sample removed can come
  // back through a save.
  const isDeleted = (id: string) =>
    !section.saved[id] && [...section.deleted, ...sample.deleted].includes(id);
  const find = (id: string): SavedWord | undefined =>
    isDeleted(id) ? undefined : (section.saved[id] ?? sample.words.get(id));

  /** Pictures are kept by their keys; the page gets addresses that work for the next hours. */
  function withLinks<T extends WordIndexEntry | WordDetail["item"]>(record: T): T {
    // The links go into a copy, because the record passed in may be the live one that the store
    // writes to disk.
    const keys = wordImageObjectKeys(record);
    return keys.length ? { ...record, imageURLs: keys.map((key) => files.signURL(key)) } : record;
  }

  // The page has the vocabulary that ships with it and needs only what differs.
  app.get("/api/native/words", (c) => {
    // A set, since a word can be changed in the sample and saved by a reviewer too, yet must be
    // listed once.
    const changed = new Set([...sample.changed, ...Object.keys(section.saved)]);
    // `find` gives nothing for a deleted word, and the empty array makes `flatMap` drop it.
    const entries = [...changed].flatMap((id) => find(id)?.entry ?? []).map(withLinks);
    const deleted = [...section.deleted, ...sample.deleted].filter(isDeleted);
    return c.json({ items: [...entries, ...deleted.map((id) => ({ id, deleted: true }))] });
  });

  // Must be registered before the route with `:id`, which would otherwise take "scene-categories"
  // for a word's ID.
  app.get("/api/native/words/scene-categories", (c) => c.json({ items: section.sceneCategories }));

  app.get("/api/native/words/:id", (c) => {
    const { detail } = find(c.req.param("id")) ?? refuse(404, "This word does not exist");
    return c.json({ ...detail, item: withLinks(detail.item) });
  });

  // PUT saves one of the app's words, POST one that a reviewer makes from an imported entry.
  app.on(["PUT", "POST"], "/api/native/words/:id", async (c) => {
    requireReviewer(c);
    const id = c.req.param("id");
    const { entry, detail, replaceImages, removeImages, expectedImageObjectKeys } = await readRecord(c);
    if (!isRecord(entry) || !isRecord(detail) || !isRecord(detail.item))
      refuse(400, "Send an entry and its detail");
    const word = textOf(entry, "word");
    // ID and spelling must agree in the address, the entry and the detail. Otherwise the list and
    // the full entry could show different words under one ID.
    if (!word || entry.id !== id || detail.item.id !== id || textOf(detail.item, "word") !== word)
      refuse(400, "The entry and its detail must be of the same word");

    const former = find(id);
    // Pictures stay as they are unless the request asks to change them; keys that it merely
    // carries along are ignored.
    let keys = former ? wordImageObjectKeys(former.detail.item) : [];
    if (replaceImages || removeImages) {
      // The sender names the keys it saw last. If the word has "a.jpg" by now and the sender
      // expects none, saving would drop that picture unnoticed. The order counts too.
      if (textsOf(expectedImageObjectKeys).join("\n") !== keys.join("\n"))
        refuse(409, "Somebody else has changed the pictures of this word");
      keys = removeImages ? [] : textsOf(detail.item.imageObjectKeys);
    }
    // An item that was read from here carries signed addresses, which run out, so they are taken
    // off before the item is stored.
    const { imageURL: _, imageURLs: __, imageObjectKey: ___, ...item } = detail.item;
    section.saved[id] = {
      entry: { ...entry, imageObjectKeys: keys } as unknown as WordIndexEntry,
      detail: { ...detail, item: { ...item, imageObjectKeys: keys } } as unknown as WordDetail,
    };
    // Without this, deleting the word again later would put its ID into the list twice.
    section.deleted = section.deleted.filter((deleted) => deleted !== id);
    return c.body(null, 204);
  });

  app.delete("/api/native/words/:id", (c) => {
    requireReviewer(c);
    const id = c.req.param("id");
    if (!find(id)) refuse(404, "This word does not exist");
    // Removing the saved version alone would bring the sample's word back; the ID in `deleted`
    // hides that one as well.
    delete section.saved[id];
    section.deleted.push(id);
    return c.body(null, 204);
  });

  app.post("/api/native/words/:id/image-upload", async (c) => {
    requireReviewer(c);
    const ending = imageTypes[textOf(await readRecord(c), "contentType")] ?? refuse(400, "Send a picture");
    // The upload leaves the word untouched. The key becomes part of it when a later save sends it
    // with `replaceImages`.
    const objectKey = `words/${randomUUID()}.${ending}`;
    return c.json({ uploadURL: files.signUploadURL(objectKey), objectKey });
  });

  app.patch("/api/native/words/:id/scene-categories", async (c) => {
    requireReviewer(c);
    const id = c.req.param("id");
    const body = await readRecord(c);
    // An unknown or deleted ID ends here too, as there is no word to match.
    if (find(id)?.entry.word !== textOf(body, "word")) refuse(409, "This word has changed");
    const item: SceneCategories = {
      id,
      word: textOf(body, "word"),
      sceneCategoryIDs: textsOf(body.sceneCategoryIDs),
      sceneExcludedCategoryIDs: textsOf(body.sceneExcludedCategoryIDs),
      sceneCategoryOverride: true,
    };
    section.sceneCategories = [item, ...section.sceneCategories.filter((former) => former.id !== id)];
    return c.json({ success: true, item });
  });
}
