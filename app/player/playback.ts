import type { MediaLanguage } from "../shared/constants";
import { $ } from "../shell/dom";
import { nativePlayer, toMilliseconds } from "./native-player";
import { player } from "./state";
import type { PlayerSession } from "./types";

/** What plays the media: the shell's player, or an element of the page where there is no shell. */

export const PAGE_PLAYER_ID = "web-fallback-player";

export const pagePlayer = (): HTMLMediaElement | undefined => $<HTMLMediaElement>(`#${PAGE_PLAYER_ID}`);

export function playerIsPlaying(): boolean {
  if (nativePlayer) return player.session?.isPlaying ?? false;
  const element = pagePlayer();
  return element !== undefined && !element.paused;
}

export function playerPosition(): number {
  if (nativePlayer) return Math.max(0, player.session?.currentTime ?? 0);
  return pagePlayer()?.currentTime ?? 0;
}

/** The duration that the page's own element knows; the shell reports its player's. */
export function playerDuration(): number {
  const duration = pagePlayer()?.duration ?? 0;
  return Number.isFinite(duration) ? duration : 0;
}

/** A browser may refuse to play without a fresh touch; the element then stays paused and shows it. */
function playElement(element: HTMLMediaElement | undefined): void {
  element?.play().catch(() => {});
}

export function playMedia(): void {
  nativePlayer?.nativeVideoPlay?.();
  playElement(pagePlayer());
}

export function pauseMedia(): void {
  nativePlayer?.nativeVideoPause?.();
  pagePlayer()?.pause();
}

export function moveMedia(seconds: number, thenPlay: boolean): void {
  if (thenPlay && nativePlayer?.nativeVideoSeekAndPlay) {
    nativePlayer.nativeVideoSeekAndPlay(toMilliseconds(seconds));
  } else if (nativePlayer) {
    nativePlayer.nativeVideoSeek?.(toMilliseconds(seconds));
  } else {
    const element = pagePlayer();
    if (!element) return;
    element.currentTime = seconds;
    // An element that is told to play at its end begins anew.
    if (!thenPlay) element.pause();
    else if (element.paused) playElement(element);
  }
}

export function setMediaRate(rate: number): void {
  nativePlayer?.nativeVideoSetSpeed?.(rate);
  const element = pagePlayer();
  if (element) element.playbackRate = rate;
}

export function setMediaMuted(muted: boolean): void {
  nativePlayer?.nativeVideoSetMuted?.(muted);
  const element = pagePlayer();
  if (element) element.muted = muted;
}

/** Some browsers know the audio tracks of a file; the others play its first one. */
interface PageAudioTracks extends ArrayLike<{ enabled: boolean; language: string; label: string }> {}

const pageAudioTracks = () =>
  Array.from((pagePlayer() as { audioTracks?: PageAudioTracks } | undefined)?.audioTracks ?? []);

/** Files name one language for both varieties of Portuguese; there the track's own name tells them apart. */
const trackLanguages: Record<MediaLanguage, RegExp> = {
  BR: /pt-br|bra[sz]il/i,
  PT: /pt-pt|portugal/i,
  EN: /^en/i,
  ES: /^(es|spa)/i,
};

/** Reads the tracks of the loaded file and plays the one chosen before, else the one in the session's language. */
export function choosePageAudioTrack(session: PlayerSession): void {
  const tracks = pageAudioTracks();
  const inLanguage = trackLanguages[session.preferredMediaLanguage];
  const track =
    tracks[session.selectedAudioTrack] ??
    tracks.find(({ language, label }) => inLanguage.test(`${language} ${label}`)) ??
    tracks.find(({ enabled }) => enabled);
  session.audioTracks = tracks.map(({ language }, index) => ({ index, language, number: index + 1 }));
  session.selectedAudioTrack = track ? tracks.indexOf(track) : -1;
  if (track) selectMediaTrack(session.selectedAudioTrack);
}

export function selectMediaTrack(index: number): void {
  nativePlayer?.nativeVideoSelectAudioTrack?.(index);
  for (const [place, track] of pageAudioTracks().entries()) track.enabled = place === index;
}

/** Lets go of the page's element and of what it has loaded. */
export function releasePagePlayer(): void {
  const element = pagePlayer();
  if (!element) return;
  element.pause();
  element.removeAttribute("src");
  element.load();
}
