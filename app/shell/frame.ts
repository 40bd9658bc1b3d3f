import { assembly, runMoment } from "./assembly";
import { wordsPort } from "./connections";
import { $, $$, setMarkup } from "./dom";
import { captureHorizontalFilterPositions, restoreHorizontalFilterPositions } from "./filter-rows";
import { rememberFocus } from "./focus";
import { html, type Markup } from "./html";
import { pageLanguage, tkey, tr } from "./i18n";
import { brandHeader } from "./modal";
import { cancelPassivePageRender } from "./passive-render";
import { reportProblem } from "./problems";
import { shell, TABS } from "./state";
import { retryButton } from "./state-card";

/** Marks the active tab and writes the navigation's labels and the page's language. */
function navUpdate(): void {
  for (const button of $$("#bottom-nav [data-tab]")) {
    const isCurrent = button.dataset.tab === shell.tab;
    button.classList.toggle("active", isCurrent);
    if (isCurrent) button.setAttribute("aria-current", "page");
    else button.removeAttribute("aria-current");
  }
  for (const element of $$("[data-i18n]")) element.textContent = tkey(element.dataset.i18n ?? "");
  document.documentElement.lang = pageLanguage();
}

/** Which page the tab shows. Its rows of chips are as wide as its language makes them. */
function pageScope(...language: string[]): string {
  const words = shell.tab === "words" ? wordsPort.pageScope() : ["", "", ""];
  return JSON.stringify([shell.tab, ...language, ...words]);
}

function messageCard(title: string, text: string, retry: boolean): Markup {
  return html`<div class="state-card" role="status">
    <h2>${title}</h2><p>${text}</p>
    ${retry && retryButton("render-tab")}
  </div>`;
}

function tabMarkup(): Markup {
  const known = TABS.find((tab) => tab === shell.tab) ?? "profile";
  const renderer = assembly().tabs.get(known);
  if (!renderer) {
    return html`${brandHeader(tkey(known))}${messageCard(
      tr("这里还没有内容", "Nothing here yet", "Ainda não há nada aqui"),
      tr(
        "这一部分正在准备中。先去看看视频或播客吧。",
        "This part is being prepared. Have a look at the videos or podcasts meanwhile.",
        "Esta parte está sendo preparada. Enquanto isso, veja os vídeos ou os podcasts.",
        "Esta parte está a ser preparada. Entretanto, veja os vídeos ou os podcasts.",
      ),
      false,
    )}`;
  }
  try {
    return renderer();
  } catch (error) {
    reportProblem(error);
    return html`${brandHeader(tkey(known))}${messageCard(
      tr("页面没有打开", "This page did not open", "Esta página não abriu"),
      tr(
        "出了点问题，你的数据没有丢失。请再试一次。",
        "Something went wrong. Nothing of yours is lost. Please try again.",
        "Algo deu errado. Nada seu se perdeu. Tente novamente.",
        "Algo correu mal. Nada do que é seu se perdeu. Tente novamente.",
      ),
      true,
    )}`;
  }
}

let shownPage = "";

/** Rebuilds the current tab. Modal pages above it stay open, and a page that is only drawn again keeps its place. */
export function render(): void {
  const page = $("#app");
  if (!page) return;
  runMoment("rendering");
  cancelPassivePageRender();
  navUpdate();
  captureHorizontalFilterPositions(page);
  const isSamePage = shownPage === pageScope();
  shownPage = pageScope();
  // Asking for the place lays the old page out, which only a page that keeps it is worth.
  const top = isSamePage ? window.scrollY : 0;
  const restoreFocus = rememberFocus(page);
  runMoment("replacing", page);
  setMarkup(page, tabMarkup());
  runMoment("replaced", page);
  restoreHorizontalFilterPositions(page, pageScope(shell.language));
  if (isSamePage) {
    if (window.scrollY !== top) window.scrollTo({ top, behavior: "instant" });
    restoreFocus?.();
  }
  requestAnimationFrame(() => runMoment("painted", page));
}
