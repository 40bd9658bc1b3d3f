import { account } from "../account/state";
import { loadExactImportedDetailForWord } from "../dictionaries/imported-lookups";
import { sourceHeadwordIdentity } from "../dictionaries/imported-rules";
import type { ImportedLexemeDetail } from "../dictionaries/lexeme-records";
import { samePromotedHeadword } from "../dictionaries/promoted-words";
import { dictionaries } from "../dictionaries/state";
import { isImportedLexemeID } from "../shared/headword-keys";
import { formalWordLanguage } from "../shared/learning-language";
import { $ } from "../shell/dom";
import { failureText } from "../shell/failure-text";
import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { closeModal, openModal, pageHead } from "../shell/modal";
import { reportProblem } from "../shell/problems";
import { retryButton } from "../shell/state-card";
import { words } from "../words/state";
import type { WordDetail, WordIndexEntry } from "../words/word-records";
import { slotElement } from "./detail-body";
import {
  cleanupImportedDictionaryFrames,
  discardFrameMarkup,
  mountImportedDictionaryFrames,
  withoutFrameIDs,
} from "./dictionary-frames";
import { ownEntryHTML } from "./entry-content";
import { fitWordEntryTitles } from "./entry-header";
import { importedPagePort } from "./ports";
import { loadRelatedImportedDictionarySources } from "./related-sources";
import { returnToPlace, scrollPlaceOf } from "./scroll-place";
import {
  importedDictionarySourceOpenStates,
  importedDictionarySourcesHTML,
  opensByDefault,
  populateImportedDictionarySlot,
  type SourceOpenStates,
} from "./source-sections";
import { lookup } from "./state";
import { loadWordDetail } from "./word-detail";
import { openDictionaryWordPeek } from "./word-peek";
import { stopDictionaryWordSpeech } from "./word-speech";

/** The page of one of the app's own words: painted from what is known, then brought up to date where it stands. */

const SCROLLER = ".word-detail-scroll";

export const activeWordEntryPage = (): HTMLElement | undefined => $(".word-page");

/** What each page was last written with, to tell whether a drawing would change anything. */
const written = new WeakMap<HTMLElement, string>();

function pageHTML(content: Markup): Markup {
  return html`${pageHead(html`<h2>${tr("词条详情", "Word details", "Detalhes da palavra")}</h2>`, "close-word")}
    <div class="page-scroll word-detail-scroll">${content}</div>`;
}

/** Replaces the content under a word that is being looked up over the page: its sheet stays as it is. */
function replacePage(page: HTMLElement, markup: Markup): void {
  const former = Array.from(page.children).filter((part) => !part.matches(".player-word-peek"));
  for (const part of former) {
    cleanupImportedDictionaryFrames(part);
    part.remove();
  }
  page.insertAdjacentHTML("afterbegin", markup.toString());
}

/** Writes the page. A page that already shows the same is left alone, with all that is open in it. */
function renderWordPage(markup: Markup, className: string, entryID: string, pending = false): HTMLElement {
  const text = withoutFrameIDs(markup);
  let page = activeWordEntryPage();
  const isSame = page?.dataset.wordEntryId === entryID;
  if (page && !isSame) stopDictionaryWordSpeech();
  if (!page) {
    openModal(markup, className);
    page = activeWordEntryPage() as HTMLElement;
  } else if (!pending && (!isSame || written.get(page) !== text)) {
    const offset = isSame ? scrollPlaceOf($(SCROLLER, page)) : 0;
    replacePage(page, markup);
    page.className = `modal ${className}`;
    const scroller = $(SCROLLER, page);
    if (scroller) returnToPlace(scroller, offset);
  } else {
    discardFrameMarkup(markup);
  }
  page.toggleAttribute("aria-busy", pending);
  if (!pending) {
    page.dataset.wordEntryId = entryID;
    written.set(page, text);
  }
  fitWordEntryTitles(page);
  return page;
}

function pageClass(): string {
  if ($(".reader-view")) return "word-page reader-word-page";
  const isOverFavorites = $(".favorite-words-page, .favorite-word-detail-page") !== undefined;
  return account.returnToFavoriteWords || isOverFavorites
    ? "word-page favorite-word-detail-page"
    : "word-page";
}

export interface OpenWordOptions {
  /** An entry to show at once. */
  detail?: WordDetail;
  /** The imported entry to show beside it. */
  importedDetail?: ImportedLexemeDetail;
  /** The ID under which the star saves the word, where it isn't the word's own. */
  favoriteID?: string;
}

/** An imported entry that a promoted word was not made from must not stand beside it. */
async function importedSupplement(entry: WordIndexEntry): Promise<ImportedLexemeDetail | undefined> {
  const found = await loadExactImportedDetailForWord(entry.word, formalWordLanguage(entry));
  if (found && entry.sourceImportedLexemeID && !samePromotedHeadword(found.headword, entry.word))
    return undefined;
  return found;
}

function belongsTo(entry: WordIndexEntry, { item }: WordDetail): boolean {
  const source = entry.sourceImportedLexemeID;
  if (!source) return true;
  const language = formalWordLanguage(entry);
  return (
    item.sourceImportedLexemeID === source &&
    formalWordLanguage(item) === language &&
    samePromotedHeadword(item.word, entry.word)
  );
}

/** One opening of a page, until the next page of any kind. */
interface PageRequest {
  entry: WordIndexEntry;
  language: string;
  className: string;
  options: OpenWordOptions;
  isCurrent: () => boolean;
  /** What the imported dictionaries say, unless the opener knows already. */
  supplement: Promise<ImportedLexemeDetail | undefined> | undefined;
  slotID: string;
  /** The slot that is filled, or about to be. */
  slot?: HTMLElement;
  openStates: SourceOpenStates;
}

/** Keeps what the learner opened and closed on the page, as long as it shows this word. */
function rememberOpenStates(request: PageRequest): void {
  const page = activeWordEntryPage();
  if (page?.dataset.wordEntryId !== request.entry.id) return;
  const states = importedDictionarySourceOpenStates(page);
  if (states.size > 0) request.openStates = states;
}

const sectionsOf = ({ openStates, language }: PageRequest) => ({
  openStates,
  openByDefault: opensByDefault(language),
});

/** Draws the entry; the imported dictionaries fill their slot when they answer. */
function drawEntry(request: PageRequest, detail: WordDetail): void {
  const { entry, language, className, slotID, options } = request;
  const { importedDetail, favoriteID } = options;
  rememberOpenStates(request);
  const slotContent = importedDetail && importedDictionarySourcesHTML(importedDetail, sectionsOf(request));
  const content = ownEntryHTML({
    entry,
    detail,
    slotID,
    slotContent,
    importedDetail,
    favoriteID,
    surface: "page",
  });
  const page = renderWordPage(pageHTML(content), className, entry.id);
  page.dataset.dictionaryEntryLanguage = language;
  page.dataset.dictionaryEntryHeadword = sourceHeadwordIdentity(entry.word);
  mountImportedDictionaryFrames(page);
  fillSlot(request).catch(reportProblem);
}

async function fillSlot(request: PageRequest): Promise<void> {
  const { slotID, supplement, isCurrent, options } = request;
  const slot = slotElement(slotID);
  // A drawing that changed nothing left the slot as it was.
  if (!slot || slot === request.slot || slot.dataset.filled) return;
  request.slot = slot;
  const detail = supplement
    ? await populateImportedDictionarySlot(slotID, supplement, isCurrent, () => request.openStates)
    : options.importedDetail;
  if (!isCurrent()) return;
  slot.dataset.filled = "true";
  if (!detail) return;
  await loadRelatedImportedDictionarySources({ detail, container: slot, isCurrent, ...sectionsOf(request) });
}

/** Opens the page of a word. A word of an imported dictionary opens where such words are shown. */
export async function openWord(wordID: string, options: OpenWordOptions = {}): Promise<void> {
  if (isImportedLexemeID(wordID) && !options.importedDetail) {
    const summary = dictionaries.importedLexemeByID.get(wordID.toLowerCase());
    if (!importedPagePort.open(wordID) && summary)
      await openDictionaryWordPeek(summary.headword, { languageTag: summary.languageTag });
    return;
  }
  const entry = words.wordMap.get(wordID);
  if (!entry) return;
  lookup.wordDetailRequestID += 1;
  const requestID = lookup.wordDetailRequestID;
  const request: PageRequest = {
    entry,
    language: formalWordLanguage(entry),
    className: pageClass(),
    options,
    isCurrent: () => requestID === lookup.wordDetailRequestID,
    supplement: options.importedDetail ? undefined : importedSupplement(entry).catch(() => undefined),
    slotID: `imported-dictionary-${wordID}`,
    openStates: new Map(),
  };
  const known = options.detail ?? lookup.wordDetails.get(wordID);
  const showsKnown = known !== undefined && belongsTo(entry, known);
  if (showsKnown) drawEntry(request, known);
  else renderWordPage(pageHTML(loadingHTML()), request.className, wordID, true);
  try {
    const detail = options.detail ?? (await loadWordDetail(entry));
    if (!request.isCurrent()) return;
    if (detail && belongsTo(entry, detail)) drawEntry(request, detail);
    // An entry that became another word's leaves the page as it is, but never empty.
    else if (!detail || !showsKnown)
      throw new Error(tr("找不到词条详情", "Word detail not found", "Detalhe da palavra não encontrado"));
  } catch (error) {
    if (request.isCurrent())
      renderWordPage(pageHTML(errorHTML(failureText(error), wordID)), request.className, wordID);
  }
}

const loadingHTML = (): Markup =>
  html`<div class="word-entry" role="status" aria-label="${tr(
    "正在加载词条",
    "Loading the entry",
    "Carregando a entrada",
    "A carregar a entrada",
  )}"><span class="skeleton word-peek-loading-title"></span><span class="skeleton"></span><span class="skeleton"></span></div>`;

const errorHTML = (message: string, wordID: string): Markup => html`<div class="state-card" role="alert">
  <p>${message}</p>${retryButton("open-word", wordID)}
</div>`;

export function closeWord(): void {
  lookup.wordDetailRequestID += 1;
  closeModal();
}
