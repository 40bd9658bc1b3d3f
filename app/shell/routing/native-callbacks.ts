/*
 * Builds the one object whose methods the native shell calls on the page. Most of its calls pass
 * through a forwarder, which looks up the callback of the same name among those the areas have put
 * into the assembly. API resolving, incoming links and Back go straight to functions of the shell,
 * and two lifecycle calls become moments instead.
 */
import { resolveApi } from "../api";
import type { NativeCallbacks } from "../area";
import { assembly, runMoment } from "../assembly";
import { handleIncomingURL } from "./incoming-url";
import { systemBack } from "./system-back";

/**
 * Leaves out the five callbacks that the object below fills itself, so passing one of those names
 * to `forward` is a compile error.
 */
type AreaCallbacks = Omit<
  NativeCallbacks,
  "resolveApi" | "handleIncomingURL" | "appResumed" | "nativePlayerSuspended" | "systemBack"
>;

/** Hands a call on to the area that serves it; before that area exists, the call does nothing. */
function forward<K extends keyof AreaCallbacks>(name: K): AreaCallbacks[K] {
  return ((...given: unknown[]) => {
    // Looked up at each call, because the object is built as this module loads, before `startApp`
    // has installed the areas.
    const serve = assembly().native[name] as ((...given: unknown[]) => void) | undefined;
    // The area's result is dropped here, so a callback that must answer the shell, as `systemBack`
    // does, can't be forwarded this way.
    serve?.(...given);
  }) as AreaCallbacks[K];
}

/** The object through which the native shell calls the page. */
export const veltranaNative: NativeCallbacks = {
  initializeOfflineVideoCache: forward("initializeOfflineVideoCache"),
  offlineVideoChanged: forward("offlineVideoChanged"),
  initializeAppUpdater: forward("initializeAppUpdater"),
  appUpdateState: forward("appUpdateState"),
  resolveApi,
  googleResult: forward("googleResult"),
  handleIncomingURL,
  appResumed: () => runMoment("resumed"),
  nativeWordVideoClipProgress: forward("nativeWordVideoClipProgress"),
  nativeWordVideoClipError: forward("nativeWordVideoClipError"),
  nativeSentenceAudioProgress: forward("nativeSentenceAudioProgress"),
  nativeSentenceAudioError: forward("nativeSentenceAudioError"),
  nativePlayerReady: forward("nativePlayerReady"),
  nativePlayerProgress: forward("nativePlayerProgress"),
  nativeSubtitleCueChanged: forward("nativeSubtitleCueChanged"),
  nativeVideoSizeChanged: forward("nativeVideoSizeChanged"),
  nativeAudioTrackChanged: forward("nativeAudioTrackChanged"),
  nativeAudioTrackError: forward("nativeAudioTrackError"),
  nativePlayerError: forward("nativePlayerError"),
  nativePlayerEnded: forward("nativePlayerEnded"),
  nativePlayerSuspended: () => runMoment("playerSuspended"),
  nativeOrientationChanged: forward("nativeOrientationChanged"),
  systemBack,
};
