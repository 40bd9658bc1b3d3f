import { type AccountContext, accountContext, currentAccountContext } from "../shell/account-context";
import { api } from "../shell/api";
import { loadLocalJSON } from "../shell/assets";
import { failureText } from "../shell/failure-text";
import { schedulePassiveRender } from "../shell/passive-render";
import { shell } from "../shell/state";
import { showToast } from "../shell/toast";
import { vocabularyPort } from "./ports";
import { words } from "./state";
import { refreshVocabularySurfaces } from "./surfaces";
import { createWordForms } from "./word-forms";
import { mergeWordIndex, replayChanges, type ServerWord, sortWords } from "./word-index-merge";
import { vocabularyIndexFingerprint, type WordIndexEntry } from "./word-records";

/**
 * Publishes a vocabulary: its sorted list and all maps at once. Every change of it goes through here, also an
 * edited or deleted word, so that no lookup finds a word that is gone.
 */
export function publishWordIndex(entries: Iterable<WordIndexEntry>): void {
  Object.assign(words, createWordForms(sortWords(entries)));
  words.wordsLoaded = true;
  vocabularyPort.applySceneCategories();
}

export interface LoadWordsOptions {
  /** The server's list must be read: a failure rejects instead of keeping what is there. */
  requireNetwork?: boolean;
  /** A reply of the server that the caller already has. */
  cloudResponse?: { items?: readonly ServerWord[] };
  /** False leaves the previews of the server's words as they are. */
  hydrate?: boolean;
  /** Whether the caller still wants the result. */
  isCurrent?: () => boolean;
}

interface WordLoad {
  context: AccountContext;
  force: boolean;
  options: LoadWordsOptions;
  /** Settles when the load is over. */
  promise: Promise<void>;
  /** Settles as soon as words can be looked up, and at the latest when the load is over. */
  published: Promise<void>;
}

let running: WordLoad | undefined;

const isWanted = (load: Pick<WordLoad, "context" | "options">): boolean =>
  currentAccountContext(load.context) && load.options.isCurrent?.() !== false;

function isSameRequest(load: WordLoad, force: boolean, options: LoadWordsOptions): boolean {
  return (
    load.force === force &&
    Boolean(load.options.requireNetwork) === Boolean(options.requireNetwork) &&
    load.options.cloudResponse === options.cloudResponse &&
    load.options.hydrate === options.hydrate &&
    load.options.isCurrent === options.isCurrent
  );
}

const RETRY_BASE_MS = 5_000;
const RETRY_MAX_MS = 60_000;
let failures = 0;
let nextRequestAt = 0;

/**
 * Loads the vocabulary because a screen that is drawn needs it. After a failure such requests wait a while:
 * the screen is drawn again when a load ends, which must not start the next one.
 */
export function requestWords(): void {
  setTimeout(() => {
    if (!words.wordsLoaded && !words.loadingWords && Date.now() >= nextRequestAt) loadWords();
  });
}

/**
 * Waits until words can be looked up, and loads the vocabulary if nobody does yet. Doesn't wait for the server:
 * the app's own words are enough.
 */
export async function wordsPublished(): Promise<void> {
  while (!words.wordsLoaded) {
    const load = running && isWanted(running) ? running : startLoad(false, {});
    await load.published;
    // Without a newer load in its place, this one has failed.
    if (!running || running === load) return;
  }
}

/** Loads the vocabulary, or loads it anew when asked to. Rejects only with `requireNetwork`. */
export function loadWords(force = false, options: LoadWordsOptions = {}): Promise<void> {
  if (running && isWanted(running) && isSameRequest(running, force, options)) return running.promise;
  const isRefresh = force || options.requireNetwork || options.cloudResponse;
  if (words.wordsLoaded && !isRefresh) return Promise.resolve();
  return startLoad(force, options).promise;
}

function startLoad(force: boolean, options: LoadWordsOptions): WordLoad {
  words.loadingWords = true;
  if (shell.tab === "words" && !words.wordsLoaded) schedulePassiveRender();
  let markPublished = () => {};
  const published = new Promise<void>((resolve) => {
    markPublished = resolve;
  });
  const load: WordLoad = { context: accountContext(), force, options, published, promise: published };
  const isFirst = !words.wordsLoaded;
  running = load;
  // The work starts once the load is known, so that whoever joins it learns of its first failure too.
  load.promise = Promise.resolve()
    .then(() => readWordIndex(load, markPublished))
    .then(
      () => {
        failures = 0;
      },
      (error: Error) => {
        nextRequestAt = Date.now() + Math.min(RETRY_BASE_MS * 2 ** failures, RETRY_MAX_MS);
        failures += 1;
        if (options.requireNetwork) throw error;
        if (running === load && isWanted(load)) showToast(failureText(error));
      },
    )
    .finally(() => {
      markPublished();
      if (running !== load) return;
      running = undefined;
      words.loadingWords = false;
      if (isWanted(load)) refreshVocabularySurfaces();
      // A sign-in cut the first load short: the rest of the vocabulary is still to come.
      else if (isFirst && !currentAccountContext(load.context))
        loadWords(words.wordsLoaded, { hydrate: false });
    });
  return load;
}

async function readWordIndex(load: WordLoad, markPublished: () => void): Promise<void> {
  const isCurrent = () => running === load && isWanted(load);
  const previous = words.wordMap;

  const file = await loadLocalJSON<{ items?: WordIndexEntry[] }>("word-index-all.json");
  if (!isCurrent()) return;
  const bundled = file.items ?? [];
  if (!words.wordsLoaded) {
    publishWordIndex(mergeWordIndex(bundled).values());
    markPublished();
    refreshVocabularySurfaces();
  }

  const before = words.wordMap;
  const server = await readServerWords(load.options);
  if (!isCurrent()) return;
  // Without the server's answer, what is published stays; it may hold an earlier answer.
  if (server) {
    const merged = mergeWordIndex(bundled, server);
    replayChanges(merged, before, words.wordMap);
    publishWordIndex(merged.values());
  }

  vocabularyPort.refreshSceneCategories(load.force);
  vocabularyPort.hydrateRows(load.force && load.options.hydrate !== false);
  for (const entry of words.words) {
    const old = entry.shard === "cloud" ? previous.get(entry.id) : undefined;
    if (old && vocabularyIndexFingerprint(old) !== vocabularyIndexFingerprint(entry))
      vocabularyPort.hydrateRow(entry);
  }
}

async function readServerWords({ cloudResponse, requireNetwork }: LoadWordsOptions) {
  try {
    const reply =
      cloudResponse ?? (await api<LoadWordsOptions["cloudResponse"]>("api/native/words?language=all"));
    return reply?.items ?? [];
  } catch (error) {
    if (requireNetwork) throw error;
    return undefined;
  }
}
