import type { Operations, Shell } from "./shell";

declare global {
  interface Window {
    /** Set by whoever can give the page a viewport of another shape, such as a test or a phone's frame around it. */
    turnScreen?: (landscape: boolean) => Promise<void>;
  }
}

/** Turns the screen between portrait and landscape. A browser's window can't: there the operation is missing. */
export function playerScreen({ answer }: Shell): Operations {
  const turn = window.turnScreen;
  if (!turn) return {};
  return {
    setVideoLandscape(landscape) {
      turn(landscape).then(() => answer("nativeOrientationChanged", landscape));
    },
  };
}
