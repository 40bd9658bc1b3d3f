/*
 * Lists what the account played lately and resumes an entry from its stored position. The list is
 * built from the account's history, with the catalog consulted for season and episode numbers. A
 * card carries the item and episode IDs in its data attributes, and pressing it leads back to the
 * history entry, which supplies the position. Since the catalog may no longer hold an item, each
 * lookup has a fallback.
 */
import { formatPlayerTime } from "../shared/player-time";
import { accountContext } from "../shell/account-context";
import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { closeModal, modalPage, openModal, pageHead } from "../shell/modal";
import { stateCard } from "../shell/state-card";
import { showToast } from "../shell/toast";
import { type HistoryItem, stamp } from "./document";
import { type CatalogItem, type CatalogSeries, mediaPort, playerPort } from "./ports";
import { account } from "./state";

/**
 * 31 days in milliseconds.
 */
const LISTED_MS = 31 * 86_400_000;

export function kindLabel(kind: string): string {
  return kind === "podcast" ? "Podcast" : tr("视频", "Video", "Vídeo");
}

/**
 * A series without variants stands in as its own single variant, and an unknown series gives an
 * empty list, so callers need no separate case for either.
 */
const variantsOf = (series: CatalogSeries | undefined): readonly CatalogItem[] =>
  series?.variants?.length ? series.variants : series ? [series] : [];

/**
 * Gives -1 for a missing item as well as for an episode that is not found or is null. Callers rely
 * on this: one adds 1 and tests for 0, the other raises it to 0.
 */
const episodeIndex = (item: CatalogItem | undefined, episodeID: string | null): number =>
  item?.episodes.findIndex(({ id }) => id === episodeID) ?? -1;

/** The title with the season and episode that were played, as far as the catalog still knows them. */
export function historyDisplayTitle({ id, title, episodeID }: HistoryItem): string {
  const shown = title || tr("未命名内容", "Untitled", "Sem título");
  if (!episodeID) return shown;
  const variants = variantsOf(mediaPort.findMediaSeries(id));
  // The variant with the entry's own ID comes first. The search by episode runs only when no
  // variant has that ID, not when that variant lacks the episode.
  const item =
    variants.find((variant) => variant.id === id) ??
    variants.find((variant) => episodeIndex(variant, episodeID) >= 0);
  // Turns the index into the number shown: index 2 becomes episode 3, and 0 means not found, which
  // leaves the bare title.
  const episode = episodeIndex(item, episodeID) + 1;
  if (episode === 0) return shown;
  // A season that is missing, zero or not a whole number is left out, so the title names the
  // episode alone.
  const season = item?.seasonNumber ?? 0;
  const place =
    Number.isInteger(season) && season > 0
      ? tr(
          `第 ${season} 季 · 第 ${episode} 集`,
          `Season ${season} · Episode ${episode}`,
          `Temporada ${season} · Episódio ${episode}`,
        )
      : tr(`第 ${episode} 集`, `Episode ${episode}`, `Episódio ${episode}`);
  return `${place} · ${shown}`;
}

/** When something was watched, in the form that the device is set to. */
export function watchedAtText(watchedAt: string): string {
  return new Date(stamp(watchedAt)).toLocaleString(undefined, { dateStyle: "medium", timeStyle: "short" });
}

/**
 * An entry without an episode gets an empty data attribute, which the resume action reads as "no
 * particular episode". The line with the time to continue from appears only for positions above 1.
 */
function historyCard(item: HistoryItem): Markup {
  const time = formatPlayerTime(item.position);
  return html`<button type="button" class="link-card history-card" data-action="resume-history"
    data-id="${item.id}" data-episode="${item.episodeID ?? ""}">
    <span class="history-play" aria-hidden="true">▶</span>
    <span class="row-copy"><b>${historyDisplayTitle(item)}</b>
      <small>${kindLabel(item.kind)} · ${watchedAtText(item.watchedAt)}</small>
      ${
        item.position > 1 &&
        html`<small class="history-continue">${tr(`从 ${time} 继续观看`, `Continue from ${time}`, `Continuar de ${time}`)}</small>`
      }</span>
    <span class="entry-mark" aria-hidden="true">›</span>
  </button>`;
}

/** What was played during the last month. */
export function showHistory(): void {
  const since = Date.now() - LISTED_MS;
  // An entry without a time is listed too, as its age cannot be judged. The filter affects what is
  // shown; the history itself keeps older entries.
  const items = account.history.filter(({ watchedAt }) => !watchedAt || stamp(watchedAt) >= since);
  openModal(
    html`${pageHead(html`<h1>${tr("近一个月观看记录", "Last month", "Último mês")}</h1>`)}
      <div class="page-scroll"><div class="account-column history-list">${
        items.length > 0
          ? items.map(historyCard)
          : stateCard("clock", tr("暂无播放历史", "No watch history", "Nada no histórico"))
      }</div></div>`,
    "auth-sheet history-page",
  );
}

/** An open list belongs to the account that has left. */
export function updateOpenHistory(): void {
  if (modalPage()?.matches(".history-page")) showHistory();
}

/** Plays an entry from where it was left, also when the catalog no longer lists it. */
async function resumeHistory(itemID: string, episodeID: string): Promise<void> {
  // With an episode ID both IDs must match. Without one, the first entry of the item is taken,
  // whatever its episode.
  const entry = account.history.find(
    (item) => item.id === itemID && (!episodeID || item.episodeID === episodeID),
  );
  if (!entry) {
    showToast(
      tr(
        "该内容已经下架或暂时不可用。",
        "This content is no longer available.",
        "Este conteúdo não está mais disponível.",
        "Este conteúdo já não está disponível.",
      ),
    );
    return;
  }
  const series = mediaPort.findMediaSeries(itemID);
  const variants = variantsOf(series);
  // If the variant that was played is gone, the first one of the series takes its place; if the
  // series is gone as well, this stays undefined.
  const item = variants.find(({ id }) => id === itemID) ?? variants[0];
  // Keeps the entry's own IDs, even where the catalog lookup below settles on another variant or
  // episode.
  const resume = {
    itemID: entry.id,
    episodeID: entry.episodeID ?? "",
    position: entry.position,
    context: accountContext(),
  };
  closeModal();
  // An episode that was not found becomes index 0. For an item "film" that the catalog does not
  // know, the player is called with "film", 0, "film" and the resume data.
  const index = Math.max(0, episodeIndex(item, entry.episodeID));
  await playerPort.resumeEpisode(series?.id ?? itemID, index, item?.id ?? itemID, resume);
}

export const historyActions = {
  "show-history": showHistory,
  "resume-history": ({ dataset }: HTMLElement) => resumeHistory(dataset.id ?? "", dataset.episode ?? ""),
};
