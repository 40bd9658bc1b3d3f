import { importedWordIsFavorite, wordFavoriteText } from "../account/favorite-controls";
import type { FavoriteWordEntry } from "../account/ports";
import { dictionaryLanguageLabel } from "../dictionaries/language-picker";
import type { ImportedDictionarySource } from "../dictionaries/lexeme-records";
import { $$ } from "../shell/dom";
import { html, type Markup, type MarkupValue, noMarkup } from "../shell/html";
import { tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";
import type { RelationGroup, WordDetailItem, WordRelation } from "../words/word-records";
import { wordVideosPort } from "./ports";
import { importedDictionaryPronunciationsHTML } from "./word-speech";

/** The parts of an entry that sheets and pages share: its header, its base word and its relations. */

const LARGEST_TITLE_PX = 34;
const SMALLEST_TITLE_PX = 18.7;

export interface EntryHeader {
  headword: string;
  languageTag: string;
  /** Parts of speech and levels; the language stands in for them. */
  meta: string;
  /** The ID under which the star saves the word, and what may have saved it before. */
  favorite: FavoriteWordEntry;
  pronunciation: MarkupValue;
  sources?: readonly ImportedDictionarySource[];
  tools?: MarkupValue;
  kicker?: string;
  /** Shrinks a long headword until it fits on one line. */
  compact: boolean;
}

function favoriteToggle(entry: FavoriteWordEntry): Markup {
  const isSaved = importedWordIsFavorite(entry);
  return html`<button type="button" class="word-entry-favorite ${isSaved && "active"}" data-action="toggle-word-favorite"
    data-id="${entry.id}" aria-pressed="${String(isSaved)}">${svgIcon("star")}<span>${wordFavoriteText(isSaved)}</span></button>`;
}

export function mediaWordEntryHeaderHTML(header: EntryHeader): Markup {
  const { headword, languageTag, sources = [] } = header;
  return html`<header class="word-entry-header ${header.compact && "compact"}">
    <div class="word-entry-actions">
      <div class="word-entry-tools" tabindex="0" role="group" aria-label="${tr(
        "发音与词条操作",
        "Pronunciation and word actions",
        "Pronúncia e ações da palavra",
      )}">
        ${importedDictionaryPronunciationsHTML({ headword, languageTag, sources }, "buttons")}
        ${wordVideosPort.button(headword, languageTag)}${header.tools}
      </div>
      ${favoriteToggle(header.favorite)}
    </div>
    ${header.kicker && html`<p class="kicker">${header.kicker}</p>`}
    <h1 class="word-entry-title">${headword}</h1>
    <p class="word-meta">${header.meta || dictionaryLanguageLabel(languageTag)}</p>
    ${header.pronunciation}
  </header>`;
}

/** The pronunciation line: the word's own transcription, then what its dictionaries write. */
export function pronunciationHTML(
  item: Pick<WordDetailItem, "pronunciation"> | undefined,
  detail: { headword?: string; languageTag?: string; sources?: readonly ImportedDictionarySource[] },
): Markup {
  const own = item?.pronunciation?.trim().replace(/^\/+|\/+$/g, "");
  return html`${own && html`<p class="word-pronunciation">/${own}/</p>`}${importedDictionaryPronunciationsHTML(detail, "text")}`;
}

/** What a tap on another word of the entry does. */
export interface WordTarget {
  action: string;
  languageTag: string;
}

const targetAttributes = ({ action, languageTag }: WordTarget, word: string): Markup =>
  html`data-action="${action}" data-word="${word}" data-language="${languageTag}"`;

/** The way to the word that this one derives from. */
export function wordParentCardHTML(
  parent: { id?: string; word?: string } | null | undefined,
  target: WordTarget,
  entryID: string,
): Markup {
  const word = parent?.word?.trim();
  if (!word || parent?.id === entryID) return noMarkup;
  return html`<section class="word-parent">
    <h2>${tr("派生自主词", "Derived from", "Derivada de")}</h2>
    <button type="button" class="link-card" ${targetAttributes(target, word)}>
      <span class="row-copy"><b>${word}</b><small>${tr(
        "返回原形词条主页面",
        "Return to the base-word entry",
        "Voltar à entrada da palavra-base",
      )}</small></span>
      <span>${tr("查看主页面", "View main entry", "Ver entrada principal")} →</span>
    </button>
  </section>`;
}

const relationTitles = (): [RelationGroup, string][] => [
  ["derivatives", tr("派生 / 同根", "Derived / related forms", "Derivados / mesma raiz")],
  ["synonyms", tr("同 / 近义词", "Synonyms", "Sinônimos", "Sinónimos")],
  ["antonyms", tr("反义词", "Antonyms", "Antônimos", "Antónimos")],
  ["related", tr("相关词", "Related words", "Relacionados")],
];

/** The four groups of related words. Each card looks its title up: it may be in a dictionary only. */
export function relationGroupsHTML(
  relations: WordDetailItem["relations"],
  target: WordTarget,
  isListed: (relation: WordRelation) => boolean = () => true,
): Markup {
  if (!relations) return noMarkup;
  return html`<div class="word-relations">${relationTitles().map(([group, title]) => {
    const listed = (relations[group] ?? []).filter(isListed);
    return html`<section class="${listed.length === 0 && "empty"}"><h2>${title}</h2>${
      listed.length > 0
        ? html`<div class="word-relation-grid">${listed.map(
            ({ title }) =>
              html`<button type="button" ${targetAttributes(target, title)}>${title}${svgIcon("chevronRight")}</button>`,
          )}</div>`
        : html`<p>${tr("暂无", "None", "Nenhum")}</p>`
    }</section>`;
  })}</div>`;
}

/** Shrinks the compact titles under a root that are wider than their line, all in one frame. */
export function fitWordEntryTitles(root: Element): void {
  requestAnimationFrame(() => {
    const titles = $$(".word-entry-header.compact .word-entry-title", root);
    for (const { style } of titles) {
      style.fontSize = `${LARGEST_TITLE_PX}px`;
      style.whiteSpace = "nowrap";
    }
    const widths = titles.map((title) => [title, title.clientWidth, title.scrollWidth] as const);
    for (const [{ style }, width, content] of widths) {
      if (width === 0 || content <= width) continue;
      const fitting = (LARGEST_TITLE_PX * width) / content;
      style.fontSize = `${Math.max(SMALLEST_TITLE_PX, fitting)}px`;
      // What is still too long goes on in the next line.
      if (fitting < SMALLEST_TITLE_PX) style.whiteSpace = "normal";
    }
  });
}
