import { $, elementFromMarkup } from "../shell/dom";
import { html } from "../shell/html";
import { tr } from "../shell/i18n";

const VISIBLE_MS = 4000;

/** The answer to a tapped word while no dictionary is connected: honest, at once, and soon out of the way. */
export function showWordNotFound(word: string): void {
  $(".word-not-found")?.remove();
  const sheet = elementFromMarkup(
    html`<div class="word-not-found" role="dialog" aria-label="${word}">
      <div><b>${word}</b><p>${tr(`词库中未找到“${word}”`, `“${word}” was not found in the dictionary`, `“${word}” não foi encontrado no dicionário`)}</p></div>
      <button type="button" class="icon-button" aria-label="${tr("关闭", "Close", "Fechar")}">×</button>
    </div>`,
  );
  sheet.addEventListener("click", () => sheet.remove());
  setTimeout(() => sheet.remove(), VISIBLE_MS);
  ($(".player-page") ?? document.body).append(sheet);
}
