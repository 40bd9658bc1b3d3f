import { formatPlayerTime } from "../shared/player-time";
import { $, setMarkup } from "../shell/dom";
import { tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";
import { updatePlayerActiveSubtitle } from "./active-subtitle";
import { nativePlayer } from "./native-player";
import { playerIsPlaying } from "./playback";
import { cueAtTime } from "./player-clock";
import { player } from "./state";
import type { PlayerSession } from "./types";

const CONTROLS_HIDE_MS = 4000;

export const connectingText = (): string => tr("正在连接视频…", "Connecting to video…", "A ligar ao vídeo…");

export const toggleLabel = (playing: boolean): string =>
  playing ? tr("暂停", "Pause", "Pausar") : tr("播放", "Play", "Reproduzir");

export const muteLabel = (muted: boolean): string =>
  muted ? tr("取消静音", "Unmute", "Ativar som") : tr("静音", "Mute", "Silenciar");

// The page refreshes with every progress report: what hasn't changed is left alone.

function write(selector: string, text: string): void {
  const element = $(selector);
  if (element && element.textContent !== text) element.textContent = text;
}

function setAttribute(element: Element, name: string, value: string): void {
  if (element.getAttribute(name) !== value) element.setAttribute(name, value);
}

function setHidden(element: HTMLElement, hidden: boolean): void {
  if (element.hidden !== hidden) element.hidden = hidden;
}

function showIcon(
  button: HTMLElement,
  name: "play" | "pause" | "volume" | "volumeMuted",
  label: string,
): void {
  if (button.dataset.icon === name) return;
  button.dataset.icon = name;
  setMarkup(button, svgIcon(name));
  button.setAttribute("aria-label", label);
}

function updateLoadingBox(session: PlayerSession): void {
  const box = $("#player-loading");
  if (!box) return;
  const failed = session.error !== "";
  setHidden(box, !session.loading && !failed);
  box.classList.toggle("error", failed);
  write("#player-loading p", session.error || connectingText());
  const retry = $(".player-retry-button", box);
  if (retry) setHidden(retry, !failed);
}

function updateTimes(session: PlayerSession): void {
  const { currentTime, duration, scrubbing } = session;
  const bar = $<HTMLInputElement>("#player-seek");
  if (bar) {
    setAttribute(bar, "max", String(Math.max(duration, 1)));
    if (!scrubbing) bar.value = String(duration > 0 ? Math.min(currentTime, duration) : currentTime);
    showSeekProgress(bar);
  }
  if (!scrubbing) write("#player-current-time", formatPlayerTime(currentTime));
  write("#player-duration-time", formatPlayerTime(duration));
}

/** Tells the style sheet how far the bar is filled, and a screen reader what the value means. */
export function showSeekProgress(bar: HTMLInputElement): void {
  const played = `${((Number(bar.value) / Number(bar.max)) * 100).toFixed(2)}%`;
  if (bar.style.getPropertyValue("--played") !== played) bar.style.setProperty("--played", played);
  setAttribute(bar, "aria-valuetext", formatPlayerTime(bar.value));
}

export function updateRateLabel(session: PlayerSession): void {
  const rate = (session.playbackRate || 1).toLocaleString(undefined, { maximumFractionDigits: 2 });
  write("#player-rate-label", `${rate}×`);
}

function updateToggle({ wantsPlayback, historyStarted }: PlayerSession): void {
  const button = $("#player-main-toggle");
  if (!button) return;
  // Until the shell's first report, the media is about to play: the icon must not change twice.
  const isStarting = nativePlayer !== undefined && wantsPlayback && !historyStarted;
  const playing = isStarting || playerIsPlaying();
  showIcon(button, playing ? "pause" : "play", toggleLabel(playing));
  setAttribute(button, "aria-pressed", String(playing));
}

export function updateMuteButton(session: PlayerSession): void {
  const button = $("#player-mute-button");
  if (!button) return;
  const { muted } = session;
  button.classList.toggle("muted", muted);
  button.setAttribute("aria-pressed", String(muted));
  showIcon(button, muted ? "volumeMuted" : "volume", muteLabel(muted));
}

function highlightCue(session: PlayerSession): void {
  const cue = cueAtTime(session.cues, session.currentTime);
  if (cue?.id === session.activeCueID) return;
  const former =
    session.activeCueID === undefined ? undefined : session.transcriptRows.get(session.activeCueID);
  session.activeCueID = cue?.id;
  updatePlayerActiveSubtitle(cue);
  former?.classList.remove("active");
  const row = cue && session.transcriptRows.get(cue.id);
  row?.classList.add("active");
  if (row && session.following) centerActiveTranscriptRow(row);
}

/** Brings the page in step with the session. True says that the player reported a subtitle change. */
export function updatePlayerChrome(nativeSubtitleEvent = false): void {
  const session = player.session;
  if (!session) return;
  updateLoadingBox(session);
  updateTimes(session);
  updateRateLabel(session);
  updateToggle(session);
  $("#player-subtitle-workspace")?.classList.toggle("let-go", !session.following);
  if (!session.nativeSubtitleClock || nativeSubtitleEvent) highlightCue(session);
}

/** How far a row is from the middle of its list. */
function offCenter(list: Element, row: HTMLElement): number {
  const distance = row.getBoundingClientRect().top - list.getBoundingClientRect().top;
  return distance - (list.clientHeight - row.offsetHeight) / 2;
}

export function centerActiveTranscriptRow(row: HTMLElement): void {
  const list = row.closest(".player-transcript-list");
  if (!list) return;
  list.scrollTop += offCenter(list, row);
  // Rows far away have guessed heights until they come near: after a long way the aim needs a correction.
  requestAnimationFrame(() => {
    if (row.classList.contains("active") && player.session?.following) list.scrollTop += offCenter(list, row);
  });
}

export function applyPlayerControlsVisibility(visible: boolean): void {
  if (player.session) player.session.controlsVisible = visible;
  $("#player-native-controls")?.classList.toggle("visible", visible);
  $(".player-page")?.classList.toggle("player-controls-visible", visible);
}

function cancelControlsHide(): void {
  clearTimeout(player.session?.controlsTimer);
}

/** Shows the controls until the next touch. */
export function keepPlayerControls(): void {
  cancelControlsHide();
  applyPlayerControlsVisibility(true);
}

export function hidePlayerControls(): void {
  cancelControlsHide();
  applyPlayerControlsVisibility(false);
}

/** Leaves the controls as they are while something lies over them. */
export const holdPlayerControls = cancelControlsHide;

/** Shows the controls and hides them again four seconds later, if the player then plays. */
export function schedulePlayerControlsHide(): void {
  keepPlayerControls();
  const session = player.session;
  if (!session) return;
  session.controlsTimer = setTimeout(() => {
    if (player.session && !player.session.episodePicker && playerIsPlaying())
      applyPlayerControlsVisibility(false);
  }, CONTROLS_HIDE_MS);
}
