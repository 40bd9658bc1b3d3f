import { normalizeWordSearch, wordHeadwordIdentity } from "../shared/headword-keys";
import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { importedEntryHTML, ownEntryHTML } from "./entry-content";
import type { WordLookupPayload } from "./lookup-payload";
import { fullEntryPort } from "./ports";

export type PeekContext = "player" | "dictionary";

const headHTML = (): Markup => html`<header class="player-word-peek-head">
  <div class="sheet-drag-handle"></div>
  <h2>${tr("词条详情", "Word details", "Detalhes da palavra")}</h2>
  <button type="button" class="modal-close" data-action="close-player-word-peek" aria-label="${tr("关闭", "Close", "Fechar")}">×</button>
</header>`;

/** A sheet's content: its head over an area that scrolls. */
function sheetHTML(content: Markup, lemmaLine?: Markup | false, footer?: Markup): Markup {
  return html`${headHTML()}${lemmaLine}<div class="player-word-peek-scroll">${content}</div>${footer}`;
}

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

export const peekErrorHTML = (message: string): Markup =>
  sheetHTML(html`<div class="state-card" role="alert"><p>${message}</p></div>`);

/** Shown when a word stands in another form in its text: "comi → comer". */
const lemmaHTML = (surface: string, headword: string): Markup =>
  html`<p class="word-peek-lemma">${surface} → <b>${headword}</b></p>`;

export function peekEntryHTML(payload: WordLookupPayload, context: PeekContext): Markup {
  const { surface } = payload;
  if (payload.imported) {
    const { detail } = payload;
    const headword = detail.headword || surface;
    const inOneSpace = (word: string) => wordHeadwordIdentity(word).replace(/\s+/g, " ");
    return sheetHTML(
      importedEntryHTML(detail, surface, { openByDefault: true }),
      inOneSpace(surface) !== inOneSpace(headword) && lemmaHTML(surface, headword),
      fullEntryPort.footer(detail.id, context),
    );
  }
  const { entry, detail, slotID } = payload;
  const headword = detail.item.word || entry.word;
  return sheetHTML(
    ownEntryHTML({
      entry,
      detail,
      slotID,
      wordAction: "subtitle-word",
      isPreview: "videoPreview" in detail,
    }),
    normalizeWordSearch(surface) !== normalizeWordSearch(headword) && lemmaHTML(surface, headword),
    fullEntryPort.footer(entry.id, context),
  );
}
