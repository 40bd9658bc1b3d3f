import { remoteImageSrc } from "../media/signed-images";
import { normalizeWordSearch } from "../shared/headword-keys";
import { html, type Markup, type MarkupValue, noMarkup } from "../shell/html";
import type { RichTextFragment, WordDetail, WordDetailBlock } from "../words/word-records";

/** The rich text of an explanation as markup. */

const LETTER = "[A-Za-z\u00c0-\u00d6\u00d8-\u00f6\u00f8-\u00ff]";
/** A word, and the brackets, quotes and commas that stand right beside it. */
const WORD = new RegExp(`([\\p{Ps}\\p{Pi}]*)(${LETTER}+(?:[-'’]${LETTER}+)*)([\\p{Pe}\\p{Pf}\\p{Po}]*)`, "u");
const CLOSING = /^[\p{Pe}\p{Pf}\p{Po}]+/u;

/** Browsers break lines on either side of a button; this keeps a comma from beginning the next one. */
const unbroken = (content: MarkupValue): Markup => html`<span class="unbroken">${content}</span>`;

/** The text with every word in Latin script as a button that looks it up. */
export function interactiveWordText(text: string): Markup {
  // A pattern with three groups splits into text, opening, word, closing, text, …
  const parts = text.split(WORD);
  const markup: MarkupValue[] = [parts[0]];
  for (let index = 1; index < parts.length; index += 4) {
    const [opening, word, closing, between] = parts.slice(index, index + 4);
    const button = html`<button type="button" class="inline-word-lookup" data-action="word-inline-lookup" data-word="${word}">${word}</button>`;
    markup.push(opening || closing ? unbroken([opening, button, closing]) : button, between);
  }
  return html`${markup}`;
}

function renderFragment(fragment: RichTextFragment, interactive: boolean): Markup {
  const text = fragment.text ?? "";
  let markup = interactive ? interactiveWordText(text) : html`${text}`;
  if (fragment.bold) markup = html`<strong>${markup}</strong>`;
  if (fragment.italic) markup = html`<em>${markup}</em>`;
  if (fragment.underline) markup = html`<u>${markup}</u>`;
  if (fragment.color?.toLowerCase().includes("yellow"))
    markup = html`<mark class="word-rich-highlight">${markup}</mark>`;
  return markup;
}

/** Links stay plain text: they belong to the page that the explanation was written on. */
export function richText(fragments: readonly RichTextFragment[] = [], interactive = false): Markup {
  let shown = 0;
  return html`${fragments.map((fragment, index) => {
    const text = (fragment.text ?? "").slice(shown);
    const markup = renderFragment({ ...fragment, text }, interactive);
    // The full stop behind an emphasised word belongs to the next fragment.
    const closing = interactive && /^\S+$/.test(text) && CLOSING.exec(fragments[index + 1]?.text ?? "")?.[0];
    shown = closing ? closing.length : 0;
    return closing ? unbroken([markup, closing]) : markup;
  })}`;
}

export interface BlockContext {
  /** Whether the words of the text can be tapped. */
  interactive: boolean;
  /** The place of a numbered step among the steps right before it, from 1. */
  number?: number;
}

const isNumbered = (block: WordDetailBlock): boolean => block.type.startsWith("numbered_list");

/** Blocks that follow each other. Every numbered step is a block of its own, so they are counted here. */
export function renderNotionBlocks(blocks: readonly WordDetailBlock[] = [], context: BlockContext): Markup {
  let number = 0;
  return html`${blocks.map((block) => {
    number = isNumbered(block) ? number + 1 : 0;
    return renderNotionBlock(block, { ...context, number });
  })}`;
}

export function renderNotionBlock(block: WordDetailBlock, context: BlockContext): Markup {
  const text = richText(block.richText, context.interactive);
  const children = renderNotionBlocks(block.children, {
    interactive: context.interactive || block.type === "callout",
  });
  switch (block.type) {
    case "header":
    case "heading_1":
      return html`<h1>${text}</h1>${children}`;
    case "sub_header":
    case "heading_2":
      return html`<h2>${text}</h2>${children}`;
    case "sub_sub_header":
    case "heading_3":
      return html`<h3>${text}</h3>${children}`;
    case "bulleted_list":
    case "bulleted_list_item":
      return html`<ul><li>${text}${children}</li></ul>`;
    case "numbered_list":
    case "numbered_list_item":
      return html`<ol start="${context.number || 1}"><li>${text}${children}</li></ol>`;
    case "quote":
      return html`<blockquote class="word-meaning">${text}${children}</blockquote>`;
    case "callout":
      return html`<div class="notion-card">${text}${children}</div>`;
    case "spacer":
      return html`<div class="notion-spacer"></div>`;
    case "page":
      return noMarkup;
    case "code":
      return html`<pre><code>${text}</code></pre>`;
    case "divider":
      return html`<hr class="divider">`;
    case "image":
      return renderImage(block);
    case "to_do":
      return html`<p>${block.checked ? "☑" : "☐"} ${text}</p>${children}`;
    default:
      if (!`${text}${children}`) return noMarkup;
      return html`<p>${text}</p>${children}`;
  }
}

function renderImage({ source = "", caption = [] }: WordDetailBlock): Markup {
  const address = /^(?:https?|data|file):/.test(source)
    ? source
    : `word-details/${source.replace(/^\.?\//, "")}`;
  return html`<figure><img src="${remoteImageSrc(address)}" alt="" loading="lazy">${
    caption.length > 0 && html`<figcaption>${richText(caption)}</figcaption>`
  }</figure>`;
}

/** The text of a block without its children, on one line. */
export function wordDetailBlockText(block: WordDetailBlock): string {
  const text = (block.richText ?? []).map((fragment) => fragment.text ?? "").join("");
  return text.replace(/\s+/g, " ").trim();
}

/** The one entry whose source page names other languages between its paragraphs. */
export function isAbadiaWordDetail(detail: WordDetail): boolean {
  return normalizeWordSearch(detail.item.word) === "abadia";
}

/** The block without its hidden labels, at every depth; nothing when it is such a label itself. */
export function filteredWordDetailBlock(
  block: WordDetailBlock,
  hideLabels = false,
): WordDetailBlock | undefined {
  if (!hideLabels) return block;
  if (["ingles", "espanhol"].includes(normalizeWordSearch(wordDetailBlockText(block)))) return undefined;
  if (!block.children) return block;
  return {
    ...block,
    children: block.children.flatMap((child) => filteredWordDetailBlock(child, true) ?? []),
  };
}

/** Rows that repeat what the header of an entry shows. */
const METADATA_LABEL =
  /^(?:词性|词类|发音|等级|语言等级|part of speech|pronunciation|level|classe gramatical|pron[uú]ncia|n[ií]vel)/i;

/** Whether a top-level block stays out of the entry: links, empty text and what the header shows anyway. */
export function isAuxiliaryWordDetailBlock(block: WordDetailBlock | undefined): boolean {
  if (!block || block.type === "page") return true;
  if (block.type !== "text") return false;
  const text = wordDetailBlockText(block);
  if (!text || METADATA_LABEL.test(text)) return true;
  const isLink = (fragment: RichTextFragment) => Boolean(fragment.pageId || fragment.href);
  return (block.richText ?? []).every((fragment) => isLink(fragment) || !fragment.text?.trim());
}
