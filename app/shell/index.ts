import { trackAnalytics } from "./analytics";
import type { Area } from "./area";
import { runMoment } from "./assembly";
import { wordEntryPort } from "./connections";
import { render } from "./frame";
import { LANGUAGES, legalLanguage } from "./i18n";
import { closeModal, modalPage } from "./modal";
import { openOutside } from "./native";
import { API_BASE } from "./settings";
import { shell } from "./state";
import { storeText } from "./storage";

function setLanguage(value: string): void {
  if (!LANGUAGES.some((language) => language.value === value)) return;
  shell.language = value;
  storeText("veltrana.language", value);
  render();
}

/** What the frame itself offers. */
export const shellArea: Area = {
  name: "shell",
  actions: {
    "render-tab": render,
    "backdrop-close": (backdrop, event) => {
      if (event.target === backdrop) closeModal();
    },
    "close-modal": (button) => {
      if (button.closest(".word-entry-full-editor") && wordEntryPort.closeEditor()) return;
      closeModal();
    },
    "set-language": (button) => setLanguage(button.dataset.value ?? ""),
    "open-external": (button) => openOutside(button.dataset.url ?? ""),
    "open-legal": (button) =>
      openOutside(
        `${API_BASE}${button.dataset.page === "terms" ? "terms" : "privacy"}?lang=${legalLanguage()}`,
      ),
  },
  layers: {
    "modal-page": { isOpen: () => modalPage() !== undefined, close: closeModal },
  },
  moments: {
    started: {
      analytics: () => {
        trackAnalytics("app_open", undefined, "app_launch");
        trackAnalytics("tab_view", undefined, shell.tab);
      },
    },
    resumed: {
      "account-check": () => {
        if (shell.session) runMoment("accountCheck");
      },
      analytics: () => trackAnalytics("app_open", undefined, "app_resume"),
    },
  },
};
