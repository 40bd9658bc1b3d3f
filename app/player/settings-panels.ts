/*
 * Builds the markup of one settings sheet from the player session. `playerPanelHTML` looks the
 * builder up in `panels`; the subtitle, size, rate and audio builders map their values to `Choice`
 * records, which `options` draws as buttons inside the frame of `sheet`. The code attaches no
 * listeners: a button only carries its `data-action` and a `data-value` or `data-index` for
 * whoever handles the press. Which option is marked is worked out from the session at each call,
 * so a change shows only once the markup is built again.
 */
import { html, type Markup, noMarkup } from "../shell/html";
import { tr } from "../shell/i18n";
import { closeButton } from "../shell/modal";
import { playerGearIcon } from "./icons";
import { nativePlayer } from "./native-player";
import { downloadsPort } from "./ports";
import { PLAYBACK_RATES, playerSubtitleMode, SUBTITLE_MODES, SUBTITLE_SIZES } from "./preferences";
import type { AudioTrack, PlayerSession, SubtitleFontSize, SubtitleMode } from "./types";

/** The sheets over the player. Each is built from the session alone. */
export type PlayerPanel = "settings" | "subtitle" | "size" | "audio" | "rate";

/**
 * The title serves twice, as the visible heading and as the dialog's accessible name. The close
 * button gets the same action name that the overlay around the sheet carries, so both presses end
 * in one handler.
 */
function sheet(title: string, content: Markup, icon: Markup = noMarkup): Markup {
  return html`<div class="player-settings-sheet" role="dialog" aria-label="${title}">
    <header><h2>${icon}${title}</h2>${closeButton("close-player-settings")}</header>
    <div class="player-settings-body">${content}</div>
  </div>`;
}

/**
 * An option identifies itself by `value` or by `index`; audio tracks use the index, the other
 * panels the value.
 */
interface Choice {
  action: string;
  label: string;
  active: boolean;
  value?: string | number;
  index?: number;
}

function options(choices: readonly Choice[]): Markup {
  // Both attributes are tested against undefined and not for truth, so a track with index 0 still
  // gets its `data-index`.
  return html`<div class="player-options">${choices.map(
    ({ action, label, active, value, index }) =>
      html`<button type="button" class="player-option ${active && "active"}" data-action="${action}"${value !== undefined && html` data-value="${value}"`}${index !== undefined && html` data-index="${index}"`} aria-pressed="${active}"><span>${label}</span><span class="player-option-mark" aria-hidden="true">${active && "✓"}</span></button>`,
  )}</div>`;
}

/**
 * Functions, not strings, so that `tr` runs each time a sheet is built and not once when the
 * module loads. The `Record` type makes a mode without a label a compile error.
 */
const modeLabels: Record<SubtitleMode, () => string> = {
  both: () => tr("全部显示", "Show both", "Mostrar ambas"),
  hideChinese: () => tr("隐藏中文字幕", "Hide Chinese", "Ocultar chinês"),
  hidePortuguese: () => tr("隐藏葡语字幕", "Hide Portuguese", "Ocultar português"),
  hidden: () => tr("全部隐藏", "Hide all", "Ocultar todas"),
};

function subtitlePanel(session: PlayerSession): Markup {
  const choices = SUBTITLE_MODES.map((mode) => ({
    action: "player-subtitle-mode",
    label: modeLabels[mode](),
    value: mode,
    active: playerSubtitleMode(session) === mode,
  }));
  return sheet(
    tr("字幕设置", "Subtitle settings", "Definições de legendas"),
    html`<h3>${tr("字幕显示", "Subtitle visibility", "Visibilidade das legendas")}</h3>${options(choices)}`,
  );
}

const sizeLabels: Record<SubtitleFontSize, () => string> = {
  small: () => tr("小", "Small", "Pequena"),
  medium: () => tr("中", "Medium", "Média"),
  large: () => tr("大", "Large", "Grande"),
};

function sizePanel(session: PlayerSession): Markup {
  const choices = SUBTITLE_SIZES.map((size) => ({
    action: "player-subtitle-size",
    label: sizeLabels[size](),
    value: size,
    active: session.subtitleFontSize === size,
  }));
  return sheet(tr("字幕大小", "Subtitle size", "Tamanho das legendas"), options(choices));
}

/**
 * Compares with a tolerance because rates are fractions: 1.2500001 still marks 1.25. The chips lie
 * at least 0.25 apart, so no two of them can match at once.
 */
const isRate = (session: PlayerSession, rate: number) => Math.abs(session.playbackRate - rate) < 0.01;

/**
 * Sends the same action as the chips of the larger sheet but offers `PLAYBACK_RATES`. A session
 * rate that isn't in the list leaves every option unmarked.
 */
function ratePanel(session: PlayerSession): Markup {
  const choices = PLAYBACK_RATES.map((rate) => ({
    action: "player-rate",
    label: `${rate}×`,
    value: rate,
    active: isRate(session, rate),
  }));
  return sheet(tr("播放速度", "Playback speed", "Velocidade"), options(choices));
}

const trackLanguages: Record<string, () => string> = {
  pt: () => tr("葡萄牙语", "Portuguese", "Português"),
  en: () => tr("英语", "English", "Inglês"),
  zh: () => tr("中文", "Chinese", "Chinês"),
  es: () => tr("西班牙语", "Spanish", "Espanhol"),
};
/**
 * Leads three-letter codes to the two-letter keys of `trackLanguages`. Chinese has two such codes,
 * and both end at "zh".
 */
const languageAliases: Record<string, string> = { por: "pt", eng: "en", zho: "zh", chi: "zh", spa: "es" };

/** Says the language first: that is what a learner chooses a track by. */
function playerAudioTrackName({ language, label, number }: AudioTrack): string {
  // A missing or empty language becomes "und", the standard code for undetermined, which is later
  // shown as the original audio and not as a code.
  const code = (language || "und").toLowerCase();
  const primary = code.split(/[-_]/)[0] ?? code;
  // Only the part before the first hyphen or underscore counts: "pt-BR" becomes "pt", and "por"
  // reaches the same name through its alias. A language outside the table gives undefined here.
  const known = trackLanguages[languageAliases[primary] ?? primary]?.();
  const original = code === "und" ? tr("原始音轨", "Original audio", "Áudio original") : code.toUpperCase();
  // Falls from the known name to the track's own label and then to the code. `||` lets a label of
  // mere spaces fall through too: track 2 in "fr" with such a label reads "FR · Track 2" in
  // English.
  return `${known || label?.trim() || original} · ${tr("音轨", "Track", "Faixa")} ${number}`;
}

/** Most browsers play a file's first track and say nothing of the others. */
function noTracksText({ item }: PlayerSession): string {
  // Asked only when the session lists no tracks, so the item's declared languages are the only
  // hint that there are more.
  if (!nativePlayer && item.mediaLanguages.length > 1) {
    return tr(
      "当前浏览器不支持切换音轨",
      "This browser cannot switch audio tracks",
      "Este navegador não permite mudar a faixa de áudio",
    );
  }
  return tr("当前视频只有一个音轨", "This video has one audio track", "Este vídeo tem uma faixa de áudio");
}

/**
 * Tracks are told apart by index, since two of them may share a language; the number in the name
 * keeps them distinct for the learner as well.
 */
function audioPanel(session: PlayerSession): Markup {
  const choices = session.audioTracks.map((track) => ({
    action: "player-audio-track",
    label: playerAudioTrackName(track),
    index: track.index,
    active: track.index === session.selectedAudioTrack,
  }));
  return sheet(
    tr("切换音轨", "Switch audio track", "Mudar faixa de áudio"),
    choices.length ? options(choices) : html`<p class="player-settings-note">${noTracksText(session)}</p>`,
  );
}

/**
 * The name travels in `data-value` and comes back to `switchPlayerPreference`, which accepts just
 * these two names. A third switch has to be added in both places.
 */
function preference(name: "autoplayNext" | "loopEpisode", label: string, on: boolean): Markup {
  return html`<button type="button" class="row player-switch-row" role="switch" aria-checked="${on}" data-action="player-preference" data-value="${name}"><span class="row-copy"><b>${label}</b></span><span class="switch"></span></button>`;
}

const CHIP_RATES = [0.75, 1, 1.25, 1.5, 2];

function rateChip(session: PlayerSession, rate: number): Markup {
  // One decimal is enough when twice the rate is whole: 1 gives "1.0x" and 1.5 gives "1.5x". For
  // 0.75 the double is 1.5, so two decimals are kept and the chip reads "0.75x".
  const label = `${Number.isInteger(rate * 2) ? rate.toFixed(1) : rate.toFixed(2)}x`;
  const active = isRate(session, rate);
  return html`<button type="button" class="chip ${active && "active"}" data-action="player-rate" data-value="${rate}" aria-pressed="${active}">${label}</button>`;
}

/**
 * The one panel with a drag handle, which stands before the sheet and not inside it. The group of
 * download settings is left out while a review preview plays.
 */
function morePanel(session: PlayerSession): Markup {
  return html`<div class="sheet-drag-handle" aria-hidden="true"></div>${sheet(
    tr("更多播放设置", "More playback settings", "Mais definições de reprodução"),
    html`<h3>${tr("播放设置", "Playback", "Reprodução")}</h3>
      <div class="row-list">
        ${preference("autoplayNext", tr("自动播放下一集", "Autoplay next episode", "Reproduzir o próximo episódio"), session.autoplayNext)}
        ${preference("loopEpisode", tr("循环播放", "Loop episode", "Repetir episódio"), session.loopEpisode)}
      </div>
      <h3>${tr("倍速播放设置", "Playback speed", "Velocidade de reprodução")}</h3>
      <p class="player-settings-caption">${tr("当前倍速", "Current speed", "Velocidade atual")}</p>
      <div class="player-rate-chips">${CHIP_RATES.map((rate) => rateChip(session, rate))}</div>
      ${!session.reviewPreview && downloadsPort.settingsGroup(session)}`,
    playerGearIcon(),
  )}`;
}

/**
 * The `Record` type demands a builder for each panel name, so the lookup below needs no fallback.
 */
const panels: Record<PlayerPanel, (session: PlayerSession) => Markup> = {
  settings: morePanel,
  subtitle: subtitlePanel,
  size: sizePanel,
  audio: audioPanel,
  rate: ratePanel,
};

export const playerPanelHTML = (panel: PlayerPanel, session: PlayerSession): Markup => panels[panel](session);
