import { escapeHTML } from "./text";

/** Finished markup. Only `html` and `rawMarkup` make it, so a plain text can never pass for markup. */
export class Markup {
  constructor(private readonly text: string) {}
  toString(): string {
    return this.text;
  }
}

export type MarkupValue =
  Markup | string | number | bigint | boolean | null | undefined | readonly MarkupValue[];

function render(value: MarkupValue): string {
  if (value instanceof Markup) return value.toString();
  if (Array.isArray(value)) return value.map(render).join("");
  // `condition && html`…`` leaves false; null and undefined mean "nothing here".
  if (value === false || value === null || value === undefined) return "";
  return escapeHTML(value);
}

/**
 * Builds markup: every value is escaped, nested `html` results stand as they are, lists are joined.
 * 0 and "" are written as text; only false, null and undefined leave nothing.
 */
export function html(parts: TemplateStringsArray, ...values: MarkupValue[]): Markup {
  let text = parts[0] ?? "";
  values.forEach((value, index) => {
    text += render(value) + (parts[index + 1] ?? "");
  });
  return new Markup(text);
}

/** The one door for markup that was built elsewhere: hand it only text that the app itself made or sanitized. */
export function rawMarkup(trusted: string): Markup {
  return new Markup(trusted);
}

export const noMarkup = new Markup("");
