/**
 * The operations that the native shell offers the page. Calls are synchronous; answers come later through
 * `VeltranaNative`. Older shells lack some operations, so each is tested where it is called:
 * `NATIVE?.speak?.(text, locale)`.
 */
export interface AndroidBridge {
  apiRequest?(requestId: string, path: string, method: string, bodyJSON: string, auth: boolean): void;
  readAssetText?(path: string): string;
  secureSet?(slot: "access-token", text: string): void;
  secureGet?(slot: "access-token"): string;
  startGoogleSignIn?(): void;
  signOutGoogle?(): void;
  deviceId?(): string;
  openExternal?(url: string): void;
  copyText?(text: string): void;
  speak?(text: string, locale: string): void;
  stopSpeech?(): void;

  coverImageURL?(url: string): string;
  coverThumbnailURL?(url: string, edge: number): string;
  clearCoverImageCache?(): void;

  appUpdateCommand?(capability: string, command: AppUpdateCommand): void;

  setNativeVideoPreferredLanguage?(code: string): void;
  startNativeVideo?(
    streamURL: string,
    subtitleURL: string,
    title: string,
    collectionTitle: string,
    isAudio: boolean,
    left: number,
    top: number,
    width: number,
    height: number,
    viewportWidth: number,
    startMs: number,
  ): void;
  stopNativeVideo?(): void;
  nativeVideoPlay?(): void;
  nativeVideoPause?(): void;
  nativeVideoSeek?(positionMs: number): void;
  nativeVideoSeekAndPlay?(positionMs: number): void;
  nativeVideoSetSpeed?(rate: number): void;
  nativeVideoSetMuted?(muted: boolean): void;
  nativeVideoSelectAudioTrack?(index: number): void;
  nativeVideoSetSentenceLoop?(startMs: number, endMs: number): void;
  updateNativeVideoFrame?(
    left: number,
    top: number,
    width: number,
    height: number,
    viewportWidth: number,
  ): void;
  setVideoLandscape?(landscape: boolean): void;

  startSentenceAudioClip?(
    token: string,
    url: string,
    title: string,
    startMs: number,
    endMs: number,
    audioTrackIndex: number,
  ): void;
  pauseSentenceAudioClip?(token: string): void;
  resumeSentenceAudioClip?(token: string): void;
  stopSentenceAudioClip?(token: string): void;
}

export type AppUpdateCommand = "state" | "check" | "download" | "cancel" | "install";

/** The native shell's bridge, or none in a plain browser. */
export const NATIVE: AndroidBridge | undefined = (globalThis as { AndroidBridge?: AndroidBridge })
  .AndroidBridge;

/** Opens an address outside the app. */
export function openOutside(url: string): void {
  if (NATIVE?.openExternal) NATIVE.openExternal(url);
  else window.open(url, "_blank", "noopener");
}
