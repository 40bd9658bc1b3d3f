import { NATIVE } from "../shell/native";

/**
 * The shell's player, or none when the page plays media itself. This is the one test for it: a shell that can't
 * start a video must not be asked to pause one.
 */
export const nativePlayer = NATIVE?.startNativeVideo ? NATIVE : undefined;

/** Times cross the bridge in whole milliseconds. */
export const toMilliseconds = (seconds: number): number => Math.max(0, Math.round(seconds * 1000));
