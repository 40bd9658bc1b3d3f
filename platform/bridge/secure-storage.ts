import type { Operations } from "./shell";

/**
 * A browser has no keystore. A cookie of this server comes closest: it outlives reloads, can be read at once,
 * and stays out of the storage that the page itself uses.
 */
const texts = new Map<string, string>();
const cookieName = (slot: string) => `bridge_${location.port}_${slot}`;

export function readSecureText(slot: string): string {
  let text = texts.get(slot);
  if (text === undefined) {
    const start = `${cookieName(slot)}=`;
    const cookie = document.cookie.split("; ").find((entry) => entry.startsWith(start));
    text = decodeURIComponent(cookie?.slice(start.length) ?? "");
    texts.set(slot, text);
  }
  return text;
}

export function secureStorage(): Operations {
  return {
    secureGet: readSecureText,
    secureSet(slot, text) {
      texts.set(slot, text);
      // biome-ignore lint/suspicious/noDocumentCookie: the Cookie Store API answers later, the shell at once
      document.cookie = `${cookieName(slot)}=${encodeURIComponent(text)}; Path=/; SameSite=Strict; Max-Age=${text ? 31_536_000 : 0}`;
    },
  };
}
