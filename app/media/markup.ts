import { setMarkup } from "../shell/dom";
import type { Markup } from "../shell/html";

const written = new WeakMap<Element, string>();

/** Writes markup only when it differs from what the element last received this way. */
export function updateMarkup(
  element: Element,
  markup: Markup,
  around: (write: () => void) => void = (write) => write(),
): void {
  const text = markup.toString();
  if (written.get(element) === text) return;
  written.set(element, text);
  around(() => setMarkup(element, markup));
}
