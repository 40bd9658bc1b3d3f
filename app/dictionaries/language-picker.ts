/*
 * Builds the picker for the learning language, used under several control IDs that differ only in
 * caption. Tags from the catalog, the favorites and the current choice are normalized, merged and
 * labeled, then rendered as options inside a selection trigger. It reads shared state at each call
 * and changes none of it.
 */
import { dictionaryLearningLanguage } from "../shared/learning-language";
import { html, type Markup } from "../shell/html";
import { numberLocale, tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";
import { selectionTriggerHTML } from "../shell/selection-sheet";
import { words } from "../words/state";
import { catalogLanguages } from "./imported-rules";
import { importedVocabularyPort } from "./ports";
import { dictionaries } from "./state";

/** The name of a learning language in the interface's language, with its tag: "葡萄牙语 · pt". */
export function dictionaryLanguageLabel(value: unknown): string {
  const tag = dictionaryLearningLanguage(value);
  try {
    // With fallback "none" an unknown language gives undefined, and the bare tag is shown; a
    // malformed tag makes this throw, and the catch shows it in capitals.
    const name = new Intl.DisplayNames([numberLocale()], { type: "language", fallback: "none" }).of(tag);
    return name ? `${name} · ${tag}` : tag;
  } catch {
    return tag.toUpperCase();
  }
}

/** The learning languages on offer, Portuguese first. */
export function dictionaryLanguageOptions(): string[] {
  // The current language is added even if no dictionary has it, so the picker can always mark an
  // option as selected.
  const offered = [
    ...dictionaries.dictionaryCatalog.flatMap(catalogLanguages),
    ...importedVocabularyPort.favoriteLanguages(),
    words.wordLanguageTag,
  ].map(dictionaryLearningLanguage);
  // Duplicates can be removed only after normalization. Portuguese is taken out here and put back
  // in front, so it is offered once, even with an empty catalog.
  const others = [...new Set(offered)].filter((tag) => tag !== "pt");
  // Sorts by the visible label, so the order can change with the interface language.
  const byLabel = (left: string, right: string) =>
    dictionaryLanguageLabel(left).localeCompare(dictionaryLanguageLabel(right));
  return ["pt", ...others.sort(byLabel)];
}

function caption(controlID: string): string {
  if (controlID === "word-language-select")
    return tr("词典语言", "Dictionary language", "Idioma do dicionário");
  if (controlID === "favorite-word-language-select" || controlID === "profile-word-language-select")
    return tr("收藏语言", "Favorite language", "Idioma dos favoritos");
  // Any other control ID gets the study caption.
  return tr("背词语言", "Study language", "Idioma de estudo");
}

/** The picker of the learning language; the control's ID says what it is for. */
export function dictionaryLanguageSelectorHTML(controlID: string, className = ""): Markup {
  const title = caption(controlID);
  const current = dictionaryLearningLanguage(words.wordLanguageTag);
  const options = dictionaryLanguageOptions().map(
    (tag) =>
      html`<option value="${tag}" ${tag === current && "selected"}>${dictionaryLanguageLabel(tag)}</option>`,
  );
  const trigger = selectionTriggerHTML(
    controlID,
    title,
    dictionaryLanguageLabel(current),
    html`${options}`,
    "dictionary-language-control",
    svgIcon("book"),
  );
  return html`<div class="dictionary-language-picker ${className}">
    <span class="dictionary-language-label">${title}</span>${trigger}
  </div>`;
}
