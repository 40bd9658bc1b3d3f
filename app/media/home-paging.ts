import { type AccountContext, accountContext, currentAccountContext } from "../shell/account-context";
import { $, $$ } from "../shell/dom";
import { html } from "../shell/html";
import { shell } from "../shell/state";
import { mediaArt } from "./cards";
import { restoreDecodedMediaCovers } from "./cover-pool";
import { MEDIA_HOME_PAGE_SIZE } from "./grid";
import { mediaHomeFilterKey } from "./home";
import { filteredMedia, mediaItems } from "./series";
import { withSignedImageURLWriteBatch } from "./signed-images";
import type { MediaItem, MediaKind } from "./types";

const LOAD_AHEAD_PX = 600;

/** The growing grid of the home, as long as it has more to show. */
interface MediaHomePaging {
  kind: MediaKind;
  host: HTMLElement;
  grid: HTMLElement;
  items: readonly MediaItem[];
  rendered: number;
  /** The list that the items were filtered from. */
  catalogue: readonly MediaItem[];
  context: AccountContext;
  filterKey: string;
  sentinel: HTMLElement;
  observer: IntersectionObserver;
  frame: number;
}

let mediaHomePaging: MediaHomePaging | undefined;

/** The cards that a grid or carousel has shown, by the ID of their item. They live as long as their element. */
const cardMaps = new WeakMap<Element, Map<string, HTMLElement>>();

export function cardsOf(container: Element): Map<string, HTMLElement> {
  const known = cardMaps.get(container);
  if (known) return known;
  const cards = $$(".media-card, .hero-card", container).map(
    (card) => [card.dataset.id ?? "", card] as const,
  );
  const map = new Map(cards);
  cardMaps.set(container, map);
  return map;
}

export function cancelMediaHomePaging(): void {
  if (!mediaHomePaging) return;
  mediaHomePaging.observer.disconnect();
  cancelAnimationFrame(mediaHomePaging.frame);
  mediaHomePaging.sentinel.remove();
  mediaHomePaging = undefined;
}

function isStillShown(paging: MediaHomePaging): boolean {
  return (
    $("#media-filtered-grid") === paging.host &&
    currentAccountContext(paging.context) &&
    mediaHomeFilterKey() === paging.filterKey
  );
}

function appendCards(paging: MediaHomePaging): void {
  const next = paging.items.slice(paging.rendered, paging.rendered + MEDIA_HOME_PAGE_SIZE);
  const template = document.createElement("template");
  template.innerHTML = withSignedImageURLWriteBatch(() =>
    html`${next.map((item) => mediaArt(item))}`.toString(),
  );
  restoreDecodedMediaCovers(template.content);
  const cards = cardsOf(paging.grid);
  for (const card of template.content.querySelectorAll<HTMLElement>(".media-card")) {
    cards.set(card.dataset.id ?? "", card);
  }
  paging.grid.append(template.content);
  paging.rendered += next.length;
}

function isWithinReach(sentinel: HTMLElement): boolean {
  const height = Math.max(window.innerHeight, document.documentElement.clientHeight);
  const { top, bottom } = sentinel.getBoundingClientRect();
  return top <= height + LOAD_AHEAD_PX && bottom >= -LOAD_AHEAD_PX;
}

function appendPage(paging: MediaHomePaging): void {
  if (paging !== mediaHomePaging) return;
  if (!isStillShown(paging)) {
    cancelMediaHomePaging();
    return;
  }
  if (paging.catalogue !== mediaItems(paging.kind)) {
    // Fresh playback links replace the catalog's lists without a redraw: go on with the new ones.
    installMediaHomePaging();
    return;
  }
  appendCards(paging);
  if (paging.rendered >= paging.items.length) {
    cancelMediaHomePaging();
    return;
  }
  // The observer reports only changes; a sentinel that is still in reach asks for the next page itself.
  paging.frame = requestAnimationFrame(() => {
    paging.frame = 0;
    if (paging === mediaHomePaging && isWithinReach(paging.sentinel)) appendPage(paging);
  });
}

/** Lets the grid that stands in the page grow as the learner scrolls. */
export function installMediaHomePaging(): void {
  cancelMediaHomePaging();
  const section = $("#media-filtered-results");
  const host = $("#media-filtered-grid");
  const grid = host && $(".media-grid", host);
  const kind = section?.dataset.kind as MediaKind | undefined;
  if (!host || !grid || !kind || kind !== shell.tab) return;

  const items = filteredMedia(kind);
  const rendered = grid.childElementCount;
  if (rendered >= items.length) return;

  const sentinel = document.createElement("div");
  sentinel.className = "media-load-more";
  sentinel.dataset.mediaLoadMore = "true";
  sentinel.setAttribute("aria-hidden", "true");
  const observer = new IntersectionObserver(
    (entries) => {
      if (entries.some((entry) => entry.isIntersecting) && !paging.frame) appendPage(paging);
    },
    { rootMargin: `${LOAD_AHEAD_PX}px 0px` },
  );
  const paging: MediaHomePaging = {
    kind,
    host,
    grid,
    items,
    rendered,
    catalogue: mediaItems(kind),
    context: accountContext(),
    filterKey: mediaHomeFilterKey(),
    sentinel,
    observer,
    frame: 0,
  };
  mediaHomePaging = paging;
  host.append(sentinel);
  observer.observe(sentinel);
}
