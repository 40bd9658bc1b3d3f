/*
 * Assembles the body of a word entry from its stored blocks, its short meaning and its pictures.
 * Blocks are filtered first, a missing quote is filled in from the meaning, and the pictures are
 * then set between two rendered runs of blocks. `followImageTrack` works later, on the gallery
 * once it is in the page.
 */
import { remoteCoverImageSrc } from "../media/cover-source";
import { remoteImageSrc, stableRemoteImageURL } from "../media/signed-images";
import { $, $$ } from "../shell/dom";
import { html, type Markup, noMarkup } from "../shell/html";
import { tr } from "../shell/i18n";
import { NATIVE } from "../shell/native";
import { type WordDetail, type WordDetailBlock, wordImageURLs } from "../words/word-records";
import {
  filteredWordDetailBlock,
  isAbadiaWordDetail,
  isAuxiliaryWordDetailBlock,
  renderNotionBlocks,
} from "./detail-blocks";

/** The body of an entry: its meaning, its pictures and its explanation. */

const pictureSource = (url: string): string => (NATIVE ? remoteCoverImageSrc(url) : remoteImageSrc(url));

const pictureHTML = (url: string, alt: string): Markup =>
  html`<img class="word-main-image" src="${pictureSource(url)}" alt="${alt}" decoding="async">`;

export function wordImageGalleryHTML(addresses: readonly string[], headword: string): Markup {
  const [only] = addresses;
  if (!only) return noMarkup;
  if (addresses.length === 1) return pictureHTML(only, headword);
  const hint = tr("左右滑动查看图片", "Swipe to view images", "Deslize para ver imagens");
  return html`<div class="word-image-gallery">
    <div class="word-image-track" tabindex="0">${addresses.map((url, index) => pictureHTML(url, `${headword} ${index + 1}`))}</div>
    <div class="word-image-pages" aria-label="${hint}">${addresses.map(
      (_, index) => html`<i class="${index === 0 && "active"}"></i>`,
    )}</div>
  </div>`;
}

/** Marks the dot of the picture that a gallery was swiped to. */
export function followImageTrack(track: HTMLElement): void {
  const gallery = track.closest(".word-image-gallery");
  const dots = gallery ? $$(".word-image-pages > *", gallery) : [];
  // A hidden track has no width, and dividing by it would give no usable index.
  if (track.clientWidth <= 0 || dots.length === 0) return;
  // Rounds to the nearest picture: scrolled 700 at a width of 360 gives 1.94, so the third dot.
  // Overscrolling can give a negative number, hence the limits below.
  const shown = Math.round(track.scrollLeft / track.clientWidth);
  const index = Math.min(Math.max(shown, 0), dots.length - 1);
  for (const [place, dot] of dots.entries()) dot.classList.toggle("active", place === index);
}

/** The pictures follow the meaning; without one they come before the first card, else they open the entry. */
function galleryPlace(blocks: readonly WordDetailBlock[]): number {
  const quote = blocks.findIndex((block) => block.type === "quote");
  if (quote >= 0) return quote + 1;
  return Math.max(
    blocks.findIndex((block) => block.type === "callout"),
    0,
  );
}

export function renderWordDetailContent(detail: WordDetail, headword: string): Markup {
  const { item, notion } = detail;
  const hidesLabels = isAbadiaWordDetail(detail);
  // Both steps build new arrays, so the `unshift` below doesn't alter the stored entry.
  const blocks = (notion?.blocks ?? [])
    .flatMap((block) => filteredWordDetailBlock(block, hidesLabels) ?? [])
    .filter((block) => !isAuxiliaryWordDetailBlock(block));
  // Checked after filtering and before `galleryPlace`, which then finds this quote at 0 and puts
  // the pictures at 1.
  if (item.meaning && !blocks.some((block) => block.type === "quote")) {
    blocks.unshift({ type: "quote", richText: [{ text: item.meaning }] });
  }
  const pictures = wordImageURLs(item).map((url) => stableRemoteImageURL(url));
  const place = galleryPlace(blocks);
  const render = (part: WordDetailBlock[]) => renderNotionBlocks(part, { interactive: true });
  // Rendering in two parts doesn't disturb numbered steps: the cut falls behind a quote, before a
  // card or at the start, where counting begins anew anyway.
  return html`${render(blocks.slice(0, place))}${wordImageGalleryHTML(pictures, item.word || headword)}${render(blocks.slice(place))}`;
}

/** The element that shows the entry of the imported dictionaries beside the app's own. */
export const importedSlotHTML = (slotID: string | undefined, content: Markup = noMarkup): Markup =>
  slotID ? html`<div class="imported-dictionary-slot" id="${slotID}">${content}</div>` : noMarkup;

/**
 * Escaped because an ID may hold characters that mean something else in a selector.
 */
export const slotElement = (slotID: string): HTMLElement | undefined => $(`#${CSS.escape(slotID)}`);
