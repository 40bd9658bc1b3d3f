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
import { svgIcon } from "../shell/icons";
import { closeModal, openModal } from "../shell/modal";
import { reportProblem } from "../shell/problems";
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
  return html`<header class="page-head">
      <button type="button" class="icon-button" data-action="close-word" aria-label="${tr("返回", "Back", "Voltar")}">${svgIcon("chevronLeft")}</button>
      <h2>${tr("词条详情", "Word details", "Detalhes da palavra")}</h2>
    </header>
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

/** Opens the page of a word. A word of an imported dictionary opens where such words are shown. */
export async function openWord(wordID: string, options: OpenWordOptions = {}): Promise<void> {
  const { importedDetail } = options;
  if (isImportedLexemeID(wordID) && !importedDetail) {
    const summary = dictionaries.importedLexemeByID.get(wordID.toLowerCase());
    if (!importedPagePort.open(wordID) && summary)
      await openDictionaryWordPeek(summary.headword, { languageTag: summary.languageTag });
    return;
  }
  const entry = words.wordMap.get(wordID);
  if (!entry) return;
  lookup.wordDetailRequestID += 1;
  const requestID = lookup.wordDetailRequestID;
  const isCurrent = () => requestID === lookup.wordDetailRequestID;
  const language = formalWordLanguage(entry);
  const className = pageClass();
  const slotID = `imported-dictionary-${wordID}`;
  let openStates: SourceOpenStates = new Map();
  const rememberOpenStates = () => {
    const page = activeWordEntryPage();
    const states = importedDictionarySourceOpenStates(
      page?.dataset.wordEntryId === wordID ? page : undefined,
    );
    if (states.size > 0) openStates = states;
    return openStates;
  };
  rememberOpenStates();

  const supplement = importedDetail ? undefined : importedSupplement(entry).catch(() => undefined);
  /** Draws the entry; the imported dictionaries fill their slot when they answer. */
  const commit = (detail: WordDetail) => {
    if (!isCurrent() || !belongsTo(entry, detail)) return;
    const sections = { openStates: rememberOpenStates(), openByDefault: opensByDefault(language) };
    const markup = pageHTML(
      ownEntryHTML({
        entry,
        detail,
        slotID,
        importedDetail,
        surface: "page",
        favoriteID: options.favoriteID,
        ...(importedDetail && { slotContent: importedDictionarySourcesHTML(importedDetail, sections) }),
      }),
    );
    const page = renderWordPage(markup, className, wordID);
    page.dataset.dictionaryEntryLanguage = language;
    page.dataset.dictionaryEntryHeadword = sourceHeadwordIdentity(entry.word);
    mountImportedDictionaryFrames(page);
    fillSlot().catch(reportProblem);
  };
  let slot: HTMLElement | undefined;
  const fillSlot = async () => {
    const present = slotElement(slotID);
    // The slot of a drawing that changed nothing is filled already, or about to be.
    if (!present || present === slot || present.dataset.filled) return;
    slot = present;
    const detail = supplement
      ? await populateImportedDictionarySlot(slotID, supplement, isCurrent, () => openStates)
      : importedDetail;
    if (!isCurrent()) return;
    present.dataset.filled = "true";
    if (!detail) return;
    const sections = { openStates, openByDefault: opensByDefault(language) };
    await loadRelatedImportedDictionarySources({ detail, container: present, isCurrent, ...sections });
  };

  const known = options.detail ?? lookup.wordDetails.get(wordID);
  if (known) commit(known);
  else renderWordPage(pageHTML(loadingHTML()), className, wordID, true);
  try {
    const detail = options.detail ?? (await loadWordDetail(entry));
    if (!isCurrent()) return;
    // An entry that belongs to another word must not leave an empty page behind.
    if (!detail || (!known && !belongsTo(entry, detail)))
      throw new Error(tr("找不到词条详情", "Word detail not found", "Detalhe da palavra não encontrado"));
    commit(detail);
  } catch (error) {
    if (!isCurrent()) return;
    const message = failureText(error);
    renderWordPage(pageHTML(errorHTML(message, wordID)), className, wordID);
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
  <p>${message}</p>
  <button type="button" class="button button-small" data-action="open-word" data-id="${wordID}">${tr(
    "重试",
    "Try again",
    "Tentar novamente",
  )}</button>
</div>`;

export function closeWord(): void {
  lookup.wordDetailRequestID += 1;
  closeModal();
}
