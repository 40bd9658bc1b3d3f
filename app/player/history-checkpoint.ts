import { normalizedAccountEmail } from "../account/account-keys";
import { persistLocalAccountState } from "../account/account-state";
import { scheduleAccountStateUpload } from "../account/account-upload";
import { HISTORY_LIMIT, type HistoryItem } from "../account/document";
import { account } from "../account/state";
import { accountGeneration } from "../shell/account-context";
import { attempt } from "../shell/problems";
import { shell } from "../shell/state";
import { player } from "./state";
import type { PlayerSession } from "./types";

const CHECKPOINT_EVERY_MS = 5000;

/** A late report of a session that another account began must not land in this account's history. */
function belongsToAccount(session: PlayerSession): boolean {
  return (
    session.historyAccountGeneration === accountGeneration() &&
    session.historyAccountEmail === normalizedAccountEmail(shell.session?.email)
  );
}

function historyEntry({ item, episode, currentTime, duration }: PlayerSession, now: number): HistoryItem {
  const position = Math.max(0, currentTime);
  return {
    id: item.id,
    title: item.title,
    kind: item.kind,
    episodeID: episode.id,
    position,
    duration,
    progress: duration > 0 ? Math.min(1, position / duration) : 0,
    watchedAt: new Date(now).toISOString(),
  };
}

/**
 * Keeps the place of the playing episode: at most every five seconds, at once when forced, and never for an
 * episode that hasn't played.
 */
export function checkpointPlayerHistory(session: PlayerSession | undefined, force = false): void {
  if (!session || session !== player.session) return;
  if (session.isPlaying) session.historyStarted = true;
  if (session.reviewPreview || !belongsToAccount(session)) return;
  const now = Date.now();
  if (!session.historyStarted || (!force && now - session.historyLastSavedAt < CHECKPOINT_EVERY_MS)) return;

  const entry = historyEntry(session, now);
  const others = account.history.filter(({ id }) => id !== entry.id);
  account.history = [entry, ...others].slice(0, HISTORY_LIMIT);
  session.historyLastSavedAt = now;
  // A full store must not keep the player from stopping; the entry stays in memory and goes to the server.
  attempt(persistLocalAccountState);
  scheduleAccountStateUpload(force ? 250 : 1600);
}
