import { isFavoriteEpisode } from "../account/favorites";
import { account } from "../account/state";
import { $$, elementFromMarkup } from "../shell/dom";
import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";

/** The star of a title on its page. */
export function mediaStarHTML(seriesID: string, mediaID: string): Markup {
  const saved = account.favoritesMedia.has(mediaID);
  const label = saved
    ? tr("取消收藏", "Remove favorite", "Remover dos favoritos")
    : tr("收藏", "Favorite", "Favoritar", "Guardar nos favoritos");
  return html`<button type="button" class="media-side-button media-favorite-button ${saved && "active"}"
    data-action="toggle-media-favorite" data-id="${mediaID}" data-series="${seriesID}"
    aria-pressed="${String(saved)}" aria-label="${label}">${svgIcon("star")}</button>`;
}

/** The star of an episode. The lists of favorites draw it too. */
export function episodeStarHTML(seriesID: string, itemID: string, episodeID: string): Markup {
  const saved = isFavoriteEpisode(itemID, episodeID);
  const label = saved
    ? tr("取消单集收藏", "Unfavorite episode", "Remover episódio dos favoritos")
    : tr("收藏本集", "Favorite episode", "Favoritar episódio", "Guardar episódio nos favoritos");
  return html`<button type="button" class="icon-button episode-favorite ${saved && "active"}"
    data-action="toggle-episode-favorite" data-media="${seriesID}" data-variant="${itemID}"
    data-episode="${episodeID}" aria-pressed="${String(saved)}" aria-label="${label}">${saved ? "★" : "☆"}</button>`;
}

/** Changes a star where it stands, so that a finger or the focus on it stays there. */
function redraw(star: HTMLElement, markup: Markup): void {
  const next = elementFromMarkup(markup);
  star.classList.toggle("active", next.classList.contains("active"));
  star.ariaPressed = next.ariaPressed;
  star.ariaLabel = next.ariaLabel;
  star.replaceChildren(...next.childNodes);
}

/** Brings the stars of an open title up to date: a press on one that shows the old state would undo the new one. */
export function updateMediaStars(): void {
  for (const star of $$('.media-page [data-action="toggle-media-favorite"]')) {
    const { series = "", id = "" } = star.dataset;
    redraw(star, mediaStarHTML(series, id));
  }
  for (const star of $$('.media-page [data-action="toggle-episode-favorite"]')) {
    const { media = "", variant = "", episode = "" } = star.dataset;
    redraw(star, episodeStarHTML(media, variant, episode));
  }
}
