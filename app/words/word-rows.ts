/*
 * Turns vocabulary entries into list rows and picks the entries that match a search text. A row
 * joins the line of parts of speech and levels with a star button. No listeners are attached here:
 * both buttons carry the word's ID and a `data-action` that names what a click means. The search
 * reads the shared list as it stands at the moment of the call and keeps its order.
 */
import { importedWordIsFavorite, wordFavoriteAction } from "../account/favorite-controls";
import { dictionaryLearningLanguage } from "../shared/learning-language";
import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";
import { vocabularyPort } from "./ports";
import { words } from "./state";
import type { WordIndexEntry } from "./word-records";

/** Parts of speech and levels, for the line below a headword. */
export function wordListMetaText(entry: Pick<WordIndexEntry, "tags" | "levels">): string {
  // Stands in only for missing parts of speech: no tags and the level "A1" give "Part of speech
  // not specified · A1" in English.
  const unknown = tr("未标注词性", "Part of speech not specified", "Classe gramatical não indicada");
  return [...(entry.tags.length > 0 ? entry.tags : [unknown]), ...entry.levels].join(" · ");
}

function favoriteStar(entry: WordIndexEntry): Markup {
  const isSaved = importedWordIsFavorite(entry);
  return html`<button type="button" class="favorite ${isSaved && "on"}" data-action="toggle-word-favorite"
    data-id="${entry.id}" aria-pressed="${String(isSaved)}" aria-label="${wordFavoriteAction(isSaved)}">${isSaved ? "★" : "☆"}</button>`;
}

/** A word in a list: the row opens the word, its star saves it. */
export function wordRow(entry: WordIndexEntry): Markup {
  // An entry without a language tag counts as Portuguese here, matching the "pt" fallback of
  // `lang` below.
  const isPortuguese = dictionaryLearningLanguage(entry.languageTag) === "pt";
  const summary = isPortuguese ? "" : vocabularyPort.entrySummary(entry);
  // The star is a sibling of the opening button, since HTML allows no button inside another.
  // Spreading the word takes its first whole code point, not half a surrogate pair.
  return html`<div class="word-row" data-id="${entry.id}">
    <button type="button" class="word-row-open" data-action="open-word" data-id="${entry.id}">
      ${isPortuguese && html`<span class="word-row-letter">${entry.letter || [...entry.word][0]?.toUpperCase()}</span>`}
      <span class="row-copy"><b lang="${entry.languageTag || "pt"}">${entry.word}</b>${summary && html`<small>${summary}</small>`}<small>${wordListMetaText(entry)}</small></span>
      ${svgIcon("chevronRight")}
    </button>
    ${favoriteStar(entry)}
  </div>`;
}

/** Words that stand on their own and whose headword, part of speech or level contains the text. */
export function findWords(query: string, limit: number): WordIndexEntry[] {
  const found: WordIndexEntry[] = [];
  for (const entry of words.words) {
    // Derived words and those that exist only as relations are left out even when their text
    // matches.
    if (entry.deleted || entry.parentId || entry.relationOnly) continue;
    // Only the entry's side is lowercased, so the query must arrive in lower case. An empty query
    // matches every remaining entry.
    if (![entry.word, ...entry.tags, ...entry.levels].join(" ").toLowerCase().includes(query)) continue;
    found.push(entry);
    // Checked after adding, so the limit must be at least 1; a limit of 0 would never be met.
    if (found.length === limit) break;
  }
  return found;
}
