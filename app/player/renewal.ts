/*
 * Fetches a new selection for a running session and writes a received one back into it; the two
 * steps are separate, so the caller decides what to do when none comes.
 */
import { mediaEpisodeForLanguage } from "../media/subtitle-choice";
import type { PlaybackSelection } from "../media/types";
import { refreshPlaybackSelection } from "./playback-access";
import { reviewPort } from "./ports";
import type { PlayerSession } from "./types";

/** Fresh links for what a session plays. A preview gets them from the review center. */
export async function renewSelection(session: PlayerSession): Promise<PlaybackSelection | undefined> {
  const { item, episode, seriesID, reviewResourceID } = session;
  // May be undefined, in which case there is nothing to take.
  if (session.reviewPreview) return reviewPort.selection(reviewResourceID || item.id, episode.id);
  return refreshPlaybackSelection(item.id, seriesID, 0, episode.id);
}

export function takeSelection(session: PlayerSession, { item, episode }: PlaybackSelection): void {
  session.item = item;
  // The new episode is fitted to the session's preferred language again, so a renewal keeps that
  // choice.
  session.episode = mediaEpisodeForLanguage(episode, item, session.preferredMediaLanguage);
}
