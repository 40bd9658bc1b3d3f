/*
 * Builds the subtitle area under the video as markup and then wires it up. A render reads the
 * current session, replaces the whole workspace, and only afterwards updates the active subtitle,
 * the loop button and the map from cue IDs to rows, since these depend on the elements just
 * created. The session carries the state between renders: its active cue, rows, loop and whether
 * the list follows playback. A touch on the list ends the following, and the next render then
 * keeps the scroll position instead of centring the active row.
 */
import { formatPlayerTime } from "../shared/player-time";
import { $, $$, setMarkup } from "../shell/dom";
import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";
import { retryButton } from "../shell/state-card";
import { translationPending, updatePlayerActiveSubtitle } from "./active-subtitle";
import { centerActiveTranscriptRow, updatePlayerChrome } from "./chrome";
import { playerGearIcon } from "./icons";
import { cueAtTime } from "./player-clock";
import { playerShowsChinese, playerShowsPortuguese, playerSubtitleMode } from "./preferences";
import { installPlayerSentenceMenu } from "./sentence-menu";
import { subtitleTexts } from "./session-subtitles";
import { player } from "./state";
import { interactiveSubtitleHTML } from "./subtitle-words";
import type { PlayerSession } from "./types";
import type { SubtitleCue } from "./webvtt";

function toolbar(): Markup {
  return html`<header class="player-transcript-header">
    <h2>${tr("点击查词", "Look up", "Consultar")}</h2>
    <button type="button" class="icon-button" data-action="player-more" aria-label="${tr("更多播放设置", "More playback settings", "Mais definições de reprodução")}">${playerGearIcon()}</button>
    <button type="button" class="player-tool-text" data-action="player-audio-menu">${tr("切换音轨", "Switch audio", "Mudar faixa")}</button>
    <button type="button" class="icon-button player-follow-button" data-action="player-follow" aria-label="${tr("跟随播放", "Follow", "Seguir")}">➤</button>
    <button type="button" class="icon-button player-loop-button" data-action="player-loop">${svgIcon("repeatOne")}</button>
    <button type="button" class="icon-button player-captions-button" data-action="player-subtitle-menu" aria-label="${tr("字幕设置", "Subtitle settings", "Definições de legendas")}">CC</button>
  </header>`;
}

/**
 * The language settings and the text for a pending translation are read once for the whole list,
 * so all rows of one render agree. A cue without Chinese text shows the pending text in its place.
 */
function transcript(cues: readonly SubtitleCue[]): Markup {
  const showsLearning = playerShowsPortuguese();
  const showsChinese = playerShowsChinese();
  const pending = translationPending();
  // A row holds buttons, so it can't be one: its time stamp is the button for the keyboard.
  const rows = cues.map(
    (
      cue,
    ) => html`<div class="player-transcript-row" role="listitem" data-action="player-seek-cue" data-cue-id="${cue.id}" data-start="${cue.start}">
<button type="button" class="player-transcript-time">${formatPlayerTime(cue.start)}</button>
<div class="player-transcript-text">${
      showsLearning &&
      html`<div class="interactive-subtitle">${interactiveSubtitleHTML(cue.portuguese)}</div>`
    }${showsChinese && html`<p>${cue.chinese || pending}</p>`}</div></div>`,
  );
  return html`<div class="player-transcript-list" role="list">${rows}</div>`;
}

/**
 * Stands in for the list when the session has no cues. Loading goes before failure: the retry
 * button appears only once loading has ended. The message is left out when it equals the preparing
 * text, which the heading already shows while loading.
 */
function emptyTranscript({ subtitleLoading, subtitleMessage, subtitleFailed }: PlayerSession): Markup {
  return html`<div class="player-transcript-empty state-card">
    ${subtitleLoading ? html`<span class="spinner"></span>` : svgIcon("captions")}
    <b>${subtitleLoading ? subtitleTexts.preparing() : tr("暂无 VTT 字幕", "No VTT subtitles", "Sem legendas VTT")}</b>
    ${subtitleMessage !== subtitleTexts.preparing() && html`<p>${subtitleMessage}</p>`}
    ${subtitleFailed && !subtitleLoading && retryButton("retry-player-subtitles")}
  </div>`;
}

export function updateLoopButton(session: PlayerSession): void {
  const button = $(".player-loop-button");
  if (!button) return;
  // Only undefined means that no sentence loops; a falsy ID would still count as a loop.
  const loops = session.loopCueID !== undefined;
  button.classList.toggle("active", loops);
  button.setAttribute("aria-pressed", String(loops));
  button.setAttribute(
    "aria-label",
    loops
      ? tr("关闭单句循环", "Stop looping sentence", "Parar repetição da frase")
      : tr("单句循环", "Loop sentence", "Repetir frase"),
  );
}

/** The learner took the list into the hand: it stays where it is until asked to follow again. */
function releaseOnTouch(list: HTMLElement, session: PlayerSession): void {
  // The handler is bound to the session it was installed for, so a late event can't change the one
  // that replaced it. A single touch can raise several of the events below; after the first,
  // following is false and the others do nothing.
  const release = () => {
    if (session !== player.session || !session.following) return;
    session.following = false;
    updatePlayerChrome();
  };
  for (const event of ["touchstart", "wheel", "pointerdown"]) {
    // Passive listeners promise not to cancel the event, so the browser can scroll without waiting
    // for them.
    list.addEventListener(event, release, { passive: true });
  }
}

/** Rebuilds everything under the video from the session. Never runs while playback only moves on. */
export function renderPlayerSubtitleWorkspace(): void {
  const session = player.session;
  const workspace = $("#player-subtitle-workspace");
  if (!session || !workspace) return;
  // Read before the markup is replaced, because the old list takes its offset with it. It is
  // undefined on the first render and after an empty transcript.
  const formerOffset = $(".player-transcript-list", workspace)?.scrollTop;
  const cue = cueAtTime(session.cues, session.currentTime);

  workspace.classList.toggle("player-subtitles-hidden", playerSubtitleMode(session) === "hidden");
  setMarkup(
    workspace,
    html`<div id="player-active-subtitle" class="player-active-subtitle"></div>
      <div class="player-subtitle-divider"></div>
      ${toolbar()}
      ${session.cues.length ? transcript(session.cues) : emptyTranscript(session)}`,
  );
  updateLoopButton(session);
  updatePlayerActiveSubtitle(cue);
  session.activeCueID = cue?.id;
  // The former rows left the page with the old markup, so the map must be rebuilt on each render.
  // Should two cues share an ID, the later row wins.
  session.transcriptRows = new Map(
    $$(".player-transcript-row", workspace).map((row) => [row.dataset.cueId ?? "", row]),
  );
  const list = $(".player-transcript-list", workspace);
  // Without cues there is no list, and the session is left with an empty row map.
  if (!list) return;
  installPlayerSentenceMenu(list);
  releaseOnTouch(list, session);
  // When no cue covers the current time there is no row to centre, and the former offset is
  // restored even while following.
  const row = cue && session.transcriptRows.get(cue.id);
  row?.classList.add("active");
  // A rebuild must not look like one: the list stays where the learner or the playing sentence had it.
  if (session.following && row) centerActiveTranscriptRow(row);
  else if (formerOffset !== undefined) list.scrollTop = formerOffset;
}
