import type { ImportedDictionarySource, ImportedLexemeDetail } from "../dictionaries/lexeme-records";
import { dictionaryPrimaryLanguage } from "../shared/learning-language";
import { $$, setMarkup } from "../shell/dom";
import { html, type Markup, noMarkup } from "../shell/html";
import { tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";
import { slotElement } from "./detail-body";
import { importedDictionaryDefinitionHTML, mountImportedDictionaryFrames } from "./dictionary-frames";

/** The definitions of an entry by dictionary, each dictionary in a section that opens and closes. */

/** What the learner opened and closed, by dictionary and by source. */
export type SourceOpenStates = Map<string, boolean>;

export interface SourceSections {
  openByDefault?: boolean | undefined;
  openStates?: SourceOpenStates | undefined;
}

const groupKeyOf = (source: ImportedDictionarySource, index: number): string =>
  source.dictionaryID || source.id || `@${index}`;

export const opensByDefault = (languageTag: string | undefined): boolean =>
  dictionaryPrimaryLanguage(languageTag) === "en";

function isOpen(key: string, sources: readonly ImportedDictionarySource[], options: SourceSections): boolean {
  const own = options.openStates?.get(key);
  if (own !== undefined) return own;
  const known = sources.flatMap((source) => options.openStates?.get(source.id) ?? []);
  return known.length > 0 ? known.every(Boolean) : options.openByDefault === true;
}

/** One definition. A source found under another spelling of the headword names it. */
export function importedDictionarySourceHTML(
  source: ImportedDictionarySource,
  languageTag: string,
  originalHeadword = "",
): Markup {
  return html`<div class="imported-dictionary-source-entry" data-dictionary-source-id="${source.id}"
    data-dictionary-revision-id="${source.revisionID}">
    ${originalHeadword && html`<p class="word-meta">${originalHeadword}</p>`}
    ${importedDictionaryDefinitionHTML(source, languageTag)}
  </div>`;
}

export function importedDictionaryGroupHTML(
  key: string,
  sources: readonly ImportedDictionarySource[],
  bodies: readonly Markup[],
  options: SourceSections,
): Markup {
  const title = sources[0]?.dictionaryName || tr("导入词典", "Imported dictionary", "Dicionário importado");
  return html`<details class="imported-dictionary-source" data-dictionary-group-id="${key}"${isOpen(key, sources, options) && html` open`}>
    <summary><b>${title}</b>${svgIcon("chevronDown")}</summary>${bodies}
  </details>`;
}

export function importedDictionarySourcesHTML(
  detail: ImportedLexemeDetail,
  options: SourceSections = {},
): Markup {
  const seen = new Set<string>();
  const groups = new Map<string, ImportedDictionarySource[]>();
  for (const [index, source] of (detail.sources ?? []).entries()) {
    if (source.id && seen.has(source.id)) continue;
    seen.add(source.id);
    const key = groupKeyOf(source, index);
    groups.set(key, [...(groups.get(key) ?? []), source]);
  }
  if (groups.size === 0) return noMarkup;
  const languageTag = detail.languageTag ?? "pt";
  const sections = { openByDefault: opensByDefault(languageTag), ...options };
  return html`<section class="imported-dictionary-sources">${[...groups].map(([key, sources]) =>
    importedDictionaryGroupHTML(
      key,
      sources,
      sources.map((source) => importedDictionarySourceHTML(source, languageTag)),
      sections,
    ),
  )}</section>`;
}

/** What is open and closed at the moment, for the next drawing of the same entry. */
export function importedDictionarySourceOpenStates(root: Element | undefined): SourceOpenStates {
  const states: SourceOpenStates = new Map();
  if (!root) return states;
  for (const group of $$<HTMLDetailsElement>(".imported-dictionary-source", root)) {
    states.set(group.dataset.dictionaryGroupId ?? "", group.open);
    for (const source of $$("[data-dictionary-source-id]", group)) {
      states.set(source.dataset.dictionarySourceId ?? "", group.open);
    }
  }
  return states;
}

/**
 * Fills the slot beside one of the app's own words with what the imported dictionaries say, once that arrives.
 * A dictionary that fails never disturbs the entry. Answers with the entry that it showed.
 */
export async function populateImportedDictionarySlot(
  slotID: string,
  request: Promise<ImportedLexemeDetail | undefined>,
  isCurrent: () => boolean,
  openStates?: () => SourceOpenStates,
): Promise<ImportedLexemeDetail | undefined> {
  const slot = slotElement(slotID);
  const detail = await request.catch(() => undefined);
  if (!detail || !slot || !isCurrent() || slotElement(slotID) !== slot) return undefined;
  setMarkup(slot, importedDictionarySourcesHTML(detail, { openStates: openStates?.() }));
  mountImportedDictionaryFrames(slot);
  return detail;
}
