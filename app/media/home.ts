/*
 * Builds the markup of the video and podcast home: search entry, latest titles, filter rows and
 * the grid of results. renderMediaHome filters the catalog once and hands that list to the
 * impressions, the count and the grid. Choices are read from the shared media and shell state. The
 * ids, data-action and data-value written here are what the in-place update looks up later, so
 * both sides must change together.
 */
import { LEVELS, MEDIA_LANGUAGES } from "../shared/constants";
import { trackImpression } from "../shell/analytics";
import { $, $$ } from "../shell/dom";
import { html, type Markup, noMarkup } from "../shell/html";
import { pluralEnding, tkey, tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";
import { brandHeader } from "../shell/modal";
import { attempt } from "../shell/problems";
import { shell } from "../shell/state";
import { mediaArt } from "./cards";
import { mediaCatalogHasUsableCache } from "./catalog-access";
import {
  ALL_VIDEOS,
  FILM_CATEGORY,
  localizeCategory,
  localizeFilmSubcategory,
  PODCAST_CATEGORY,
  RESOURCE_CATEGORIES,
  RESOURCE_SUBCATEGORIES,
} from "./categories";
import { isFirstLoad, loadingCardsHTML, MEDIA_HOME_PAGE_SIZE, mediaFilteredGridHTML } from "./grid";
import { allLabel, mediaLanguageTitle } from "./labels";
import { mediaItemForLanguage } from "./languages";
import { filteredMedia, mediaItems } from "./series";
import { withSignedImageURLWriteBatch } from "./signed-images";
import { media } from "./state";
import type { MediaItem, MediaKind } from "./types";

const LATEST_COUNT = 5;
const IMPRESSIONS = 50;

/** Everything that decides which cards the home shows, as one text. */
export function mediaHomeFilterKey(): string {
  // A filter left out here would let paging and redraws take a changed list for the same one. As a
  // JSON array the fields stay apart whatever the search text contains, and undefined gives the
  // same key as null.
  return JSON.stringify([
    shell.tab,
    shell.language,
    media.mediaSearch,
    media.mediaAccent,
    media.mediaLevel,
    media.videoCategory,
    media.videoFilmSubcategory,
    media.podcastCategory,
  ]);
}

/**
 * Takes the first five series, in catalog order, that have an item for the chosen language.
 * Nothing is sorted here, and search, category and level don't count. If the second series has no
 * such item, the sixth moves up.
 */
export function latestMedia(kind: MediaKind): MediaItem[] {
  const latest: MediaItem[] = [];
  for (const series of mediaItems(kind)) {
    const item = mediaItemForLanguage(series, media.mediaAccent);
    if (item) latest.push(item);
    if (latest.length === LATEST_COUNT) break;
  }
  return latest;
}

export function mediaCountText(count: number): string {
  // Before anything was loaded, no number is true.
  if (!count && !mediaCatalogHasUsableCache()) return "";
  const s = pluralEnding(count);
  return tr(`${count}个资源`, `${count} resource${s}`, `${count} recurso${s}`);
}

/** Records, once the page stands, that the learner was shown these series. */
export function trackMediaImpressions(kind: MediaKind, items: readonly MediaItem[]): void {
  // The timer lets the current draw finish first. attempt has to sit inside it, because an error
  // thrown in a timer callback never reaches the code that set the timer.
  setTimeout(() => {
    attempt(() => {
      for (const item of items.slice(0, IMPRESSIONS)) trackImpression(item.id, `${kind}_card`);
    });
  });
}

type Choice = readonly [value: string, label: string];

/**
 * An undefined choice counts as the empty value, so the "all" button that filterRow puts first is
 * active when nothing is chosen. syncMediaFilterControls repeats this comparison on the standing
 * buttons.
 */
function filterButtons(action: string, choices: readonly Choice[], chosen: string | undefined): Markup[] {
  const className = action === "media-category" ? "" : "chip";
  return choices.map(([value, label]) => {
    const active = value === (chosen ?? "");
    return html`<button type="button" class="${className} ${active && "active"}" data-action="${action}"
      data-value="${value}" aria-pressed="${String(active)}">${label}</button>`;
  });
}

function filterRow(
  action: string,
  name: string,
  choices: readonly Choice[],
  chosen: string | undefined,
): Markup {
  return html`<div class="scroll-row" role="group" aria-label="${name}">${filterButtons(
    action,
    [["", allLabel()], ...choices],
    chosen,
  )}</div>`;
}

/** What the film subcategory row depends on: while it stays the same, its buttons stay in the page. */
export function filmSubcategoryKey(): string {
  // The language is part of the key because the labels are translated. The chosen subcategory
  // isn't: it only changes which button is pressed, and that is set without a redraw.
  return `${media.videoCategory}|${shell.language}`;
}

export function mediaFilmSubcategoryHTML(): Markup {
  if (media.videoCategory !== FILM_CATEGORY) return noMarkup;
  return filterRow(
    "media-film-subcategory",
    localizeCategory(FILM_CATEGORY),
    RESOURCE_SUBCATEGORIES[FILM_CATEGORY].map((value) => [value, localizeFilmSubcategory(value)]),
    media.videoFilmSubcategory,
  );
}

const categoryName = (): string => tr("分类", "Category", "Categoria");

function videoCategories(): Markup {
  // These tabs bring their own first choice, ALL_VIDEOS, so they call filterButtons directly
  // instead of getting the empty one from filterRow. The film row's container is written even when
  // it has no buttons, so that a later change of category finds a place to fill.
  const categories = [ALL_VIDEOS, ...RESOURCE_CATEGORIES.filter((value) => value !== PODCAST_CATEGORY)];
  return html`<div class="category-tabs scroll-row" role="group" aria-label="${categoryName()}">${filterButtons(
    "media-category",
    categories.map((value) => [value, localizeCategory(value)]),
    media.videoCategory,
  )}</div>
  <div id="media-film-subcategory-filter" data-filter-key="${filmSubcategoryKey()}">${mediaFilmSubcategoryHTML()}</div>`;
}

function podcastCategories(): Markup {
  return filterRow(
    "podcast-category",
    categoryName(),
    RESOURCE_SUBCATEGORIES[PODCAST_CATEGORY].map((value) => [value, localizeCategory(value)]),
    media.podcastCategory,
  );
}

function searchEntry(kind: MediaKind): Markup {
  if (kind === "video") {
    const label = tr("全局搜索", "Global search", "Pesquisa global");
    return html`<button type="button" class="search-field" data-action="global-search">${svgIcon("search")}<span>${label}</span></button>`;
  }
  // The field is filled from the state, so a redraw keeps the typed text.
  const label = tr("搜索播客", "Search podcasts", "Pesquisar podcasts");
  return html`<label class="search-field">${svgIcon("search")}<input id="media-search" type="search"
    value="${media.mediaSearch}" placeholder="${label}" aria-label="${label}" autocomplete="off"></label>`;
}

/** While the learner searches podcasts, what is new makes room for what was found. */
export function isSearchingPodcasts(kind: MediaKind): boolean {
  return kind === "podcast" && media.mediaSearch.trim() !== "";
}

function latestUpdates(kind: MediaKind): Markup {
  const latest = latestMedia(kind);
  // The shapes stand beside the carousel, not in it: the update removes them by their own class
  // once the first load is over. The empty carousel is hidden rather than left out, since the
  // update finds it by its id and gives up without it.
  const loading = !latest.length && isFirstLoad();
  const hidden = isSearchingPodcasts(kind) || (!latest.length && !loading);
  return html`<section class="section media-latest" ${hidden && "hidden"}>
    <div class="section-head"><div><small class="kicker">ATUALIZAÇÕES</small>
      <h2>${tr("最近更新", "Latest updates", "Últimas atualizações")}</h2></div></div>
    <div id="media-latest-carousel" class="hero-carousel" ${!latest.length && "hidden"}>${latest.map((item) =>
      mediaArt(item, true),
    )}</div>
    ${loading && loadingCardsHTML(1, "hero-loading")}
  </section>`;
}

/** A redraw of the very page that the learner looks at keeps as many cards as stand there, so that nothing jumps. */
function cardsToShow(filterKey: string): number {
  const section = $("#media-filtered-results");
  // This reads the old page, which still stands while the new markup is built. With pages of 24, a
  // grid grown to 72 cards under the same key is redrawn with 72; under another key it starts
  // again at 24.
  const standing = section?.dataset.filterKey === filterKey ? $$(".media-card", section).length : 0;
  return Math.max(MEDIA_HOME_PAGE_SIZE, standing);
}

function results(kind: MediaKind, items: readonly MediaItem[]): Markup {
  const filterKey = mediaHomeFilterKey();
  const title =
    kind === "video" ? tr("精选内容", "Featured content", "Conteúdo em destaque") : tkey("podcast");
  // installMediaHomePaging reads data-kind and lets the grid grow only while it equals the open
  // tab.
  return html`<section id="media-filtered-results" class="section" data-kind="${kind}" data-filter-key="${filterKey}">
    <div class="section-head"><div><small class="kicker">${kind === "video" ? "VÍDEO" : "PODCAST"}</small>
      <h2>${title}</h2></div>
      <span id="media-filtered-count" class="count">${mediaCountText(items.length)}</span></div>
    <div id="media-filtered-grid">${mediaFilteredGridHTML(kind, items, cardsToShow(filterKey))}</div>
  </section>`;
}

/** The page of the video and of the podcast tab. */
export function renderMediaHome(kind: MediaKind): Markup {
  // The markup is built inside the callback, so the cards of the carousel and of the grid share
  // one batch.
  return withSignedImageURLWriteBatch(() => {
    const items = filteredMedia(kind);
    trackMediaImpressions(kind, items);
    return html`${brandHeader(tkey(kind))}
      ${searchEntry(kind)}
      ${latestUpdates(kind)}
      <div class="media-filters">
        ${kind === "video" && videoCategories()}
        ${filterRow(
          "media-accent",
          tr("语言", "Language", "Idioma"),
          MEDIA_LANGUAGES.map((language) => [language, mediaLanguageTitle(language)]),
          media.mediaAccent,
        )}
        ${kind === "podcast" && podcastCategories()}
        ${filterRow(
          "media-level",
          tr("等级", "Level", "Nível"),
          LEVELS.map((level) => [level, level]),
          media.mediaLevel,
        )}
      </div>
      ${results(kind, items)}`;
  });
}
