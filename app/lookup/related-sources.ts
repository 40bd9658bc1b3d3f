/*
 * Completes the list of dictionary definitions on a page with what other dictionaries hold for the
 * same headword. One call loads the catalog, lets relatedSources search and fetch, and then
 * changes the list in one stretch without awaits: outdated definitions go, new ones come, and
 * dictionaries that failed or have nothing to show get a status card. The list in the DOM is the
 * record of what is shown, so the steps read it again and their order matters. A retry runs the
 * whole load once more with the same request.
 */
import { loadDictionaryCatalog } from "../dictionaries/dictionary-catalog";
import { searchLexemes } from "../dictionaries/lexeme-api";
import { loadImportedLexemeDetail } from "../dictionaries/lexeme-details";
import type { DictionaryCatalogEntry, ImportedLexemeDetail } from "../dictionaries/lexeme-records";
import { type RelatedSources, relatedSources } from "../dictionaries/related-entries";
import { dictionaries } from "../dictionaries/state";
import { dictionaryPrimaryLanguage } from "../shared/learning-language";
import { $, $$, elementFromMarkup } from "../shell/dom";
import { html } from "../shell/html";
import { tr } from "../shell/i18n";
import { reportProblem } from "../shell/problems";
import { retryLabel } from "../shell/state-card";
import { mountImportedDictionaryFrames } from "./dictionary-frames";
import {
  importedDictionaryGroupHTML,
  importedDictionarySourceHTML,
  type SourceSections,
} from "./source-sections";

/** Adds what the other dictionaries of the language say about the headword that a page shows. */

const RESULTS = 100;

function sourceList(container: HTMLElement): HTMLElement {
  const present = $(".imported-dictionary-sources", container);
  if (present) return present;
  const list = elementFromMarkup(html`<section class="imported-dictionary-sources"></section>`);
  container.append(list);
  return list;
}

/**
 * The ID stands inside a quoted attribute selector, so CSS.escape keeps a quote or backslash in it
 * from breaking the query.
 */
const groupOf = (list: Element, dictionaryID: string) =>
  $(`[data-dictionary-group-id="${CSS.escape(dictionaryID)}"]`, list);

/** A newer edition of a dictionary replaces what is shown of an older one. */
function removeOutdated(list: Element, found: RelatedSources): void {
  for (const { id, currentRevisionID } of found.dictionaries) {
    const isVerified = found.sources.some(
      (source) => source.dictionaryID === id && source.revisionID === currentRevisionID,
    );
    // Without a loaded source of the current revision the group is passed over. With r1 shown and
    // r2 in the catalog, r1 goes only if an r2 source was found, so a failed load doesn't empty
    // the group.
    const group = currentRevisionID && isVerified ? groupOf(list, id) : undefined;
    if (!group) continue;
    for (const body of $$("[data-dictionary-source-id]", group)) {
      // The group element stays even when its last body goes; addSources then fills it, and it
      // remains open or closed as it was.
      if (body.dataset.dictionaryRevisionId !== currentRevisionID) body.remove();
    }
  }
}

function addSources(
  list: Element,
  found: RelatedSources,
  languageTag: string,
  sections: SourceSections,
): void {
  // Starts with the IDs on the page and grows with each addition, which also skips duplicates
  // within found.sources.
  const shown = new Set(
    $$("[data-dictionary-source-id]", list).map((body) => body.dataset.dictionarySourceId),
  );
  for (const source of found.sources) {
    if (!source.id || shown.has(source.id)) continue;
    shown.add(source.id);
    const body = importedDictionarySourceHTML(source, languageTag, found.sourceHeadwords.get(source.id));
    // Looked up anew for each source: the first of a dictionary may create the group, and a second
    // one then finds it and is appended there.
    const group = groupOf(list, source.dictionaryID);
    if (group) group.append(elementFromMarkup(body));
    else
      list.append(
        elementFromMarkup(importedDictionaryGroupHTML(source.dictionaryID, [source], [body], sections)),
      );
  }
}

function statusCard(dictionary: DictionaryCatalogEntry, hasFailed: boolean, retry: () => void): HTMLElement {
  const text = hasFailed
    ? tr(
        "这个词典暂时无法读取",
        "This dictionary is temporarily unavailable",
        "Este dicionário está temporariamente indisponível",
      )
    : tr(
        "这个词典暂无该语言的同名词条",
        "No matching entry in this language",
        "Não existe uma entrada correspondente neste idioma",
      );
  const card = elementFromMarkup(
    html`<div class="brand-card related-dictionary-status" data-related-dictionary-id="${dictionary.id}">
      <b>${dictionary.displayName}</b><p>${text}</p>${
        hasFailed && html`<button type="button" class="button button-small">${retryLabel()}</button>`
      }</div>`,
  );
  $("button", card)?.addEventListener("click", retry, { once: true });
  return card;
}

export interface RelatedSourcesRequest extends SourceSections {
  detail: ImportedLexemeDetail;
  /** Holds the list, or gets one. */
  container: HTMLElement;
  /** Whether the page still shows this entry. */
  isCurrent: () => boolean;
}

export async function loadRelatedImportedDictionarySources(
  request: RelatedSourcesRequest,
  forceCatalog = false,
): Promise<void> {
  const { detail, container } = request;
  const isCurrent = () => request.isCurrent() && container.isConnected;
  if (!isCurrent()) return;
  await loadDictionaryCatalog(forceCatalog);
  const found = await relatedSources({
    detail,
    catalog: dictionaries.dictionaryCatalog,
    isCurrent,
    fetchPage: (language, q, dictionaryID) => searchLexemes({ language, q, dictionaryID, limit: RESULTS }),
    loadDetail: loadImportedLexemeDetail,
  });
  if (!found || !isCurrent()) return;

  const scroller = container.closest(".word-detail-scroll");
  // Read before the list changes and put back at the end, so that added or removed parts don't
  // move the reader.
  const offset = scroller?.scrollTop ?? 0;
  const list = sourceList(container);
  // Must come before addSources, which skips IDs already in the list: an old body left in place
  // would keep out a newer revision under the same ID.
  removeOutdated(list, found);
  addSources(list, found, dictionaryPrimaryLanguage(detail.languageTag), request);
  for (const card of $$("[data-related-dictionary-id]", list)) card.remove();
  for (const dictionary of found.dictionaries) {
    const hasFailed = found.errors.has(dictionary.id);
    // A failed dictionary gets its card even when a definition of it is on display, since the card
    // carries the retry button.
    if (!hasFailed && groupOf(list, dictionary.id)?.querySelector("[data-dictionary-source-id]")) continue;
    const card = statusCard(dictionary, hasFailed, () => {
      if (!isCurrent()) return;
      // The card keeps its place until the answer replaces it.
      card.setAttribute("aria-busy", "true");
      loadRelatedImportedDictionarySources(request, true).catch(reportProblem);
    });
    list.append(card);
  }
  mountImportedDictionaryFrames(list);
  if (scroller) scroller.scrollTop = offset;
}
