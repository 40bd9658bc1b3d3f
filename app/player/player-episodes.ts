/*
 * Connects the episode panel with the running session. Opening it takes a snapshot of the account
 * and the orientation, and the panel counts as current only while both still hold and the session
 * is the player's own. A chosen row becomes a new start with the session's present settings and,
 * if the history has one, the position where that episode was left. The session holds the open
 * panel, and every later action reaches it through that reference.
 */
import { account } from "../account/state";
import { remoteCoverThumbnailImageSrc } from "../media/cover-source";
import { accountContext, currentAccountContext } from "../shell/account-context";
import { $ } from "../shell/dom";
import { tr } from "../shell/i18n";
import { keepPlayerControls, schedulePlayerControlsHide } from "./chrome";
import { type EpisodePickerRow, episodeKey, playerEpisodePickerGroups } from "./episode-groups";
import { closePlayerSettings } from "./overlays";
import { playEpisode } from "./play-episode";
import { create, type PickerLabels } from "./player-episode-picker";
import { reviewPort } from "./ports";
import { player } from "./state";
import type { PlayEpisodeOptions, PlayerSession } from "./types";

const THUMBNAIL_EDGE = 320;

const labels = (): PickerLabels => ({
  title: (count) => tr(`选集（共${count}集）`, `Episodes (${count})`, `Episódios (${count})`),
  close: tr("关闭选集", "Close episodes", "Fechar episódios"),
  current: tr("当前", "Playing", "Atual"),
  ascending: tr("正序", "Ascending", "Crescente"),
  descending: tr("倒序", "Descending", "Decrescente"),
  seasons: tr("季", "Seasons", "Temporadas"),
});

/** The small form of a cover. The picker takes addresses of the page's own server without their origin. */
function playerEpisodePickerCoverURL(url: string): string {
  const thumbnail = remoteCoverThumbnailImageSrc(url, THUMBNAIL_EDGE);
  const home = `${location.origin}/`;
  return thumbnail.startsWith(home) ? thumbnail.slice(home.length - 1) : thumbnail;
}

export function closePlayerEpisodePicker(restoreFocus = true): void {
  player.session?.episodePicker?.destroy(restoreFocus);
}

function openPlayerEpisodePicker(): void {
  const session = player.session;
  const page = $(".player-page");
  // Not opened over a word peek or during a turn of the screen; a pending turn would make the
  // panel out of date at once.
  if (!session || !page || session.wordPeekOpen || session.pendingLandscape !== undefined) return;
  // The same button closes an open panel.
  if (session.episodePicker) {
    closePlayerEpisodePicker();
    return;
  }
  closePlayerSettings();
  const context = accountContext();
  // Copied now, so that `isCurrent` can compare it with the session's later value.
  const { landscape } = session;
  keepPlayerControls();
  session.episodePicker = create({
    root: page,
    groups: playerEpisodePickerGroups(session, playerEpisodePickerCoverURL),
    activeGroupID: session.variantID,
    currentKey: episodeKey(session.variantID, session.episode.id),
    trigger: $(".player-episodes-button"),
    isCurrent: () =>
      session === player.session &&
      currentAccountContext(context) &&
      session.landscape === landscape &&
      session.pendingLandscape === undefined,
    labels: labels(),
    onSelect: (row, isCurrent) => switchEpisode(session, row, isCurrent),
    onClose: () => {
      // Cleared whoever closed the panel, so the next press opens a new one.
      session.episodePicker = undefined;
      if (session === player.session) schedulePlayerControlsHide();
    },
  });
}

/** Starts the chosen episode in place, where the learner left it, with everything set as it is now. */
async function switchEpisode(
  session: PlayerSession,
  row: EpisodePickerRow,
  isCurrent: () => boolean,
): Promise<boolean> {
  // A speed that is being held takes precedence over `playbackRate` below, so the switch keeps
  // what is heard now.
  const { landscape, playbackRate, subtitleMode, preferredMediaLanguage, lookupEnteredArea } = session;
  const options: PlayEpisodeOptions = {
    fromBeginning: false,
    landscape,
    playbackRate: session.heldRate ?? playbackRate,
    subtitleMode,
    preferredMediaLanguage,
    lookupEnteredArea,
    episodePickerSession: session,
    episodePickerIntentIsCurrent: isCurrent,
  };
  // Variant and episode must both match. An entry at position 0 offers nothing to resume and is
  // passed over.
  const left = account.history.find(
    ({ id, episodeID, position }) => id === row.variantID && episodeID === row.episodeID && position > 0,
  );
  if (left) {
    options.historyResume = {
      itemID: row.variantID,
      episodeID: row.episodeID,
      position: left.position,
      context: accountContext(),
    };
  }
  const started = session.reviewPreview
    ? await reviewPort.play(session.reviewResourceID || session.item.id, row.episodeID, options)
    : await playEpisode(session.seriesID, row.episodeIndex, row.variantID, row.episodeID, options);
  // False also when another session has replaced the started one during the wait; the panel then
  // treats the choice as not taken.
  if (!started || started !== player.session) return false;
  // The new session inherits the way back that the old one had.
  started.returnToHistory = session.returnToHistory;
  return true;
}

export function handlePlayerEpisodePickerAction(action: string, value?: string): boolean {
  if (action !== "player-episode-picker") {
    return player.session?.episodePicker?.handleAction(action, value) ?? false;
  }
  openPlayerEpisodePicker();
  return true;
}
