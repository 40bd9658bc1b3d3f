import { $, elementFromMarkup } from "../shell/dom";
import { html, type Markup } from "../shell/html";
import { svgIcon } from "../shell/icons";
import { localizeCategoryText } from "./categories";
import { coverKey, mediaCoverThumbnailEdge, remoteCoverThumbnailImageSrc } from "./cover-source";
import { mediaCoverLanguages } from "./languages";
import type { MediaItem } from "./types";

function badgeOf(item: MediaItem): { className: string; text: string } {
  const languages = mediaCoverLanguages(item);
  const several = languages.length > 1 ? " multi-language" : "";
  return { className: `badge media-language-badge${several}`, text: languages.join(" · ") };
}

export function mediaCoverBadgeHTML(item: MediaItem): Markup {
  const { className, text } = badgeOf(item);
  return html`<span class="${className}">${text}</span>`;
}

/** The picture of a media item in a given size, or a sign in its place. */
export function mediaCoverHTML(item: MediaItem, edge: number, eager: boolean): Markup {
  const { coverURL } = item;
  if (!coverURL) {
    return html`<span class="media-cover-placeholder">${svgIcon(item.kind === "podcast" ? "podcast" : "video")}</span>`;
  }
  return html`<img src="${remoteCoverThumbnailImageSrc(coverURL, edge)}" alt=""
    data-cover-key="${coverKey(coverURL, `thumb:${edge}`)}" decoding="async"
    loading="${eager ? "eager" : "lazy"}" fetchpriority="${eager ? "high" : "auto"}">`;
}

/** Where the line is too long for its card, it breaks after a dot, never before one. */
function metaText(item: MediaItem): string {
  const parts = [localizeCategoryText(item.category), item.level].filter(Boolean);
  return parts.join(" · ").replaceAll(" · ", "\u00a0· ");
}

/** A card of the grid, or one of the wide cards of the latest updates. */
export function mediaArt(item: MediaItem, hero = false): Markup {
  const cover = mediaCoverHTML(item, mediaCoverThumbnailEdge(hero), hero);
  const badge = mediaCoverBadgeHTML(item);
  const copy = html`<b>${item.title}</b><small>${metaText(item)}</small>`;
  if (hero) {
    return html`<button type="button" class="hero-card" data-action="open-media" data-id="${item.id}">
      ${cover}${badge}<span class="hero-copy">${copy}</span>
    </button>`;
  }
  return html`<button type="button" class="media-card" data-action="open-media" data-id="${item.id}">
    <span class="media-art">${cover}${badge}</span><span class="media-copy">${copy}</span>
  </button>`;
}

function setText(element: HTMLElement | undefined, text: string): void {
  if (element && element.textContent !== text) element.textContent = text;
}

/** Rewrites the language badge of a card that stays in the page. */
function patchMediaCoverBadge(card: Element, item: MediaItem): void {
  const badge = $(".badge", card);
  const { className, text } = badgeOf(item);
  setText(badge, text);
  if (badge && badge.className !== className) badge.className = className;
}

/** Makes a card that stays in the page equal to a new one. What is right already is not touched. */
export function patchMediaCard(card: HTMLElement, item: MediaItem): void {
  patchMediaCoverBadge(card, item);
  setText($("b", card), item.title);
  setText($("small", card), metaText(item));

  const hero = card.classList.contains("hero-card");
  const edge = mediaCoverThumbnailEdge(hero);
  const shown = $("img, .media-cover-placeholder", card);
  const image = shown instanceof HTMLImageElement ? shown : undefined;
  const key = item.coverURL && coverKey(item.coverURL, `thumb:${edge}`);
  if (image?.dataset.coverKey !== key) {
    shown?.replaceWith(elementFromMarkup(mediaCoverHTML(item, edge, hero)));
  } else if (image?.complete && !image.naturalWidth) {
    // The cover could not be loaded before, perhaps because its link had ended.
    image.src = remoteCoverThumbnailImageSrc(item.coverURL, edge);
  }
}
