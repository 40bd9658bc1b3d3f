/*
 * Builds the markup of a word sheet while it loads, when nothing is found, when the lookup fails
 * and when there is an entry to show. These states share one frame: a head with a close button, an
 * optional lemma line, the scrolling content and an optional footer. The notice for an unfinished
 * entry is a fragment without that frame. Nothing here touches the page; the functions only return
 * markup.
 */
import { normalizeWordSearch, wordHeadwordIdentity } from "../shared/headword-keys";
import { ApiError } from "../shell/api";
import { failureText, isLostConnection } from "../shell/failure-text";
import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";
import { closeButton } from "../shell/modal";
import { retryButton } from "../shell/state-card";
import { importedEntryHTML, ownEntryHTML } from "./entry-content";
import type { WordLookupPayload } from "./lookup-payload";
import { fullEntryPort } from "./ports";

export type PeekContext = "player" | "dictionary";

const headHTML = (): Markup => html`<header class="player-word-peek-head">
  <div class="sheet-drag-handle"></div>
  <h2>${tr("词条详情", "Word details", "Detalhes da palavra")}</h2>
  ${closeButton("close-player-word-peek")}
</header>`;

/** A sheet's content: its head over an area that scrolls. */
function sheetHTML(content: Markup, lemmaLine?: Markup | false, footer?: Markup): Markup {
  // The scroll element's class is also how the sheet code finds it to return to a reading place.
  // The lemma line and the footer stand outside it.
  return html`${headHTML()}${lemmaLine}<div class="player-word-peek-scroll">${content}</div>${footer}`;
}

/**
 * A newly opened sheet starts with this; one that is already open keeps its last word until the
 * next is ready.
 */
export function peekLoadingHTML(): Markup {
  const text = tr(
    "正在查找词库解释…",
    "Looking up the dictionary entry…",
    "Procurando a entrada no dicionário…",
    "A procurar a entrada no dicionário…",
  );
  return sheetHTML(html`<div class="word-peek-loading" role="status">
    <span class="skeleton word-peek-loading-title"></span><span class="skeleton"></span><span class="skeleton"></span>
    <p>${text}</p>
  </div>`);
}

/** A sheet for a word that no dictionary has. */
export const peekNotFoundHTML = (message: string): Markup =>
  sheetHTML(html`<div class="state-card" role="alert">${svgIcon("search")}<p>${message}</p></div>`);

/** A sheet for a word that could not be looked up: why, and a way to ask again. */
export function peekFailureHTML(word: string, error: unknown): Markup {
  // An ApiError with status 0 counts as a lost connection too; a status such as 500 gets the text
  // of the failure itself.
  const isOffline = isLostConnection(error) || (error instanceof ApiError && error.status === 0);
  const text = isOffline
    ? tr(
        "这个词要查在线词典。请检查网络后重试。",
        "This word is looked up in the online dictionaries. Check your network and try again.",
        "Esta palavra é procurada nos dicionários on-line. Verifique a rede e tente de novo.",
        "Esta palavra é procurada nos dicionários em linha. Verifique a rede e tente de novo.",
      )
    : failureText(error);
  return sheetHTML(
    html`<div class="state-card" role="alert">${svgIcon("search")}<b>${word}</b><p>${text}</p>${retryButton("retry-word-peek")}</div>`,
  );
}

/** The end of an entry of which only the meaning could be loaded. */
export function unfinishedEntryHTML(reason: string): Markup {
  const text = tr(
    "完整解释暂时无法加载，请重新打开查词。",
    "The full explanation could not load. Reopen the word lookup.",
    "Não foi possível carregar a explicação completa. Abra a consulta novamente.",
    "Não foi possível carregar a explicação completa. Volte a abrir a consulta.",
  );
  return html`<div class="word-entry-unfinished" role="status"><p>${text} ${reason}</p>${retryButton("retry-word-peek")}</div>`;
}

/** Shown when a word stands in another form in its text: "comi → comer". */
const lemmaHTML = (surface: string, headword: string): Markup =>
  html`<p class="word-peek-lemma">${surface} → <b>${headword}</b></p>`;

export function peekEntryHTML(payload: WordLookupPayload, context: PeekContext): Markup {
  const { surface } = payload;
  if (payload.imported) {
    const { detail } = payload;
    // Without a headword the surface stands in, so the two compare as equal and no lemma line
    // appears.
    const headword = detail.headword || surface;
    // Runs of white space count as one space, so spacing alone doesn't bring up a lemma line.
    const inOneSpace = (word: string) => wordHeadwordIdentity(word).replace(/\s+/g, " ");
    return sheetHTML(
      importedEntryHTML(detail, surface, { openByDefault: true }),
      inOneSpace(surface) !== inOneSpace(headword) && lemmaHTML(surface, headword),
      fullEntryPort.footer(detail.id, context),
    );
  }
  const { entry, detail, slotID } = payload;
  const headword = detail.item.word || entry.word;
  // Here `surface: "sheet"` names the place where the entry is drawn, not the tapped word. A
  // detail that has a `videoPreview` key is drawn as a preview.
  return sheetHTML(
    ownEntryHTML({
      entry,
      detail,
      slotID,
      surface: "sheet",
      isPreview: "videoPreview" in detail,
    }),
    normalizeWordSearch(surface) !== normalizeWordSearch(headword) && lemmaHTML(surface, headword),
    fullEntryPort.footer(entry.id, context),
  );
}
