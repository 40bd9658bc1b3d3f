import { watchAppLife } from "./app-life";
import { device } from "./device";
import { google } from "./google";
import { packagedFiles } from "./packaged-files";
import { videoPlayer } from "./player";
import { playerScreen } from "./player-screen";
import { secureStorage } from "./secure-storage";
import { type BridgeFaults, type BridgeHandle, createShell, type Operations } from "./shell";
import { transport } from "./transport";
import { updater } from "./updater";

/**
 * The native shell's bridge for a browser. The local server loads it before the page's own script; it is no
 * part of the page. Frames inside the page get no bridge.
 */
declare global {
  interface Window {
    AndroidBridge?: Operations;
    __bridge?: BridgeHandle;
    __bridgeFaults?: BridgeFaults;
    veltranaSettings?: Record<string, string>;
  }
}

if (window === window.top) {
  const { shell, registerOperations, bridge, handle } = createShell(new URL("/", location.href).href);

  registerOperations(transport(shell));
  registerOperations(secureStorage());
  registerOperations(device());
  registerOperations(google(shell));
  registerOperations(packagedFiles());
  registerOperations(updater(shell));
  registerOperations(videoPlayer(shell));
  registerOperations(playerScreen(shell));
  watchAppLife(shell);

  const { without = [], broken = [], held = [] } = window.__bridgeFaults ?? {};
  handle.remove(...without);
  handle.break(...broken);
  handle.hold(...held);

  window.veltranaSettings = { ...window.veltranaSettings, assetOrigin: location.origin };
  window.AndroidBridge = bridge;
  window.__bridge = handle;
}
