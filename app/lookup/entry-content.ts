import type { ImportedLexemeDetail, ImportedLexemeSummary } from "../dictionaries/lexeme-records";
import {
  canonicalDictionaryLanguageTag,
  dictionaryLearningLanguage,
  dictionaryPrimaryLanguage,
} from "../shared/learning-language";
import { html, type Markup, noMarkup } from "../shell/html";
import { words } from "../words/state";
import type { WordDetail, WordIndexEntry, WordRelation } from "../words/word-records";
import { importedSlotHTML, renderWordDetailContent } from "./detail-body";
import {
  mediaWordEntryHeaderHTML,
  pronunciationHTML,
  relationGroupsHTML,
  wordParentCardHTML,
} from "./entry-header";
import { wordEditorPort } from "./ports";
import { importedDictionarySourcesHTML, type SourceSections } from "./source-sections";

/** An entry as sheets and pages show it: from the app's own vocabulary, or from the imported dictionaries. */

const KICKER = "PALAVRAS · VELTRANA";

export interface OwnEntry {
  entry: WordIndexEntry | ImportedLexemeSummary;
  detail: WordDetail;
  slotID?: string | undefined;
  /** The imported entry of the same word that already shows in the slot. */
  slotContent?: Markup;
  importedDetail?: ImportedLexemeDetail | undefined;
  /** What a tap on the base word or on a related word does. */
  wordAction: "subtitle-word" | "word-inline-lookup";
  /** Only the meaning is known yet. */
  isPreview?: boolean;
}

/** A related word without a title, or one that has been deleted, leads nowhere. */
const leadsSomewhere = ({ id, title }: WordRelation): boolean =>
  title.trim() !== "" && words.wordMap.get(id)?.deleted !== true;

export function ownEntryHTML(own: OwnEntry): Markup {
  const { entry, detail, wordAction, isPreview = false } = own;
  const { item } = detail;
  const headword = item.word || entry.word;
  const languageTag = dictionaryLearningLanguage(entry.languageTag);
  const isPortuguese = languageTag === "pt";
  const parts = item.tags?.length ? item.tags : entry.tags;
  const levels = item.levels?.length ? item.levels : entry.levels;
  const source = "sourceImportedLexemeID" in entry ? entry.sourceImportedLexemeID : undefined;
  const relations = detail.parent || isPreview || item.relationOnly ? undefined : (item.relations ?? {});
  return html`<div class="word-entry">
    ${mediaWordEntryHeaderHTML({
      headword,
      languageTag,
      meta: [...parts, ...levels].join(" · "),
      favorite: { ...entry, id: source || entry.id },
      pronunciation: pronunciationHTML(item, own.importedDetail ?? { headword, languageTag }),
      sources: own.importedDetail?.sources ?? [],
      tools: wordEditorPort.tools(entry.id),
      kicker: isPortuguese ? KICKER : "",
      compact: !isPortuguese,
    })}
    ${!isPreview && wordParentCardHTML(detail.parent, wordAction, entry.id)}
    ${relationGroupsHTML(relations, wordAction, leadsSomewhere)}
    ${importedSlotHTML(own.slotID, own.slotContent)}
    <div class="notion">${renderWordDetailContent(detail, headword)}</div>
  </div>`;
}

export function importedEntryHTML(
  detail: ImportedLexemeDetail,
  surface: string,
  sections: SourceSections,
): Markup {
  const languageTag = canonicalDictionaryLanguageTag(detail.languageTag);
  const isCompact = ["en", "es"].includes(dictionaryPrimaryLanguage(languageTag));
  const sources = detail.sources ?? [];
  const headword = detail.headword || surface;
  return html`<div class="word-entry">
    ${mediaWordEntryHeaderHTML({
      headword,
      languageTag,
      meta: "",
      favorite: detail,
      pronunciation: pronunciationHTML(undefined, detail),
      sources,
      tools: isCompact ? wordEditorPort.tools(detail.id) : noMarkup,
      kicker: isCompact ? "" : KICKER,
      compact: isCompact,
    })}
    ${importedDictionarySourcesHTML(detail, sections)}
  </div>`;
}
