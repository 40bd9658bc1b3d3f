/*
 * Turns one parsed dictionary word into a single HTML string. The helpers build the pronunciation,
 * the groups of senses and the table as separate pieces, and definitionMarkup sets them into one
 * template and makes text of it at the end. A missing picture, sound or table reaches the template
 * as undefined, without an element around it.
 */
import { html, type Markup } from "../../app/shell/html";
import { type DictionaryWord, PART_NAMES } from "./source";

/** Rows of a table of forms; the first one names the columns. */
export type FormTable = (string | undefined)[][];

/** An entry as dictionaries bring it along: plain HTML that names words and files by its own attributes. */
export function definitionMarkup(word: DictionaryWord, language: string, forms?: FormTable): string {
  // Only the first picture and the first sound of a word are shown.
  const picture = word.files.find((file) => file.endsWith(".svg"));
  const sound = word.files.find((file) => file.endsWith(".mp3"));
  return html`<div class="entry">${
    picture && html`<img data-dictionary-asset="${picture}" alt="${word.word}">`
  }<p><strong>${word.word}</strong> ${pronunciation(word, language)}${
    sound && html` <a data-dictionary-audio="${sound}"></a>`
  }</p>${senseGroups(word)}${forms && formTable(forms)}${
    word.seeAlso.length > 0 &&
    html`<p class="see-also">参见：${word.seeAlso.map(
      (other, index) => html`${index > 0 && "、"}<a data-dictionary-entry="${other}">${other}</a>`,
    )}</p>`
  }</div>`.toString();
}

function pronunciation({ pronunciations }: DictionaryWord, language: string): string {
  // A single English pronunciation stands for both accents: "/a/" gives "BrE /a/ NAmE /a/".
  const [first = "", second = first] = pronunciations;
  return language === "en" ? `BrE ${first} NAmE ${second}` : first;
}

/** Senses that follow each other with the same part of speech share its heading. */
function senseGroups({ senses }: DictionaryWord): Markup[] {
  const groups: (typeof senses)[] = [];
  for (const sense of senses) {
    const last = groups.at(-1);
    // Compares with the last group only, so the parts n, v, n give three headings. A group starts
    // with its first sense and is never empty.
    if (last?.[0]?.part === sense.part) last.push(sense);
    else groups.push([sense]);
  }
  return groups.map(
    (group) =>
      html`<p class="part">${PART_NAMES[group[0]?.part ?? ""]?.join("、")}</p><ol>${group.map(
        ({ meaning, examples }) =>
          html`<li><span class="definition">${meaning}</span>${examples.map(
            ({ text, translation }) => html`<p class="example">${marked(text)}<br>${translation}</p>`,
          )}</li>`,
      )}</ol>`,
  );
}

function marked(text: string): (Markup | string)[] {
  // Pieces at odd places stood between asterisks: "He *went* home" splits into "He ", "went" and "
  // home". An asterisk at the very start gives an empty first piece, so the count still holds.
  return text.split("*").map((part, index) => (index % 2 === 1 ? html`<b>${part}</b>` : part));
}

function formTable([columns = [], ...rows]: FormTable): Markup {
  return html`<table><tr>${columns.map((name) => html`<th>${name}</th>`)}</tr>${rows.map(
    (row) => html`<tr>${row.map((form) => html`<td>${form}</td>`)}</tr>`,
  )}</table>`;
}
