/*
 * Opens a small menu on a transcript sentence after a long press or a context menu event, and
 * carries out its play, copy and save actions. The gesture code passes on only a cue id; the cue
 * is looked up in the current session when the menu opens and again when an item is pressed. Two
 * guards, a local flag and a time on the session, keep the click that follows a long press from
 * reaching the row. One menu is open at a time, because opening closes the previous one.
 */
import { $, closestElement, elementFromMarkup } from "../shell/dom";
import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";
import { NATIVE } from "../shell/native";
import { showToast } from "../shell/toast";
import { copyIcon } from "./icons";
import { closePlayerSentenceMenu, closePlayerSettings } from "./overlays";
import { savedSentencesPort } from "./ports";
import { seekPlayer } from "./seek";
import { moveSentenceLoop } from "./sentence-loop";
import { player } from "./state";
import type { PlayerSession } from "./types";
import type { SubtitleCue } from "./webvtt";

const PRESS_MS = 540;
const PRESS_MOVE_PX = 10;
const TAPS_SWALLOWED_MS = 800;
const VIBRATION_MS = 18;

const rowOf = (target: EventTarget | null) => closestElement(target, ".player-transcript-row");

/** A long press on a sentence opens its menu; the tap that ends the press goes no further. */
export function installPlayerSentenceMenu(list: HTMLElement): void {
  let press: { x: number; y: number; row: HTMLElement; timer: ReturnType<typeof setTimeout> } | undefined;
  let swallowsClick = false;

  const cancel = () => {
    clearTimeout(press?.timer);
    press = undefined;
  };
  const open = (row: HTMLElement) => {
    // Set before the menu opens, so the click is swallowed even if the cue is no longer found and
    // no menu appears.
    swallowsClick = true;
    openPlayerSentenceMenu(row.dataset.cueId ?? "", row);
  };

  list.addEventListener(
    "pointerdown",
    (event) => {
      const row = rowOf(event.target);
      if (!row || event.button !== 0) return;
      cancel();
      // A long press is not always followed by a click. Resetting here keeps a leftover flag from
      // eating the next real tap.
      swallowsClick = false;
      const timer = setTimeout(() => {
        press = undefined;
        // The list may have been redrawn during the 540 ms, and a detached row has no position to
        // place the menu by.
        if (!row.isConnected) return;
        open(row);
        navigator.vibrate?.(VIBRATION_MS);
      }, PRESS_MS);
      press = { x: event.clientX, y: event.clientY, row, timer };
    },
    { passive: true },
  );
  list.addEventListener(
    "pointermove",
    (event) => {
      if (!press) return;
      // The larger of the two axes counts, not the diagonal: 9 px across and 9 px down still hold
      // the press, 11 px on one axis cancel it.
      const moved = Math.max(Math.abs(event.clientX - press.x), Math.abs(event.clientY - press.y));
      if (moved > PRESS_MOVE_PX) cancel();
    },
    { passive: true },
  );
  for (const event of ["pointerup", "pointercancel", "pointerleave"]) list.addEventListener(event, cancel);
  list.addEventListener(
    "scroll",
    () => {
      // A scroll is no press, and an open menu would stay put while its row moves away.
      cancel();
      closePlayerSentenceMenu();
    },
    { passive: true },
  );
  list.addEventListener("contextmenu", (event) => {
    const row = rowOf(event.target);
    if (!row) return;
    event.preventDefault();
    // The press timer may still be running when this event comes; without the cancel the menu
    // would open a second time.
    cancel();
    open(row);
  });
  list.addEventListener(
    "click",
    (event) => {
      // A click passes only when the flag is down and the session's 800 ms have run out. Listening
      // in the capture phase lets this stop the click before handlers on the rows see it.
      if (!swallowsClick && (player.session?.sentenceMenuSuppressUntil ?? 0) <= Date.now()) return;
      swallowsClick = false;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    { capture: true },
  );
}

const cueOf = (session: PlayerSession | undefined, cueID: string | undefined): SubtitleCue | undefined =>
  session?.cues.find(({ id }) => id === cueID);

function menuItem(action: string, cue: SubtitleCue, icon: Markup, label: string, className = ""): Markup {
  return html`<button type="button" role="menuitem" class="${className}" data-action="${action}" data-cue-id="${cue.id}">${icon}<span>${label}</span></button>`;
}

function menuHTML(cue: SubtitleCue, session: PlayerSession): Markup {
  // Saving is offered only where a port is connected and the session is no preview; otherwise
  // false takes the button's place.
  const canSave = !session.reviewPreview && savedSentencesPort.toggle !== undefined;
  const saved = canSave && savedSentencesPort.isSaved(cue, session);
  return html`<div class="player-sentence-menu" role="menu" aria-label="${tr("句子操作", "Sentence actions", "Ações da frase")}">
    ${menuItem("player-sentence-play", cue, svgIcon("play"), tr("从此句播放", "Play from here", "Reproduzir daqui"))}
    ${menuItem("player-sentence-copy", cue, copyIcon(), tr("复制句子", "Copy sentence", "Copiar frase"))}
    ${
      canSave &&
      menuItem(
        "player-sentence-favorite",
        cue,
        svgIcon("star"),
        saved
          ? tr("取消收藏", "Unsave sentence", "Remover favorito")
          : tr("收藏句子", "Save sentence", "Guardar frase"),
        saved ? "saved" : "",
      )
    }
  </div>`;
}

function openPlayerSentenceMenu(cueID: string, row?: HTMLElement): void {
  const session = player.session;
  const page = $(".player-page");
  const cue = cueOf(session, cueID);
  // Leaves before anything is closed or changed, so a stale id has no effect.
  if (!session || !cue || !page) return;
  closePlayerSettings();
  closePlayerSentenceMenu();
  // Playing from the sentence turns this on again, through moveSentenceLoop.
  session.following = false;
  session.sentenceMenuSuppressUntil = Date.now() + TAPS_SWALLOWED_MS;
  row?.classList.add("sentence-selected");
  const menu = elementFromMarkup(menuHTML(cue, session));
  // The menu has to be in the page before menuTop runs, since a detached element has an
  // offsetHeight of 0.
  page.append(menu);
  menu.style.top = `${menuTop(page, menu, row)}px`;
}

/** Above the row where there is room under the top of the subtitle area, else below it. */
function menuTop(page: HTMLElement, menu: HTMLElement, row: HTMLElement | undefined): number {
  const pageTop = page.getBoundingClientRect().top;
  const rectangle = row?.getBoundingClientRect();
  // Without a row, a spot near the bottom of the page serves as one.
  const rowTop = rectangle ? rectangle.top - pageTop : page.clientHeight - 120;
  const rowBottom = rectangle ? rectangle.bottom - pageTop : page.clientHeight - 60;
  const workspace = $("#player-subtitle-workspace", page);
  const lowest = (workspace ? workspace.getBoundingClientRect().top - pageTop : 0) + 4;
  // Take a page 800 px high, a menu of 150 and a workspace starting at 250, so lowest is 254. A
  // row from 300 to 340 gives 140 above, too high, so the menu goes below at 348. A row from 700
  // to 740 gives 540, which fits.
  const above = rowTop - menu.offsetHeight - 10;
  const top = above >= lowest ? above : rowBottom + 8;
  // The outer max lets the upper limit win when a menu is too tall to keep both margins.
  return Math.max(lowest, Math.min(top, page.clientHeight - menu.offsetHeight - 12));
}

async function copyText(text: string): Promise<boolean> {
  try {
    if (NATIVE?.copyText) {
      // The shell's answer is not read: true means only that the call did not throw.
      NATIVE.copyText(text);
      return true;
    }
    if (navigator.clipboard) {
      // A refused write rejects, lands in the catch and goes on to the text field below.
      await navigator.clipboard.writeText(text);
      return true;
    }
  } catch {
    // The old way may still work.
  }
  const field = document.createElement("textarea");
  field.value = text;
  field.readOnly = true;
  field.className = "visually-hidden";
  // Selecting works only on a field within the document, so it is added briefly and removed right
  // after the copy.
  document.body.append(field);
  field.select();
  const copied = document.execCommand("copy");
  field.remove();
  return copied;
}

async function copySentence(cue: SubtitleCue): Promise<boolean> {
  // Portuguese first, Chinese on the next line; a missing one leaves no blank line.
  const copied = await copyText([cue.portuguese, cue.chinese].filter(Boolean).join("\n"));
  showToast(
    copied
      ? tr("句子已复制", "Sentence copied", "Frase copiada")
      : tr("复制失败，请重试", "Could not copy; try again", "Não foi possível copiar; tente novamente"),
  );
  return copied;
}

type SentenceAction = (cue: SubtitleCue, session: PlayerSession) => unknown;

/** Acts on the sentence whose menu item was pressed, if the subtitles still hold it. */
function sentenceAction(act: SentenceAction): (element: HTMLElement) => Promise<void> {
  return async (element) => {
    const session = player.session;
    const cue = cueOf(session, element.dataset.cueId);
    // Waiting here keeps the menu open until a copy has finished.
    if (session && cue) await act(cue, session);
    closePlayerSentenceMenu();
  };
}

function playSentence(cue: SubtitleCue, session: PlayerSession): void {
  closePlayerSentenceMenu();
  // A running loop must move along. Left on a sentence from 10 to 12 s, holdSentenceLoop would
  // find playback at 30 s past its end and jump back to 10.
  moveSentenceLoop(session, cue.id);
  seekPlayer(cue.start, false);
}

function favoriteSentence(cue: SubtitleCue, session: PlayerSession): void {
  // The preview check is repeated here, so the rule does not depend on the menu having hidden the
  // button.
  if (!session.reviewPreview) savedSentencesPort.toggle?.(cue, session);
}

export const playPressedSentence = sentenceAction(playSentence);
export const copyPressedSentence = sentenceAction(copySentence);
export const favoritePressedSentence = sentenceAction(favoriteSentence);
