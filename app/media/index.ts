import { type Area, fieldRule } from "../shell/area";
import { mediaPort } from "../shell/connections";
import { modalPage } from "../shell/modal";
import { schedulePassiveRender } from "../shell/passive-render";
import { connectPort } from "../shell/ports";
import { shell } from "../shell/state";
import {
  catalogScreens,
  clearMediaCatalogRetry,
  isCatalogTab,
  refreshMedia,
  scheduleNavigationMediaRefresh,
} from "./catalog-refresh";
import { ALL_VIDEOS, FILM_CATEGORY } from "./categories";
import { restoreMediaDetailCoverHandoff } from "./cover-handoff";
import { captureDecodedMediaCovers, restoreDecodedMediaCovers } from "./cover-pool";
import { renderMediaHome } from "./home";
import { cancelMediaHomePaging, installMediaHomePaging } from "./home-paging";
import { updateMediaCatalogInPlace, updateMediaFiltersInPlace } from "./home-update";
import { playerPort } from "./ports";
import { media } from "./state";

const refresh = async (force: boolean): Promise<void> => {
  await refreshMedia(force);
};

connectPort(mediaPort, { refreshCatalog: refresh });

function showCatalog(): void {
  if (shell.tab === "resources") schedulePassiveRender();
  else if (isCatalogTab(shell.tab)) schedulePassiveRender(updateMediaCatalogInPlace);
}

connectPort(catalogScreens, {
  areVisible: () => isCatalogTab(shell.tab) && document.visibilityState === "visible" && !modalPage(),
  showLoading: showCatalog,
  showResult: showCatalog,
});

/** An action of the filter buttons: an empty value means "all". */
function filter(choose: (value: string | undefined) => void): (button: HTMLElement) => void {
  return (button) => {
    choose(button.dataset.value || undefined);
    updateMediaFiltersInPlace();
  };
}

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
    "media-category": filter((value) => {
      media.videoCategory = value ?? ALL_VIDEOS;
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
      keep: (field) => {
        media.mediaSearch = field.value;
      },
      run: updateMediaFiltersInPlace,
    }),
  ],
  moments: {
    started: { "media-catalog": () => refresh(false) },
    resumed: {
      "media-catalog": () => {
        if (!playerPort.isOpen()) refresh(false);
      },
    },
    hidden: { "media-catalog": () => clearMediaCatalogRetry() },
    tabLeaving: {
      "media-catalog": (next) => {
        if (!isCatalogTab(next)) clearMediaCatalogRetry();
      },
    },
    tabEntered: { "media-catalog": scheduleNavigationMediaRefresh },
    rendering: { "media-home": cancelMediaHomePaging },
    replacing: { "media-covers": captureDecodedMediaCovers },
    replaced: { "media-covers": restoreDecodedMediaCovers },
    painted: { "media-home": installMediaHomePaging },
    pageOpening: { "detail-cover": restoreMediaDetailCoverHandoff },
    pageClosing: { "detail-cover": restoreMediaDetailCoverHandoff },
  },
};
