/*
 * Reads and writes the learner's playback and subtitle choices, which live both in storage and on
 * the session. The saved… functions supply starting values, the save… functions change session and
 * storage together, and the playerShows… functions answer from the session alone. Stored values
 * are checked against the allowed lists, so a damaged entry turns into a default.
 */
import { readStore, readText, storeQuietly, storeText } from "../shell/storage";
import { player } from "./state";
import type { PlayerPreferences, PlayerSession, SubtitleFontSize, SubtitleMode } from "./types";

const PREFERENCES = "veltrana.playerPreferences.v1";
const SUBTITLE_MODE = "veltrana.playerSubtitleMode";
const SUBTITLE_SIZE = "veltrana.playerSubtitleFontSize";

export const PLAYBACK_RATES = [0.5, 0.75, 1, 1.25, 1.5, 2] as const;
export const SUBTITLE_MODES = ["both", "hideChinese", "hidePortuguese", "hidden"] as const;
export const SUBTITLE_SIZES = ["small", "medium", "large"] as const;

/** The value when it is one of the allowed ones. */
function oneOf<T>(allowed: readonly T[], value: unknown): T | undefined {
  // Strict equality, so the text "1.5" does not match the number 1.5. That is why the stored rate
  // goes through Number first; a missing one becomes NaN, matches nothing and ends as 1.
  return allowed.find((candidate) => candidate === value);
}

export function savedPlayerPreferences(): PlayerPreferences {
  const stored = readStore<Partial<Record<keyof PlayerPreferences, unknown>>>(PREFERENCES, {});
  // The defaults differ: autoplay is on unless false was stored, looping is off unless true was
  // stored.
  return {
    autoplayNext: stored.autoplayNext !== false,
    loopEpisode: stored.loopEpisode === true,
    playbackRate: oneOf(PLAYBACK_RATES, Number(stored.playbackRate)) ?? 1,
  };
}

export function persistPlayerPreferences(session = player.session): void {
  if (!session) return;
  // A rate outside PLAYBACK_RATES, such as 1.1, is written as it is but reads back as 1.
  storeQuietly(PREFERENCES, {
    autoplayNext: session.autoplayNext !== false,
    loopEpisode: Boolean(session.loopEpisode),
    // The double speed of press-and-hold is a moment's, not a preference.
    playbackRate: session.heldRate ?? session.playbackRate,
  });
}

export const savedSubtitleMode = (): SubtitleMode => oneOf(SUBTITLE_MODES, readText(SUBTITLE_MODE)) ?? "both";

export const savedSubtitleSize = (): SubtitleFontSize =>
  oneOf(SUBTITLE_SIZES, readText(SUBTITLE_SIZE)) ?? "medium";

/** Takes a chosen mode into the session and keeps it for the next ones; false for an unknown one. */
export function saveSubtitleMode(session: PlayerSession, value = "both"): boolean {
  const mode = oneOf(SUBTITLE_MODES, value as SubtitleMode);
  // An unknown mode leaves both session and storage untouched.
  if (!mode) return false;
  session.subtitleMode = mode;
  storeText(SUBTITLE_MODE, mode);
  return true;
}

export function saveSubtitleSize(session: PlayerSession, value = "medium"): boolean {
  const size = oneOf(SUBTITLE_SIZES, value as SubtitleFontSize);
  if (!size) return false;
  session.subtitleFontSize = size;
  storeText(SUBTITLE_SIZE, size);
  return true;
}

export function playerSubtitleMode(session = player.session): SubtitleMode {
  // With no session, or no valid mode on it, both languages show.
  return oneOf(SUBTITLE_MODES, session?.subtitleMode) ?? "both";
}

export function playerShowsPortuguese(session = player.session): boolean {
  return !["hidePortuguese", "hidden"].includes(playerSubtitleMode(session));
}

export function playerShowsChinese(session = player.session): boolean {
  return !["hideChinese", "hidden"].includes(playerSubtitleMode(session));
}
