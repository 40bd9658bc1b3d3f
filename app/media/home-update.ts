import { $, $$, elementFromMarkup, setMarkup } from "../shell/dom";
import { render } from "../shell/frame";
import { mediaArt, patchMediaCard } from "./cards";
import { restoreDecodedMediaCovers } from "./cover-pool";
import { isFirstLoad, MEDIA_HOME_PAGE_SIZE, mediaFilteredGridHTML } from "./grid";
import {
  filmSubcategoryKey,
  isSearchingPodcasts,
  latestMedia,
  mediaCountText,
  mediaFilmSubcategoryHTML,
  mediaHomeFilterKey,
  trackMediaImpressions,
} from "./home";
import { cancelMediaHomePaging, cardsOf, installMediaHomePaging } from "./home-paging";
import { updateMarkup } from "./markup";
import { filteredMedia } from "./series";
import { withSignedImageURLWriteBatch } from "./signed-images";
import { media, noMediaFilters } from "./state";
import type { MediaItem, MediaKind } from "./types";

/** Cards that a filter took away and that come back with their pictures when it is lifted. */
const KEPT_CARDS = 256;

function chosenFilters(): Record<string, string> {
  return {
    "media-category": media.videoCategory,
    "media-film-subcategory": media.videoFilmSubcategory ?? "",
    "podcast-category": media.podcastCategory ?? "",
    "media-accent": media.mediaAccent ?? "",
    "media-level": media.mediaLevel ?? "",
  };
}

/** Shows on the filter buttons what is chosen. The buttons stay, so a finger is lifted where it was put down. */
function syncMediaFilterControls(): void {
  const films = $("#media-film-subcategory-filter");
  if (films && films.dataset.filterKey !== filmSubcategoryKey()) {
    films.dataset.filterKey = filmSubcategoryKey();
    setMarkup(films, mediaFilmSubcategoryHTML());
  }
  for (const [action, value] of Object.entries(chosenFilters())) {
    for (const button of $$(`[data-action="${action}"]`)) {
      const active = (button.dataset.value ?? "") === value;
      button.classList.toggle("active", active);
      button.setAttribute("aria-pressed", String(active));
    }
  }
}

/**
 * Makes the cards in a container those of the items, in their order. Cards are moved, never rebuilt, and only the
 * ones that are out of place: their pictures stay painted.
 */
function arrangeCards(container: Element, items: readonly MediaItem[], hero: boolean): void {
  const cards = cardsOf(container);
  const wanted = new Set(
    items.map((item) => {
      const known = cards.get(item.id);
      if (known) {
        patchMediaCard(known, item);
        return known;
      }
      const card = elementFromMarkup(mediaArt(item, hero));
      restoreDecodedMediaCovers(card);
      cards.set(item.id, card);
      return card;
    }),
  );
  for (const card of Array.from(container.children)) {
    if (!wanted.has(card as HTMLElement)) card.remove();
  }
  let next = container.firstElementChild;
  for (const card of wanted) {
    if (card === next) next = next.nextElementSibling;
    else container.insertBefore(card, next);
  }
}

function forgetSurplusCards(grid: Element, items: readonly MediaItem[]): void {
  const cards = cardsOf(grid);
  const shown = new Set(items.map((item) => item.id));
  const limit = Math.max(KEPT_CARDS, shown.size);
  for (const id of cards.keys()) {
    if (cards.size <= limit) return;
    if (!shown.has(id)) cards.delete(id);
  }
}

function reconcileMediaFilterGrid(
  host: Element,
  kind: MediaKind,
  items: readonly MediaItem[],
  count = MEDIA_HOME_PAGE_SIZE,
): void {
  cancelMediaHomePaging();
  let grid = $(".media-grid", host);
  if (!grid) {
    grid = document.createElement("div");
    grid.className = "media-grid";
    host.replaceChildren(grid);
  }
  const shown = items.slice(0, count);
  arrangeCards(grid, shown, false);
  forgetSurplusCards(grid, shown);
  grid.hidden = !items.length;

  let state = $(".media-grid-state", host);
  if (!items.length) {
    if (!state) {
      state = document.createElement("div");
      state.className = "media-grid-state";
      host.append(state);
    }
    updateMarkup(state, mediaFilteredGridHTML(kind, items));
  }
  if (state) state.hidden = items.length > 0;
  installMediaHomePaging();
}

function reconcileMediaLatestCarousel(kind: MediaKind): void {
  const carousel = $("#media-latest-carousel");
  if (!carousel) return;
  const latest = latestMedia(kind);
  arrangeCards(carousel, latest, true);
  carousel.hidden = !latest.length;
  const shapes = $(".hero-loading");
  if (!isFirstLoad()) shapes?.remove();
  const section = carousel.closest<HTMLElement>(".media-latest");
  if (section) section.hidden = isSearchingPodcasts(kind) || (!latest.length && !shapes?.isConnected);
}

/** Brings the home that stands in the page up to date with catalog and filters. */
function updateMediaHome(section: HTMLElement): void {
  const kind: MediaKind = section.dataset.kind === "podcast" ? "podcast" : "video";
  const filterKey = mediaHomeFilterKey();
  const samePage = section.dataset.filterKey === filterKey;
  section.dataset.filterKey = filterKey;
  const host = $("#media-filtered-grid", section);
  const standing = samePage ? $$(".media-card", section).length : 0;
  const items = filteredMedia(kind);
  withSignedImageURLWriteBatch(() => {
    reconcileMediaLatestCarousel(kind);
    if (host) reconcileMediaFilterGrid(host, kind, items, Math.max(MEDIA_HOME_PAGE_SIZE, standing));
  });
  const count = $("#media-filtered-count", section);
  if (count) count.textContent = mediaCountText(items.length);
  trackMediaImpressions(kind, items);
}

let filterFrame = 0;

/** Follows a filter without rebuilding the page. The taps of one frame share one update. */
export function updateMediaFiltersInPlace(): void {
  if (!$("#media-filtered-results")) {
    render();
    return;
  }
  syncMediaFilterControls();
  if (filterFrame) return;
  filterFrame = requestAnimationFrame(() => {
    filterFrame = 0;
    const section = $("#media-filtered-results");
    if (section) updateMediaHome(section);
  });
}

export function clearMediaFilters(): void {
  Object.assign(media, noMediaFilters);
  const search = $<HTMLInputElement>("#media-search");
  if (search) search.value = "";
  updateMediaFiltersInPlace();
}

/** Follows the catalog: cards that it leaves as they are are not touched, and the list keeps its length. */
export function updateMediaCatalogInPlace(): void {
  const section = $("#media-filtered-results");
  if (section) updateMediaHome(section);
  else render();
}
