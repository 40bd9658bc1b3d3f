import { safeJSON } from "./text";

/** Local storage, or none where the platform has switched it off. */
function store(): Storage | undefined {
  try {
    return globalThis.localStorage;
  } catch {
    return undefined;
  }
}

/** The stored text under a key; a missing key and an unreadable store both give the empty text. */
export function readText(key: string): string {
  try {
    return store()?.getItem(key) ?? "";
  } catch {
    return "";
  }
}

/** The stored JSON value; absent, unreadable and null give the fallback, 0 and false stay. */
export function readStore<T>(key: string, fallback: T): T {
  return safeJSON(readText(key), fallback);
}

/** Stores a JSON value. A refused write (a full store) throws: for callers that must know. */
export function writeStore(key: string, value: unknown): void {
  store()?.setItem(key, JSON.stringify(value));
}

let refusalListener: (() => void) | undefined;

/** Sets who tells the learner, once, that this device keeps nothing more. */
export function onStoreRefused(listener: () => void): void {
  refusalListener = listener;
}

/**
 * Stores a text, or reports that the store refused it. The page goes on with what it holds in memory, so a
 * full store never stops a render, a sign-out or the closing of a page.
 */
export function storeText(key: string, text: string): boolean {
  try {
    store()?.setItem(key, text);
    return true;
  } catch {
    const listener = refusalListener;
    refusalListener = undefined;
    listener?.();
    return false;
  }
}

/** `writeStore` for values whose loss at the next start is bearable. */
export function storeQuietly(key: string, value: unknown): boolean {
  return storeText(key, JSON.stringify(value));
}

export function removeStored(key: string): void {
  try {
    store()?.removeItem(key);
  } catch {
    // Nothing is kept where nothing can be removed.
  }
}
