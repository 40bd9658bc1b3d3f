import { $, $$, setMarkup } from "../shell/dom";
import { html } from "../shell/html";
import { tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";
import { shell } from "../shell/state";
import { dictionariesPort, type FavoriteWordEntry, favoritesPort, wordsPort } from "./ports";
import { account } from "./state";

/** A word counts as saved under its own ID, that of the entry it was made from, or an older one. */
export function importedWordIsFavorite(entry: FavoriteWordEntry | string): boolean {
  const { id, sourceImportedLexemeID, legacyIDs = [] } = typeof entry === "string" ? { id: entry } : entry;
  return [id, sourceImportedLexemeID, ...legacyIDs].some((each) => each && account.favoritesWords.has(each));
}

/** What pressing a word's star does. */
export const wordFavoriteAction = (isSaved: boolean): string =>
  isSaved
    ? tr("取消收藏", "Remove favorite", "Remover dos favoritos")
    : tr("收藏", "Save word", "Salvar palavra", "Guardar palavra");

/** The text beside a word's star. */
export const wordFavoriteText = (isSaved: boolean): string =>
  isSaved ? tr("已收藏", "Saved", "Salva", "Guardada") : tr("收藏", "Favorite", "Favoritar", "Guardar");

function showFavorite(control: HTMLElement, isSaved: boolean): void {
  const has = (name: string) => control.classList.contains(name);
  const inActions = control.closest(".reviewer-actions") !== null;
  control.classList.toggle(
    "active",
    isSaved && (has("word-inline-favorite") || has("vocabulary-row-favorite")),
  );
  control.classList.toggle("word-favorite-active", isSaved && inActions);
  control.setAttribute("aria-pressed", String(isSaved));
  control.setAttribute("aria-label", wordFavoriteAction(isSaved));
  if (has("favorite")) {
    control.classList.toggle("on", isSaved);
    control.textContent = isSaved ? "★" : "☆";
  } else if (inActions) {
    setMarkup(control, html`${svgIcon("star")} ${wordFavoriteText(isSaved)}`);
  } else {
    const text = $("span", control);
    if (text) text.textContent = wordFavoriteText(isSaved);
  }
}

/** The word list compares rows by what they were drawn from; a row that was changed in place says so. */
function signRow(control: HTMLElement): void {
  const row = control.closest<HTMLElement>(".vocabulary-word-row");
  const signature = row?.dataset.vocabularyId && wordsPort.rowSignature(row.dataset.vocabularyId);
  if (row && signature) row.dataset.rowSignature = signature;
}

/** Brings every star of a word up to date, wherever it is shown. */
export function updateWordFavoriteControls(wordID: string): void {
  const entry = wordsPort.formalWord(wordID) ?? dictionariesPort.importedEntry(wordID) ?? { id: wordID };
  const isSaved = importedWordIsFavorite(entry);
  const selector = `[data-action="toggle-word-favorite"][data-id="${CSS.escape(wordID)}"]`;
  const aside = favoritesPort.backingSurface();
  for (const control of [...$$(selector), ...(aside ? $$(selector, aside) : [])]) {
    showFavorite(control, isSaved);
    signRow(control);
  }
  const count = shell.tab === "profile" && $('[data-action="show-favorite-words"] small');
  if (count) count.textContent = savedWordsText();
}

/** Brings the stars of words above the tab up to date; the tab itself is drawn anew. */
export function updateOpenWordStars(): void {
  const stars = $$('[data-action="toggle-word-favorite"]').filter((star) => !star.closest("#app"));
  for (const id of new Set(stars.map(({ dataset }) => dataset.id ?? ""))) updateWordFavoriteControls(id);
}

function savedWordsText(): string {
  return `${favoritesPort.savedWordCount()} ${tr("个单词", "words", "palavras")}`;
}
