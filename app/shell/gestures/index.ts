/*
 * Ties the pull, carousel and sheet gestures to the frame's moments. Elements are rebuilt while
 * the app runs, so carousels are equipped after each painting and sheets after each change of the
 * modal layer.
 */
import type { Area } from "../area";
import { $ } from "../dom";
import { modalPage } from "../modal";
import { shell } from "../state";
import { installCarouselPaging } from "./carousel-paging";
import {
  clearPullRefreshForNavigation,
  installAppPullToRefresh,
  pullPageRebuilt,
  updatePullRefreshAvailability,
} from "./pull-refresh";
import { installBottomSheetGesture } from "./sheet-drag";

/** What the touch gestures of the tab's page contribute. */
export const gesturesArea: Area = {
  name: "gestures",
  moments: {
    starting: { "pull-refresh": installAppPullToRefresh },
    tabLeaving: {
      "pull-refresh": (next) => {
        // Pressing the tab already shown leaves the pull state alone.
        if (next !== shell.tab) clearPullRefreshForNavigation();
      },
    },
    painted: { "pull-refresh": pullPageRebuilt, carousels: installCarouselPaging },
    pageChanged: {
      "pull-refresh": updatePullRefreshAvailability,
      "sheet-drag": () => {
        // The moment also follows the closing of the layer, when there may be no sheet.
        const sheet = modalPage();
        if (sheet && $(".sheet-drag-handle", sheet)) installBottomSheetGesture(sheet);
      },
    },
  },
};
