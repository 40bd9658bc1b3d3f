/*
 * Builds the row of an episode: a button whose data attributes carry what the play action needs,
 * followed by the star from episodeStarHTML.
 */
import { html, type Markup } from "../shell/html";
import { episodeStarHTML } from "./favorite-stars";
import type { MediaEpisode, MediaItem } from "./types";

/** One episode of a list; lists of favorites also name the title that it belongs to. */
export function mediaEpisodeRowHTML(
  seriesID: string,
  item: MediaItem,
  episode: MediaEpisode,
  index: number,
  favoriteList = false,
): Markup {
  // The star stands beside the button, since buttons can't nest. Index 0 is labelled 01, while
  // data-index stays zero-based.
  return html`<div class="episode">
    <button type="button" class="episode-open" data-action="play-episode" data-media="${seriesID}"
      data-variant="${item.id}" data-episode="${episode.id}" data-index="${index}">
      <span class="episode-number">${String(index + 1).padStart(2, "0")}</span>
      <span class="row-copy"><b>${episode.title}</b>${favoriteList && html`<small>${item.title}</small>`}</span>
    </button>
    ${episodeStarHTML(seriesID, item.id, episode.id)}
  </div>`;
}
