import { $, $$ } from "../shell/dom";
import { isDecoded, rememberDecodedMediaCovers } from "./cover-pool";
import { canonicalRemoteImageURL } from "./signed-urls";

/** The card's picture, shown in the detail page until the large one is ready, and what keeps its place. */
interface Handoff {
  image: HTMLImageElement;
  placeholder: HTMLImageElement;
}

let handoff: Handoff | undefined;

function pictureOf(image: HTMLImageElement): string {
  const key = image.dataset.coverKey ?? "";
  return key.slice(0, key.lastIndexOf("|"));
}

/** The widest painted picture of a cover outside the detail page. */
function paintedCover(cover: string, page: Element): HTMLImageElement | undefined {
  return $$<HTMLImageElement>("img[data-cover-key]")
    .filter((image) => !page.contains(image) && pictureOf(image) === cover && isDecoded(image))
    .sort((a, b) => b.naturalWidth - a.naturalWidth)[0];
}

async function showLargeCover(page: Element, large: HTMLImageElement, expected: Handoff): Promise<void> {
  try {
    await large.decode?.();
  } catch {
    return;
  }
  if (handoff !== expected || !page.isConnected || !page.contains(expected.image)) return;
  expected.image.replaceWith(large);
  restoreMediaDetailCoverHandoff();
}

/** Shows the picture of the pressed card in the detail page at once, and the large cover when it is ready. */
export function installMediaDetailCoverHandoff(
  page: Element | undefined,
  coverURL: string | undefined,
): void {
  const large = page && $<HTMLImageElement>(".media-detail-cover img", page);
  if (!page || !coverURL || !large) return;
  const image = paintedCover(canonicalRemoteImageURL(coverURL) ?? coverURL, page);
  if (!image) return;

  const placeholder = image.cloneNode(false) as HTMLImageElement;
  image.replaceWith(placeholder);
  large.replaceWith(image);
  const installed = { image, placeholder };
  handoff = installed;

  if (isDecoded(large)) showLargeCover(page, large, installed);
  else large.addEventListener("load", () => showLargeCover(page, large, installed), { once: true });
}

/** Brings the picture back into its card. Runs before any modal page opens or closes. */
export function restoreMediaDetailCoverHandoff(): void {
  if (!handoff) return;
  const { image, placeholder } = handoff;
  handoff = undefined;
  if (placeholder.isConnected) placeholder.replaceWith(image);
  else if (!image.isConnected) rememberDecodedMediaCovers([image]);
}
