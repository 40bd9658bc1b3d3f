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
  slotContent?: Markup | undefined;
  importedDetail?: ImportedLexemeDetail | undefined;
  /** The ID under which the star saves the word, where it isn't the word's own. */
  favoriteID?: string | undefined;
  surface: "sheet" | "page";
  /** Only the meaning is known yet. */
  isPreview?: boolean;
}

/** Pages don't list a related word without a title, nor one that has been deleted. */
const isListedOnPage = ({ id, title }: WordRelation): boolean =>
  title.trim() !== "" && words.wordMap.get(id)?.deleted !== true;

export function ownEntryHTML(own: OwnEntry): Markup {
  const { entry, detail, isPreview = false } = own;
  const isSheet = own.surface === "sheet";
  const { item } = detail;
  const headword = item.word || entry.word;
  const languageTag = dictionaryLearningLanguage(entry.languageTag);
  const isPortuguese = languageTag === "pt";
  const parts = item.tags?.length ? item.tags : entry.tags;
  const levels = item.levels?.length ? item.levels : entry.levels;
  const source = "sourceImportedLexemeID" in entry ? entry.sourceImportedLexemeID : undefined;
  const relations = detail.parent || isPreview || item.relationOnly ? undefined : (item.relations ?? {});
  /** How the base word and related words are looked up. */
  const target = { action: isSheet ? "subtitle-word" : "word-inline-lookup", languageTag };
  return html`<div class="word-entry">
    ${mediaWordEntryHeaderHTML({
      headword,
      languageTag,
      meta: [...parts, ...levels].join(" · "),
      favorite: { ...entry, id: own.favoriteID || source || entry.id },
      pronunciation: pronunciationHTML(item, own.importedDetail ?? { headword, languageTag }),
      sources: own.importedDetail?.sources ?? [],
      tools: wordEditorPort.tools(entry.id),
      kicker: isSheet && isPortuguese ? KICKER : "",
      compact: !isPortuguese,
    })}
    ${!isPreview && wordParentCardHTML(detail.parent, target, entry.id)}
    ${relationGroupsHTML(relations, target, isSheet ? undefined : isListedOnPage)}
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
