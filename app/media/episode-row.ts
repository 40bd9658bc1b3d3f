import { isFavoriteEpisode } from "../account/favorites";
import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import type { MediaEpisode, MediaItem } from "./types";

/** The star of an episode. The lists of favorites draw it too. */
function starHTML(seriesID: string, item: MediaItem, episode: MediaEpisode): Markup {
  const saved = isFavoriteEpisode(item.id, episode.id);
  const label = saved
    ? tr("取消单集收藏", "Unfavorite episode", "Remover episódio dos favoritos")
    : tr("收藏本集", "Favorite episode", "Favoritar episódio", "Guardar episódio nos favoritos");
  return html`<button type="button" class="icon-button episode-favorite ${saved && "active"}"
    data-action="toggle-episode-favorite" data-media="${seriesID}" data-variant="${item.id}"
    data-episode="${episode.id}" aria-pressed="${String(saved)}" aria-label="${label}">${saved ? "★" : "☆"}</button>`;
}

/** One episode of a list; lists of favorites also name the title that it belongs to. */
export function mediaEpisodeRowHTML(
  seriesID: string,
  item: MediaItem,
  episode: MediaEpisode,
  index: number,
  favoriteList = false,
): Markup {
  return html`<div class="episode">
    <button type="button" class="episode-open" data-action="play-episode" data-media="${seriesID}"
      data-variant="${item.id}" data-episode="${episode.id}" data-index="${index}">
      <span class="episode-number">${String(index + 1).padStart(2, "0")}</span>
      <span class="row-copy"><b>${episode.title}</b>${favoriteList && html`<small>${item.title}</small>`}</span>
    </button>
    ${starHTML(seriesID, item, episode)}
  </div>`;
}
