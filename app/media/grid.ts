import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { retryButton, stateCard } from "../shell/state-card";
import { mediaArt } from "./cards";
import { mediaCatalogHasUsableCache, mediaCatalogLoadFailed } from "./catalog-access";
import { filteredMedia, mediaItems } from "./series";
import { media } from "./state";
import type { MediaItem, MediaKind } from "./types";

/** Cards per page of the home's grid; a platform that can't tell when more are wanted shows them all. */
export const MEDIA_HOME_PAGE_SIZE = "IntersectionObserver" in globalThis ? 24 : Number.POSITIVE_INFINITY;

const loadingLabel = (): string => tr("正在加载", "Loading", "Carregando", "A carregar");

/**
 * Whether the first catalog is on its way, or about to be asked for, and there is nothing to show until it comes.
 * After a failure the page tries again by itself: that shows only when it succeeds.
 */
export function isFirstLoad(): boolean {
  const underWay = media.loadingMedia || media.mediaRefreshRequestID === 0;
  return underWay && media.mediaRetryAttempt === 0 && !mediaCatalogHasUsableCache();
}

export function firstLoadFailed(): boolean {
  return mediaCatalogLoadFailed() || (media.loadingMedia && !mediaCatalogHasUsableCache());
}

/** Shapes of the cards that are on their way. */
export function loadingCardsHTML(count: number, className: string): Markup {
  const card = html`<span><span class="media-art skeleton"></span><span class="skeleton"></span></span>`;
  return html`<div class="${className}" role="status" aria-label="${loadingLabel()}">${Array.from({ length: count }, () => card)}</div>`;
}

export function mediaCatalogFailureHTML(): Markup {
  return html`<div class="state-card" role="status">
    <span class="state-mark" aria-hidden="true">↻</span>
    <b>${tr("资源加载失败", "Could not load resources", "Não foi possível carregar os recursos")}</b>
    <p>${tr(
      "资源加载失败，请检查网络后重试。",
      "Resources could not be loaded. Check your connection and try again.",
      "Não foi possível carregar os recursos. Verifique sua conexão e tente novamente.",
      "Não foi possível carregar os recursos. Verifique a ligação e tente novamente.",
    )}</p>
    ${retryButton("refresh-media")}
  </div>`;
}

function emptyText(): string {
  return tr(
    "用户上传并选择共享的内容会显示在这里。",
    "Content that users upload and choose to share appears here.",
    "O conteúdo que os usuários enviam e decidem compartilhar aparece aqui.",
    "Os conteúdos que os utilizadores carregam e decidem partilhar aparecem aqui.",
  );
}

/** The search text is named: the video tab follows it too, and has no field that shows it. */
function noMatchText(): string {
  const query = media.mediaSearch.trim();
  return query
    ? tr(
        `没有内容符合“${query}”和所选条件。`,
        `Nothing matches “${query}” and the chosen filters.`,
        `Nada corresponde a “${query}” e aos filtros escolhidos.`,
      )
    : tr(
        "没有内容符合所选条件。",
        "Nothing matches the chosen filters.",
        "Nada corresponde aos filtros escolhidos.",
      );
}

function emptyHTML(kind: MediaKind): Markup {
  const podcast = kind === "podcast";
  const isFiltered = mediaItems(kind).length > 0;
  return stateCard(
    podcast ? "podcast" : "video",
    podcast
      ? tr("暂无 Podcast", "No podcasts", "Nenhum podcast")
      : tr("暂无共享视频", "No shared videos", "Nenhum vídeo compartilhado", "Nenhum vídeo partilhado"),
    isFiltered ? noMatchText() : emptyText(),
    html`<div class="button-row">
      ${
        isFiltered &&
        html`<button type="button" class="button button-small" data-action="clear-media-filters">${tr(
          "清除筛选",
          "Clear filters",
          "Limpar filtros",
        )}</button>`
      }
      <button type="button" class="button button-small" data-action="refresh-media">${tr("刷新", "Refresh", "Atualizar")}</button>
    </div>`,
  );
}

/** The first cards of the home's grid, or what stands in their place. */
export function mediaFilteredGridHTML(
  kind: MediaKind,
  items: readonly MediaItem[] = filteredMedia(kind),
  count = MEDIA_HOME_PAGE_SIZE,
): Markup {
  if (items.length) {
    return html`<div class="media-grid">${items.slice(0, count).map((item) => mediaArt(item))}</div>`;
  }
  if (isFirstLoad()) return loadingCardsHTML(6, "media-grid-loading");
  return firstLoadFailed() ? mediaCatalogFailureHTML() : emptyHTML(kind);
}
