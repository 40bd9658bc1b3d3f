import type { Area } from "./area";
import { installAreas, type Order, runMoment } from "./assembly";
import { loadRareFaces } from "./assets";
import { render } from "./frame";
import { inlineSource, install } from "./gestures/scroll-stop-guard";
import { tr } from "./i18n";
import { loadRest } from "./later";
import { installPassiveRender } from "./passive-render";
import { routeClick } from "./routing/click-router";
import { routeChange, routeCompositionEnd, routeInput, routeScroll } from "./routing/field-router";
import { handleSubmit } from "./routing/form-router";
import { veltranaNative } from "./routing/native-callbacks";
import { installTyping } from "./routing/typing";
import { shell } from "./state";
import { onStoreRefused } from "./storage";
import { showToast } from "./toast";

const ACCOUNT_CHECK_MS = 25_000;

function checkAccount(): void {
  if (shell.session && document.visibilityState === "visible") runMoment("accountCheck");
}

function listen(): void {
  document.addEventListener("submit", (event) => {
    event.preventDefault();
    handleSubmit(event.target as HTMLFormElement);
  });
  document.addEventListener("change", routeChange);
  document.addEventListener("input", routeInput);
  installTyping(routeCompositionEnd);
  document.addEventListener("keydown", (event) => runMoment("keyPressed", event));
  document.addEventListener("click", routeClick);
  window.addEventListener("pagehide", () => runMoment("hidden"));
  document.addEventListener("visibilitychange", () => {
    if (document.visibilityState === "hidden") runMoment("hidden");
    else checkAccount();
  });
  document.addEventListener("scroll", routeScroll, { capture: true, passive: true });
  setInterval(checkAccount, ACCOUNT_CHECK_MS);
}

function firstPicturePainted(): void {
  loadRareFaces();
  loadRest();
}

/** Puts the areas together and starts the page. From here on it runs on events alone. */
export function startApp(areas: readonly Area[], order: Order): void {
  // The native shell and the frames in the page call these by name.
  Object.assign(globalThis, {
    VeltranaNative: veltranaNative,
    VeltranaScrollStopGuard: { install, inlineSource },
  });
  // Before every other listener: a touch that only stops a fling is none of their business.
  install(document);
  installAreas(areas, order);
  onStoreRefused(() =>
    showToast(
      tr(
        "本机存储空间已满，新的更改在关闭应用后可能不会保留。",
        "This device's storage is full. New changes may be lost when you close the app.",
        "O armazenamento deste aparelho está cheio. Novas alterações podem se perder ao fechar o app.",
        "O armazenamento deste dispositivo está cheio. As novas alterações podem perder-se ao fechar a aplicação.",
      ),
    ),
  );
  listen();
  installPassiveRender(render);
  runMoment("starting");
  render();
  runMoment("started");
  // The frame after the next: by then the first picture is painted.
  requestAnimationFrame(() => requestAnimationFrame(firstPicturePainted));
}
