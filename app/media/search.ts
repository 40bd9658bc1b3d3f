/*
 * Runs two searches: a global one over videos, podcasts and words, and one over words alone for
 * the reader. Both take the same path: the text is stored in `media`, a timer is restarted, and
 * when it fires the results element is looked up by ID and rewritten if its markup differs. A
 * timer or word load that ends after the sheet has closed finds no element and does nothing. Words
 * come through `wordsPort`, which has to load its list before it can be searched.
 */
import { $ } from "../shell/dom";
import { installBottomSheetGesture } from "../shell/gestures/sheet-drag";
import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";
import { openModal, pageHead } from "../shell/modal";
import { stateCard } from "../shell/state-card";
import { mediaArt } from "./cards";
import { captureDecodedMediaCovers, restoreDecodedMediaCovers } from "./cover-pool";
import { updateMarkup } from "./markup";
import { readerPort, wordsPort } from "./ports";
import { mediaItems, searchText } from "./series";
import { withSignedImageURLWriteBatch } from "./signed-images";
import { media } from "./state";
import type { MediaItem } from "./types";

/**
 * Milliseconds of quiet before results are redrawn; further input within that time starts the wait
 * again.
 */
const GLOBAL_DELAY_MS = 120;
const READER_DELAY_MS = 80;
/**
 * Counts videos and podcasts together.
 */
const MEDIA_LIMIT = 40;
const WORD_LIMIT = 30;
const READER_WORD_LIMIT = 80;

/**
 * Text of nothing but spaces becomes an empty query, for which both searches show guidance instead
 * of results.
 */
const searchQuery = (text: string): string => text.trim().toLocaleLowerCase();

const guidance = (title: string, text: string): Markup => stateCard("search", title, text);

/**
 * Gives false for no rows: the global results then leave the section out, and the reader search
 * falls through to its "not found" card.
 */
function wordSection(kicker: string, rows: Markup[]): Markup | false {
  return (
    rows.length > 0 &&
    html`<section class="section"><small class="kicker">${kicker}</small><div class="word-list row-list">${rows}</div></section>`
  );
}

function findMedia(query: string): MediaItem[] {
  // The fields are joined into one text, so a query may span two of them: "br a1" finds an item
  // with accent BR and level A1.
  const matches = (item: MediaItem) =>
    [searchText(item), item.accent, item.level].join(" ").toLowerCase().includes(query);
  // Videos come first and the cut is made afterwards, so 40 matching videos leave no room for a
  // podcast.
  return [...mediaItems("video"), ...mediaItems("podcast")].filter(matches).slice(0, MEDIA_LIMIT);
}

function globalSearchResultsHTML(): Markup {
  const query = searchQuery(media.globalSearch);
  if (!query) {
    return guidance(
      tr("搜索 VELTRANA", "Search VELTRANA", "Pesquisar no VELTRANA"),
      tr(
        "输入标题、分类、等级或单词。",
        "Enter a title, category, level, or word.",
        "Digite um título, categoria, nível ou palavra.",
        "Escreva um título, categoria, nível ou palavra.",
      ),
    );
  }
  const items = findMedia(query);
  const state = wordsPort.wordListState();
  const words = state === "ready" ? wordsPort.findWords(query, WORD_LIMIT) : [];
  // "No results" waits while the word list is loading, since words may still match; the status
  // line below is shown meanwhile.
  if (!items.length && !words.length && state !== "loading") {
    return guidance(
      tr("没有找到结果", "No results found", "Nenhum resultado"),
      tr(
        "试试其他标题、分类或等级。",
        "Try another title, category, or level.",
        "Tente outro título, categoria ou nível.",
      ),
    );
  }
  return html`${
    items.length > 0 &&
    html`<section class="section"><small class="kicker">VÍDEO · PODCAST</small>
      <div class="media-grid">${items.map((item) => mediaArt(item))}</div></section>`
  }${wordSection("PALAVRAS", words)}${
    state === "loading" &&
    html`<p class="search-status" role="status">${tr(
      "正在加载词库…",
      "Loading the word library…",
      "Carregando o vocabulário…",
      "A carregar o vocabulário…",
    )}</p>`
  }`;
}

/** Brings the results of the open search up to date. Covers that stay are not drawn anew. */
export function updateGlobalSearchResults(): void {
  const host = $("#global-search-results");
  if (!host) return;
  const results = withSignedImageURLWriteBatch(globalSearchResultsHTML);
  // The covers must be captured before the write replaces their elements and restored after it.
  // With unchanged markup `updateMarkup` never calls this, so nothing is touched.
  updateMarkup(host, results, (write) => {
    captureDecodedMediaCovers(host);
    write();
    restoreDecodedMediaCovers(host);
  });
}

export function searchGlobally(text: string): void {
  // The text is stored at once and only the drawing waits, so a search reopened before the timer
  // fires already has the latest text.
  media.globalSearch = text;
  clearTimeout(media.globalSearchTimer);
  media.globalSearchTimer = setTimeout(updateGlobalSearchResults, GLOBAL_DELAY_MS);
}

function searchField(id: string, value: string, label: string): Markup {
  return html`<label class="search-field">${svgIcon("search")}<input id="${id}" type="search" value="${value}"
    placeholder="${label}" aria-label="${label}" autocomplete="off" autocapitalize="off" spellcheck="false"
    enterkeyhint="search"></label>`;
}

function focusAtEnd(field: HTMLInputElement): void {
  // Focuses without letting the browser scroll the page, then puts the cursor behind any text kept
  // from the last search.
  field.focus({ preventScroll: true });
  field.setSelectionRange(field.value.length, field.value.length);
}

export function openGlobalSearch(): void {
  openModal(
    html`${pageHead(html`<h1>${tr("全局搜索", "Global search", "Pesquisa global")}</h1>`)}
      <div class="search-sheet-field">${searchField(
        "global-search-input",
        media.globalSearch,
        tr("搜索视频、Podcast 和单词", "Search videos, podcasts and words", "Vídeos, podcasts e palavras"),
      )}</div>
      <div class="page-scroll"><div id="global-search-results" class="wide"></div></div>`,
    "auth-sheet search-sheet",
  );
  // Not awaited, so the sheet opens and lists media straight away; the results are drawn a second
  // time once the words are there.
  if (wordsPort.wordListState() !== "ready") wordsPort.loadWords().then(updateGlobalSearchResults);
  updateGlobalSearchResults();
  const field = $<HTMLInputElement>("#global-search-input");
  requestAnimationFrame(() => {
    // The sheet may have been closed or replaced before this frame, in which case the field is no
    // longer in the document.
    if (field?.isConnected) focusAtEnd(field);
  });
}

function readerWordSearchResultsHTML(): Markup {
  const query = searchQuery(media.readerWordSearch);
  if (!query) {
    return guidance(
      tr("搜索单词", "Search words", "Pesquisar palavras"),
      tr(
        "输入单词后，只搜索 VELTRANA 单词库。",
        "Enter a word to search only the VELTRANA dictionary.",
        "Digite uma palavra para pesquisar somente no dicionário VELTRANA.",
        "Escreva uma palavra para pesquisar apenas no dicionário VELTRANA.",
      ),
    );
  }
  // An empty word section is false, which is what lets `||` choose the guidance.
  return (
    wordSection("PALAVRAS · VELTRANA", wordsPort.findWords(query, READER_WORD_LIMIT)) ||
    guidance(
      tr("词库中没有这个单词", "Word not found in the dictionary", "Palavra não encontrada no dicionário"),
      tr(
        "请检查拼写后再试。",
        "Check the spelling and try again.",
        "Verifique a ortografia e tente novamente.",
      ),
    )
  );
}

function updateReaderWordSearchResults(): void {
  const host = $("#reader-word-search-results");
  if (host) updateMarkup(host, readerWordSearchResultsHTML());
}

export function searchReaderWords(text: string): void {
  media.readerWordSearch = text;
  clearTimeout(media.readerWordSearchTimer);
  media.readerWordSearchTimer = setTimeout(updateReaderWordSearchResults, READER_DELAY_MS);
}

/** Searches the app's own words over the book that is being read. */
export async function openReaderWordSearch(): Promise<void> {
  // Unlike the global search, this one has nothing to show without words, so it loads them before
  // it opens.
  if (wordsPort.wordListState() !== "ready") {
    await wordsPort.loadWords();
    // The book may have been closed during the wait; without this check the sheet would open over
    // whatever came after it.
    if (!readerPort.isOpen()) return;
  }
  const label = tr("搜索单词", "Search words", "Pesquisar palavras");
  openModal(
    html`<div class="sheet-drag-handle"></div>
      <header class="modal-head"><h2>${label}</h2>
        <button type="button" class="text-button" data-action="close-modal">${tr("完成", "Done", "Concluído")}</button></header>
      <div class="search-sheet-field">${searchField("reader-word-search-input", media.readerWordSearch, label)}</div>
      <div id="reader-word-search-results" class="sheet-body"></div>`,
    "reader-search-sheet",
  );
  // Has to follow `openModal`, which puts the results element on the page. Text from the last
  // search gives results at once.
  updateReaderWordSearchResults();
  const sheet = $(".reader-search-sheet");
  if (sheet) installBottomSheetGesture(sheet);
  const field = $("#reader-word-search-input");
  // The sheet makes room for the keyboard while the field has it.
  field?.addEventListener("focus", () => sheet?.classList.add("keyboard-open"));
  field?.addEventListener("blur", () => sheet?.classList.remove("keyboard-open"));
}
