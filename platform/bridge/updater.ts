import type { Operations, Shell } from "./shell";

const MEGABYTE = 1_048_576;
const installed = { currentVersionCode: 41, currentVersionName: "1.4.0" };
/** The version on offer. */
export const release = {
  enabled: true,
  versionCode: 42,
  versionName: "1.5.0",
  sizeBytes: 24 * MEGABYTE,
  notes: {
    chinese: "字幕更清楚，查词更快。",
    english: "Clearer subtitles and faster lookups.",
    portugueseBR: "Legendas mais claras e consultas mais rápidas.",
    portuguesePT: "Legendas mais claras e consultas mais rápidas.",
  },
};

/**
 * The shell's updater with one newer version to offer. It walks through every state that a learner may meet:
 * check, download, the system's permission, and its installer, which a browser can only pretend to open.
 */
export function updater({ answer }: Shell): Operations {
  const capability = crypto.randomUUID();
  let state: Record<string, unknown> = { status: "idle", ...installed, canInstall: false };
  let timer: ReturnType<typeof setInterval> | undefined;

  function become(change: Record<string, unknown>): void {
    state = { ...state, errorCode: "", ...change };
    answer("appUpdateState", state);
  }

  function download(): void {
    let downloadedBytes = 0;
    clearInterval(timer);
    timer = setInterval(() => {
      downloadedBytes += MEGABYTE;
      if (downloadedBytes < release.sizeBytes) become({ status: "downloading", downloadedBytes });
      else {
        clearInterval(timer);
        become({ status: "ready", downloadedBytes });
      }
    }, 150);
    become({ status: "downloading", downloadedBytes, totalBytes: release.sizeBytes });
  }

  const commands = {
    state: () =>
      // Coming back from the system's settings, the learner has allowed the installation.
      become(state.status === "permission" ? { status: "ready", canInstall: true } : {}),
    check() {
      become({ status: "checking" });
      setTimeout(() => become({ status: "available", release }), 600);
    },
    download,
    cancel() {
      clearInterval(timer);
      become({ status: "available", errorCode: "CANCELLED", downloadedBytes: 0 });
    },
    install: () => become({ status: state.canInstall ? "installing" : "permission" }),
  };

  window.addEventListener("load", () => answer("initializeAppUpdater", capability, state));
  return {
    appUpdateCommand(given, command) {
      if (given === capability) commands[command]();
    },
  };
}
