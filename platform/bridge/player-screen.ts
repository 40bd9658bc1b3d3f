import type { Operations, Shell } from "./shell";

declare global {
  interface Window {
    /** Set by whoever can give the page a viewport of another shape: a test, or the page around a phone's frame. */
    turnScreen?: (landscape: boolean) => Promise<void>;
  }
}

/** A phone's browser turns its screen only while it shows one page alone. */
async function lockOrientation(landscape: boolean): Promise<void> {
  const orientation = screen.orientation as ScreenOrientation & { lock(to: string): Promise<void> };
  if (landscape) {
    await document.documentElement.requestFullscreen();
    await orientation.lock("landscape");
  } else if (document.fullscreenElement) {
    orientation.unlock();
    await document.exitFullscreen();
  }
}

const isPhone = () => matchMedia("(pointer: coarse)").matches && "lock" in screen.orientation;

/** Turns the screen between portrait and landscape. A desktop window can't turn: there the operation is missing. */
export function playerScreen({ answer }: Shell): Operations {
  const turn = window.turnScreen ?? (isPhone() ? lockOrientation : undefined);
  if (!turn) return {};
  return {
    setVideoLandscape(landscape) {
      turn(landscape).then(
        () => answer("nativeOrientationChanged", landscape),
        () => answer("nativeOrientationChanged", innerWidth > innerHeight),
      );
    },
  };
}
