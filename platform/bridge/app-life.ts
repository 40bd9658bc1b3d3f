import type { Shell } from "./shell";

interface BackKey {
  VeltranaNative?: { systemBack?: () => boolean };
}

/** What the shell reports by itself: the return to the app, its Back key and addresses opened for it. */
export function watchAppLife({ answer }: Shell): void {
  document.addEventListener("visibilitychange", () => {
    if (document.visibilityState === "visible") answer("appResumed");
  });

  // The browser's Back button is the Back key: one entry lies in wait to catch it.
  const wait = () => history.pushState("back-key", "");
  window.addEventListener("load", () => {
    if (history.state !== "back-key") wait();
  });
  window.addEventListener("popstate", () => {
    if ((window as BackKey).VeltranaNative?.systemBack?.()) wait();
    else history.back();
  });

  // Pages outside the app have no "veltrana:" scheme here; those of this server post the address instead.
  new BroadcastChannel("veltrana-incoming-url").addEventListener("message", ({ data }) =>
    answer("handleIncomingURL", String(data)),
  );
}
