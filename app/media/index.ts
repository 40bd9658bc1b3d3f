/*
 * Connects the media library to the rest of the app. At import it fills the ports through which
 * other code refreshes the catalog and reaches account requests, and it tells the catalog refresh
 * how to show progress and results on the current tab. The exported table then maps tabs, button
 * actions, text fields and app moments to handlers. Filters and searches share the `media` state:
 * a handler writes its value there first and then asks for an update in place, so the screens are
 * drawn from state and not from the pressed button.
 */
import { mediaPort as accountMediaPort } from "../account/ports";
import { type Area, fieldRule } from "../shell/area";
import { mediaPort } from "../shell/connections";
import { $, closestElement } from "../shell/dom";
import { modalPage } from "../shell/modal";
import { schedulePassiveRender } from "../shell/passive-render";
import { connectPort } from "../shell/ports";
import { shell } from "../shell/state";
import { accountRequests, forgetAccountMedia } from "./account-requests";
import {
  catalogScreens,
  clearMediaCatalogRetry,
  isCatalogTab,
  refreshMedia,
  refreshMediaAfterWrite,
  scheduleNavigationMediaRefresh,
} from "./catalog-refresh";
import { ALL_VIDEOS, FILM_CATEGORY } from "./categories";
import { restoreMediaDetailCoverHandoff } from "./cover-handoff";
import { captureDecodedMediaCovers, restoreDecodedMediaCovers } from "./cover-pool";
import { closeMediaMenus, isMediaMenuOpen, toggleMediaMenu } from "./detail-menus";
import { openMedia } from "./detail-page";
import { updateMediaStars } from "./favorite-stars";
import { renderMediaHome } from "./home";
import { cancelMediaHomePaging, installMediaHomePaging } from "./home-paging";
import { clearMediaFilters, updateMediaCatalogInPlace, updateMediaFiltersInPlace } from "./home-update";
import { playerPort } from "./ports";
import {
  openGlobalSearch,
  openReaderWordSearch,
  searchGlobally,
  searchReaderWords,
  updateGlobalSearchResults,
} from "./search";
import { media } from "./state";
import { requestContentUpdate } from "./update-requests";

/**
 * Awaits the catalog refresh and drops whatever it resolves to, which gives the handlers below a
 * plain `Promise<void>`.
 */
const refresh = async (force: boolean): Promise<void> => {
  await refreshMedia(force);
};

// The frame forces a refresh after something was changed on the server.
connectPort(mediaPort, {
  // A forced call from outside takes the after-write path, whereas the refresh button and the tab
  // refreshes below call `refreshMedia(true)`.
  async refreshCatalog(force) {
    await (force ? refreshMediaAfterWrite() : refreshMedia());
  },
});
connectPort(accountMediaPort, accountRequests);

/**
 * The catalog tabs pass an updater that patches the page in place, the resources tab asks for a
 * passive render without one, and on other tabs nothing is scheduled.
 */
function showCatalog(): void {
  if (shell.tab === "resources") schedulePassiveRender();
  else if (isCatalogTab(shell.tab)) schedulePassiveRender(updateMediaCatalogInPlace);
}

connectPort(catalogScreens, {
  // Three things must hold together: a catalog tab is current, the document is in the foreground
  // and no modal page covers the tab.
  areVisible: () => isCatalogTab(shell.tab) && document.visibilityState === "visible" && !modalPage(),
  showLoading: showCatalog,
  // An open search lists the same catalog, so it follows too. The call returns at once when the
  // search results are not on the page.
  showResult: () => {
    showCatalog();
    updateGlobalSearchResults();
  },
});

/** A card of the home opens in the language that the home is filtered by; any other card offers all of them. */
function openCard(card: HTMLElement): void {
  // A card in the search results lies outside both containers, so it passes undefined even while
  // an accent filter is set.
  const onHome = card.closest("#media-filtered-results, #media-latest-carousel") !== null;
  openMedia(card.dataset.id ?? "", undefined, undefined, onHome ? media.mediaAccent : undefined);
}

/** An action of the filter buttons: an empty value means "all". */
function filter(choose: (value: string | undefined) => void): (button: HTMLElement) => void {
  // The choice is stored before the update, because the update takes no argument and has to find
  // the new value in `media`.
  return (button) => {
    choose(button.dataset.value || undefined);
    updateMediaFiltersInPlace();
  };
}

/** Fresh links are fetched before anything plays; the pressed button shows it where that takes time. */
async function playPressedEpisode(button: HTMLElement): Promise<void> {
  // Attributes are strings, so the index is converted below and an empty episode ID becomes
  // undefined, which makes the player go by index. For example, `data-index="2"` with no episode
  // asks for index 2.
  const { media: series = "", index = "0", variant = "", episode } = button.dataset;
  button.setAttribute("aria-busy", "true");
  try {
    await playerPort.playEpisode(series, Number(index), variant, episode || undefined);
  } finally {
    // Runs after a failure as well, so the button does not stay busy; the rejection still reaches
    // the caller.
    button.removeAttribute("aria-busy");
  }
}

/**
 * Some moments work as pairs and must be changed together: covers captured in `replacing` are put
 * back in `replaced`, and paging cancelled in `rendering` is installed again in `painted`.
 */
export const mediaArea: Area = {
  name: "media",
  tabs: { video: () => renderMediaHome("video"), podcast: () => renderMediaHome("podcast") },
  refreshes: {
    video: () => refresh(true),
    podcast: () => refresh(true),
    resources: () => refresh(true),
  },
  actions: {
    "refresh-media": () => refresh(true),
    "open-media": openCard,
    "select-media-variant": (choice) => {
      const { dataset } = choice;
      // The choice goes with its menu; the button that opened it stays.
      $("button", choice.closest(".media-menu") ?? choice)?.focus();
      // Carries the language context of the open page over to the chosen variant, so switching
      // level or season does not lose it.
      openMedia(dataset.series ?? "", dataset.id, dataset.level, media.activeMediaPage?.mediaLanguageContext);
    },
    "play-episode": playPressedEpisode,
    "request-content-update": (button) => requestContentUpdate(button as HTMLButtonElement),
    "global-search": openGlobalSearch,
    "reader-word-search": openReaderWordSearch,
    "toggle-media-more": (button) => toggleMediaMenu(button, ".media-more-menu"),
    "toggle-media-level-menu": (button) => toggleMediaMenu(button, ".media-level-popover"),
    "toggle-media-season-menu": (button) => toggleMediaMenu(button, ".media-season-popover"),
    "clear-media-filters": clearMediaFilters,
    "media-category": filter((value) => {
      // "All" is a category of its own for videos, so this handler never stores undefined, unlike
      // the podcast one.
      media.videoCategory = value ?? ALL_VIDEOS;
      // The subcategory belongs to films only. Kept here, it would narrow the list again as soon
      // as the learner came back to the film category.
      if (value !== FILM_CATEGORY) media.videoFilmSubcategory = undefined;
    }),
    "media-film-subcategory": filter((value) => {
      media.videoFilmSubcategory = value;
    }),
    "podcast-category": filter((value) => {
      media.podcastCategory = value;
    }),
    "media-accent": filter((value) => {
      media.mediaAccent = value;
    }),
    "media-level": filter((value) => {
      media.mediaLevel = value;
    }),
  },
  input: [
    fieldRule<HTMLInputElement>({
      match: "#media-search",
      // Storing the text is separate from updating the results. The two rules below have no
      // `keep`, since the functions they run store the text themselves.
      keep: (field) => {
        media.mediaSearch = field.value;
      },
      run: updateMediaFiltersInPlace,
    }),
    // An input method's half-written text is no query: these only learn the finished one.
    fieldRule<HTMLInputElement>({
      match: "#global-search-input",
      run: (field) => searchGlobally(field.value),
    }),
    fieldRule<HTMLInputElement>({
      match: "#reader-word-search-input",
      run: (field) => searchReaderWords(field.value),
    }),
  ],
  layers: { "media-menu": { isOpen: isMediaMenuOpen, close: closeMediaMenus } },
  moments: {
    started: { "media-catalog": () => refresh(false) },
    resumed: {
      "media-catalog": () => {
        // Coming back to the app asks for an unforced refresh, but not while the player is open,
        // when the catalog is left alone.
        if (!playerPort.isOpen()) refresh(false);
      },
    },
    accountChanged: { "media-catalog": forgetAccountMedia, "media-stars": updateMediaStars },
    learnerStateApplied: { "media-stars": updateMediaStars },
    hidden: { "media-catalog": () => clearMediaCatalogRetry() },
    tabLeaving: {
      "media-catalog": (next) => {
        // Moving between two catalog tabs keeps a pending retry, since the next tab needs the
        // catalog as well.
        if (!isCatalogTab(next)) clearMediaCatalogRetry();
      },
    },
    tabEntered: { "media-catalog": scheduleNavigationMediaRefresh },
    rendering: { "media-home": cancelMediaHomePaging },
    replacing: { "media-covers": captureDecodedMediaCovers },
    replaced: { "media-covers": restoreDecodedMediaCovers },
    painted: { "media-home": installMediaHomePaging },
    clicking: {
      "media-menus": (event) => {
        // A click inside a menu or on its "more" button is left to that element's own action;
        // closing here too would work against the toggle.
        if (!closestElement(event.target, ".media-menu, [data-action='toggle-media-more']"))
          closeMediaMenus();
      },
    },
    pageOpening: { "detail-cover": restoreMediaDetailCoverHandoff },
    pageClosing: { "detail-cover": restoreMediaDetailCoverHandoff },
  },
};
