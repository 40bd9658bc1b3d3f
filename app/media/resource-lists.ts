/*
 * Draws the two lists of the resources tab, the shared catalog and the learner's own series. Each
 * function picks one of four views: cards, loading placeholders, a failure message or an empty
 * state. The order of the checks decides which one wins when several conditions hold.
 */
import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { stateCard } from "../shell/state-card";
import { mediaArt } from "./cards";
import { myResourceCatalogHasUsableSnapshot, myResourceCatalogLoadFailed } from "./catalog-access";
import { firstLoadFailed, isFirstLoad, loadingCardsHTML, mediaCatalogFailureHTML } from "./grid";
import type { MediaItem } from "./types";

/** The shared catalog as the resources tab lists it, whole. */
export function sharedResourceCatalogHTML(shared: readonly MediaItem[]): Markup {
  // Items come before any load state, so a list that is already there stays on view whatever the
  // loading does.
  if (shared.length) return html`<div class="media-grid">${shared.map((item) => mediaArt(item))}</div>`;
  if (isFirstLoad()) return loadingCardsHTML(6, "media-grid-loading");
  if (firstLoadFailed()) return mediaCatalogFailureHTML();
  return stateCard(
    "upload",
    tr("暂无共享资源", "No shared resources", "Nenhum recurso compartilhado", "Nenhum recurso partilhado"),
  );
}

function ownResources<T>(mine: readonly T[], seriesCard: (series: T) => Markup): Markup | Markup[] {
  const usable = myResourceCatalogHasUsableSnapshot();
  if (usable && mine.length) return mine.map(seriesCard);
  // Failure is checked before the missing snapshot; the other way round, a failed first load would
  // keep showing loading cards. It also comes before the empty state, so a usable but empty list
  // with a failed load shows the failure.
  if (myResourceCatalogLoadFailed()) return mediaCatalogFailureHTML();
  if (!usable) return loadingCardsHTML(2, "media-grid-loading");
  return stateCard(
    "upload",
    tr("还没有资源", "No resources yet", "Ainda não há recursos"),
    tr(
      "点击“导入”上传视频、音频、封面和 VTT 字幕。",
      "Tap Import to upload media, covers, and VTT subtitles.",
      "Toque em Importar para enviar mídias, capas e legendas VTT.",
      "Toque em Importar para carregar ficheiros, capas e legendas VTT.",
    ),
  );
}

/** The learner's own series, each drawn by the card that manages it. */
export function myResourceCatalogHTML<T>(mine: readonly T[], seriesCard: (series: T) => Markup): Markup {
  return html`<div class="resource-list">${ownResources(mine, seriesCard)}</div>`;
}
