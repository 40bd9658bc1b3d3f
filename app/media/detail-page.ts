/*
 * Builds the detail page of a media series and puts it on the screen. `openMedia` settles series,
 * variant and level in that order, records them in `media.activeMediaPage`, and passes them as one
 * `DetailView` to the functions that return markup. `showPage` then either rebuilds a detail page
 * that is already open or opens a new modal. Since painted cover elements move between cards, pool
 * and page, the order of steps around a rebuild matters.
 */
import { MEDIA_LANGUAGES } from "../shared/constants";
import { trackAnalytics } from "../shell/analytics";
import { $, setMarkup } from "../shell/dom";
import { rememberFocus } from "../shell/focus";
import { html, type Markup } from "../shell/html";
import { pluralEnding, tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";
import { backButton, modalPage, openModal } from "../shell/modal";
import { shell } from "../shell/state";
import { stateCard } from "../shell/state-card";
import { showToast } from "../shell/toast";
import { mediaCoverBadgeHTML, mediaCoverHTML } from "./cards";
import { categoryParts } from "./categories";
import { installMediaDetailCoverHandoff, restoreMediaDetailCoverHandoff } from "./cover-handoff";
import { captureDecodedMediaCovers, restoreDecodedMediaCovers } from "./cover-pool";
import { DETAIL_COVER_EDGE } from "./cover-source";
import { choiceMenuHTML, type DetailView, levelChoices, seasonChoices } from "./detail-menus";
import { mediaEpisodeRowHTML } from "./episode-row";
import { mediaStarHTML } from "./favorite-stars";
import { mediaLanguageTitle, seasonTitle } from "./labels";
import { episodeCountOf, mediaLanguageForItem, mediaVariantsForLanguage } from "./languages";
import { findMediaSeries } from "./series";
import { media } from "./state";
import type { MediaItem } from "./types";
import { updateRequestButtonHTML } from "./update-requests";

/**
 * Parts that are false or empty drop out before joining, so a variant without a level or several
 * seasons shows just its languages and episode count. Languages follow the order of
 * `MEDIA_LANGUAGES`, not that of the variant.
 */
function metaLine(variant: MediaItem): string {
  const { seasonNumber: season } = variant;
  const count = episodeCountOf(variant);
  const s = pluralEnding(count);
  return [
    ...MEDIA_LANGUAGES.filter((language) => variant.mediaLanguages.includes(language)).map(
      mediaLanguageTitle,
    ),
    variant.level,
    variant.isMultiSeason && season !== undefined && seasonTitle(season),
    tr(`${count} 集`, `${count} episode${s}`, `${count} episódio${s}`),
  ]
    .filter(Boolean)
    .join(" · ");
}

/**
 * Depends on the same `ownerID` condition as the button in `header`; change both together, or the
 * button would open nothing.
 */
function moreMenu({ series, variant }: DetailView): Markup | false {
  if (!variant.ownerID) return false;
  return html`<div class="media-more-menu hidden">
    <button type="button" data-action="report-media" data-id="${variant.id}" data-series="${series.id}">${tr(
      "举报内容",
      "Report content",
      "Denunciar conteúdo",
    )}</button>
    <button type="button" class="danger" data-action="request-block-uploader" data-owner="${variant.ownerID}"
      data-name="${variant.uploaderName || "VELTRANA"}">${tr(
        "屏蔽上传者",
        "Block uploader",
        "Bloquear quem enviou",
      )}</button>
  </div>`;
}

function header(view: DetailView): Markup {
  const more = tr("更多", "More", "Mais");
  return html`<header class="page-head media-detail-nav">
    ${backButton()}<span class="media-detail-nav-space"></span>
    ${
      view.variant.ownerID &&
      html`<button type="button" class="icon-button" data-action="toggle-media-more" aria-label="${more}"
        aria-haspopup="true" aria-expanded="false">•••</button>`
    }
    ${moreMenu(view)}
  </header>`;
}

function primaryActions(view: DetailView): Markup {
  const { series, variant } = view;
  return html`<div class="media-primary-actions">
    <button type="button" class="button button-primary media-play-button" data-action="play-episode"
      data-media="${series.id}" data-variant="${variant.id}" data-index="0"
      ${!variant.episodes.length && "disabled"}>${svgIcon("play")}${tr("播放", "Play", "Reproduzir")}</button>
    ${choiceMenuHTML("level", tr("等级", "Level", "Nível"), levelChoices(view), series.id)}
    ${choiceMenuHTML("season", tr("季", "Season", "Temporada"), seasonChoices(view), series.id)}
    ${mediaStarHTML(series.id, variant.id)}
    ${updateRequestButtonHTML(variant)}
  </div>`;
}

/**
 * Compares whole parts of the stored Chinese category, never its translated label. "影视 · 电影"
 * contains the part "电影" and gets no episode list, while "影视 · 电影片段" keeps its list.
 */
function episodes({ series, variant }: DetailView): Markup | false {
  if (categoryParts(variant.category).includes("电影")) return false;
  return html`<section class="section">
    <h2>${tr("选集", "Episodes", "Episódios")}</h2>
    ${
      variant.episodes.length
        ? html`<div class="row-list">${variant.episodes.map((episode, index) =>
            mediaEpisodeRowHTML(series.id, variant, episode, index),
          )}</div>`
        : stateCard("episodeList", tr("暂无可播放单集", "No playable episodes", "Nenhum episódio disponível"))
    }
  </section>`;
}

/**
 * `coverURL` may come from another variant, so it is spread over the variant's own field for the
 * cover only; all other text stays that of the variant on show.
 */
function pageHTML(view: DetailView, coverURL: string | undefined): Markup {
  const { variant } = view;
  return html`${header(view)}
    <div class="page-scroll media-detail-scroll">
      <div class="media-detail-cover">
        ${mediaCoverHTML({ ...variant, coverURL }, DETAIL_COVER_EDGE, true)}${mediaCoverBadgeHTML(variant)}
      </div>
      <h1>${variant.title}</h1>
      <p class="media-detail-meta">${metaLine(variant)}</p>
      ${
        variant.uploaderName &&
        html`<p class="media-detail-uploader"><span aria-hidden="true">◉</span> ${tr(
          "上传者",
          "Uploaded by",
          "Enviado por",
          "Carregado por",
        )}${tr("：", ": ", ": ")}${variant.uploaderName}</p>`
      }
      ${primaryActions(view)}
      <section class="card media-summary">
        <h2>${tr("简介", "Summary", "Resumo")}</h2>
        <p>${variant.summary || tr("暂无简介", "No summary", "Sem resumo")}</p>
      </section>
      ${episodes(view)}
    </div>`;
}

/**
 * The same page with other content keeps its place: no new layer moves in, the list stands where it stood, and a
 * cover that stays the same stays painted.
 */
function replacePage(page: HTMLElement, content: Markup): void {
  // A picture borrowed from a card has to go home first, or the new markup would discard it
  // together with the old page.
  restoreMediaDetailCoverHandoff();
  // Scroll position, focus and painted covers can only be read from the old content, so all three
  // are taken before `setMarkup` and put back after it.
  const top = $(".media-detail-scroll", page)?.scrollTop ?? 0;
  const restoreFocus = rememberFocus(page);
  captureDecodedMediaCovers(page);
  setMarkup(page, content);
  restoreDecodedMediaCovers(page);
  $(".media-detail-scroll", page)?.scrollTo(0, top);
  // When the focused control has no counterpart in the new content, focus falls to the page
  // itself, without scrolling, which would undo the position just restored.
  if (restoreFocus && !restoreFocus()) page.focus({ preventScroll: true });
}

function showPage(content: Markup, coverURL: string | undefined): void {
  const open = modalPage();
  const page = open?.matches(".media-page") ? open : undefined;
  // Looked up before the rebuild, because afterwards the selector would find the new element and
  // say nothing about the old one.
  const cover = page && $(".media-detail-cover img", page);
  if (page) replacePage(page, content);
  else openModal(content, "media-page");
  // A newly opened page has no earlier cover, so the pressed card's picture is handed over. After
  // a rebuild that happens only if the old cover element is no longer in the document; one that
  // the pool put back is already painted.
  if (!cover?.isConnected) installMediaDetailCoverHandoff(modalPage(), coverURL);
}

/**
 * Must run before `openMedia` overwrites `media.activeMediaPage`, which still describes the
 * previous page here. The preferred level wins, then the one last shown for this same variant,
 * each only if the variant has it. With levels X and Y, preferred Z and remembered Y, the result
 * is Y; with nothing remembered it is X, the first. A variant without levels gives "".
 */
function chosenLevel(variant: MediaItem, seriesID: string, preferred: string | undefined): string {
  const last = media.activeMediaPage;
  const remembered = last?.seriesID === seriesID && last.variantID === variant.id ? last.level : "";
  return (
    [preferred, remembered].find((level) => level && variant.levels.includes(level)) ??
    variant.levels[0] ??
    ""
  );
}

/**
 * Opens the page of a series, by its own ID or that of a variant. The language context decides which variants it
 * offers: undefined offers all. When none is given at all, the filter of the home counts. False when there is
 * nothing to show; the learner is told.
 */
export function openMedia(
  mediaID: string,
  variantID?: string,
  preferredLevel?: string,
  ...context: [languageContext?: string]
): boolean {
  const series = findMediaSeries(mediaID);
  if (!series) {
    showToast(tr("找不到资源", "Resource not found", "Recurso não encontrado"));
    return false;
  }
  const onHome = shell.tab === "video" || shell.tab === "podcast";
  // The rest parameter tells an omitted argument from an explicit undefined. `openMedia(id, v, l,
  // undefined)` has a context of length 1 and offers all variants, even on the home;
  // `openMedia(id)` has length 0 and takes `media.mediaAccent` on the video and podcast tabs.
  const languageContext = context.length ? context[0] : onHome ? media.mediaAccent : undefined;
  const variants = mediaVariantsForLanguage(series, languageContext);
  // The search covers only variants of the language context, so a requested variant outside it
  // gives way to the one named by `mediaID`, or else to the first.
  const variant =
    variants.find((candidate) => candidate.id === variantID) ??
    variants.find((candidate) => candidate.id === mediaID) ??
    variants[0];
  // Leaves before any state is written, so a page that is already open and its `activeMediaPage`
  // still match.
  if (!variant) {
    showToast(
      tr(
        "这个专区暂时没有可用版本。",
        "No version is available in this language.",
        "Não há versão disponível neste idioma.",
      ),
    );
    return false;
  }
  trackAnalytics("content_open", variant.id, "media_card", { kind: variant.kind });

  const level = chosenLevel(variant, series.id, preferredLevel);
  media.activeMediaPage = {
    seriesID: series.id,
    variantID: variant.id,
    level,
    preferredMediaLanguage: mediaLanguageForItem(variant, languageContext),
    mediaLanguageContext: languageContext || undefined,
  };
  // The same address goes into the markup and the handoff, which finds the card's picture by
  // comparing cover addresses.
  const coverURL = variant.coverURL ?? variants.find((candidate) => candidate.coverURL)?.coverURL;
  showPage(pageHTML({ series, variants, variant, level }, coverURL), coverURL);
  return true;
}
