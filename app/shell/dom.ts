import type { Markup } from "./html";

type Root = Document | Element;

export const $ = <E extends Element = HTMLElement>(selector: string, root: Root = document): E | undefined =>
  root.querySelector<E>(selector) ?? undefined;

export const $$ = <E extends Element = HTMLElement>(selector: string, root: Root = document): E[] =>
  Array.from(root.querySelectorAll<E>(selector));

/** Replaces the content of an element. */
export function setMarkup(element: Element, markup: Markup): void {
  element.innerHTML = markup.toString();
}

/** The first element of some markup, not yet in the page. */
export function elementFromMarkup<E extends Element = HTMLElement>(markup: Markup): E {
  const template = document.createElement("template");
  template.innerHTML = markup.toString().trim();
  const element = template.content.firstElementChild;
  if (!element) throw new Error("The markup holds no element");
  return element as E;
}

/** The nearest element that matches, from the event's target upward, also from a text node or a drawing. */
export function closestElement(target: EventTarget | null, selector: string): HTMLElement | undefined {
  const element = target instanceof Element ? target : target instanceof Node ? target.parentElement : null;
  return element?.closest<HTMLElement>(selector) ?? undefined;
}
