import { unique } from "./imported-rules";
import type { ImportedLexemeDetail } from "./lexeme-records";

/** Short definitions for study cards, drawn from a whole imported entry. */

const NAMED = "def";
const MARKED = "[data-definition], .definition, .def";
/** Examples, idioms and notes hold definitions of something else. */
const EXCLUDED = "x, x-g, ex, example, idm, idm-g, pv-g, unbox, .example, .examples, .idiom, .usage-note";

function definitionsInMarkup(markup: string, document: Document): string[] {
  // Nothing runs or loads inside a template.
  const template = document.createElement("template");
  template.innerHTML = markup;
  const find = (selector: string) =>
    [...template.content.querySelectorAll(selector)].filter((element) => !element.closest(EXCLUDED));
  const named = find(NAMED);
  return (named.length ? named : find(MARKED)).map((element) =>
    (element.textContent ?? "")
      .replace(/\u{1f511}|\u{1f50a}|\ufffd/gu, "")
      .replace(/\s+/g, " ")
      .trim(),
  );
}

/** The prepared definitions of an entry; without any, those that its markup shows when a document is given. */
export function definitions(detail: ImportedLexemeDetail, document?: Document): string[] {
  const sources = detail.sources ?? [];
  const prepared = detail.studyDefinitions ?? sources.flatMap((source) => source.studyDefinitions ?? []);
  const texts = unique(prepared.map((text) => text.trim()));
  if (texts.length || !document) return texts;
  return unique(sources.flatMap((source) => definitionsInMarkup(source.definitionHTML ?? "", document)));
}

/** Definitions as one text, each with its number whatever number it brought along. */
export function numbered(values: readonly string[]): string {
  const texts = unique(values.map((value) => value.trim().replace(/^\d+[.)、．]\s*/, "")));
  return texts.map((text, index) => `${index + 1}. ${text}`).join("\n\n");
}
