/*
 * Builds the player page's markup from a playback selection: the stage with its loading layer and
 * controls, and the subtitle workspace beneath it. playerPageHTML works out whether the episode is
 * audio and puts the pieces together; the helpers return markup and touch no session. Everything
 * is drawn in a fixed starting state, so live values must be written in later. Other code finds
 * these elements by id or class, as the seek code does with player-seek and player-current-time,
 * so renaming one here breaks that lookup.
 */
import { remoteCoverImageSrc } from "../media/cover-source";
import { canonicalRemoteImageURL } from "../media/signed-urls";
import type { MediaEpisode, MediaItem, PlaybackSelection } from "../media/types";
import { html, type Markup, noMarkup } from "../shell/html";
import { tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";
import { retryLabel } from "../shell/state-card";
import { connectingText, muteLabel, toggleLabel } from "./chrome";
import { backTenIcon, forwardTenIcon } from "./icons";
import { nativePlayer } from "./native-player";
import { landscapeLabel } from "./stage";

/** What an audio episode shows in place of a picture. */
function playerAudioArtworkHTML(series: MediaItem, item: MediaItem, episode: MediaEpisode): Markup {
  // A video gets empty markup, so its picture is not covered by an artwork layer.
  if (episode.mediaType !== "audio") return noMarkup;
  // The item's own cover wins over the series cover. An empty string counts as missing here, just
  // like undefined.
  const cover = item.coverURL || series.coverURL;
  // The same cover is drawn twice, as backdrop and as picture; without one, the bundled image
  // stands in. The cover key falls back to the raw address when no canonical form comes back. The
  // caption falls back from episode title to item title.
  return html`<div class="layer player-audio-artwork" aria-hidden="true">
    ${
      cover
        ? html`<img class="player-audio-backdrop" src="${remoteCoverImageSrc(cover)}" alt="">
          <img src="${remoteCoverImageSrc(cover)}" data-cover-key="${canonicalRemoteImageURL(cover) || cover}|original" alt="" loading="eager" fetchpriority="high" decoding="async">`
        : html`<img class="player-artwork-placeholder" src="brand.png" alt="" decoding="sync">`
    }
    <div class="player-audio-caption"><b>${episode.title || item.title}</b><span>${item.title || "VELTRANA"}</span></div>
  </div>`;
}

function topControls(episode: MediaEpisode): Markup {
  return html`<div class="player-top-controls">
    <button type="button" class="player-back-button" data-action="close-player-page" aria-label="${tr("返回", "Back", "Voltar")}">${svgIcon("chevronLeft")}</button>
    <span class="player-title">${episode.title}</span>
    <button type="button" class="player-audio-button" data-action="player-audio-menu" aria-label="${tr("切换音轨", "Switch audio", "Mudar faixa")}">${svgIcon("waveform")}<span>${tr("音轨", "Audio", "Áudio")}</span></button>
    <button type="button" class="player-subtitle-button" data-action="player-subtitle-menu" aria-label="${tr("字幕设置", "Subtitle settings", "Definições de legendas")}"><span>${tr("字幕", "Subtitles", "Legendas")}</span></button>
    <button type="button" class="player-subtitle-size-button" data-action="player-subtitle-size-menu" aria-label="${tr("字幕大小", "Subtitle size", "Tamanho das legendas")}"><span>${tr("字号", "Size", "Tamanho")}</span></button>
    <button type="button" class="player-episodes-button" data-action="player-episode-picker" aria-label="${tr("选集", "Episodes", "Episódios")}">${svgIcon("episodeList")}</button>
  </div>`;
}

function centerControls(): Markup {
  // The toggle starts as if playing, with icon, pressed state and label agreeing, so a change to
  // one needs the others. The skip values are signed seconds. A skip of -10 from 4 s through
  // skipPlayer aims at -6, which seekPlayer raises to 0.
  return html`<div class="player-center-controls">
    <button type="button" class="player-skip-button" data-action="player-skip" data-value="-10" aria-label="${tr("后退 10 秒", "Back 10 seconds", "Recuar 10 segundos")}">${backTenIcon()}</button>
    <button type="button" class="player-main-toggle" id="player-main-toggle" data-action="player-toggle" data-icon="pause" aria-pressed="true" aria-label="${toggleLabel(true)}">${svgIcon("pause")}</button>
    <button type="button" class="player-skip-button" data-action="player-skip" data-value="10" aria-label="${tr("快进 10 秒", "Forward 10 seconds", "Avançar 10 segundos")}">${forwardTenIcon()}</button>
  </div>`;
}

function bottomControls(isAudio: boolean): Markup {
  // The seek code reads the bar's value as seconds, so max has to grow from 1 to the duration
  // before a drag can reach beyond the first second. The rate label is fixed text too: a saved
  // rate of 1.5 needs a later label update. Audio episodes get no landscape button.
  return html`<div class="player-bottom-controls">
    <div class="player-times"><span id="player-current-time">00:00</span><span class="player-time-divider">/</span><span id="player-duration-time">00:00</span></div>
    <button type="button" class="player-rate-button" data-action="player-rate-menu" aria-label="${tr("播放速度", "Playback speed", "Velocidade")}"><span id="player-rate-label">1×</span></button>
    <button type="button" class="player-mute-button" id="player-mute-button" data-action="player-mute" data-icon="volume" aria-pressed="false" aria-label="${muteLabel(false)}">${svgIcon("volume")}</button>
    ${
      !isAudio &&
      html`<button type="button" class="player-landscape-button" data-action="player-landscape" aria-pressed="false" aria-label="${landscapeLabel(false)}">${svgIcon("fullscreen")}</button>`
    }
    <input type="range" id="player-seek" min="0" max="1" step="0.1" value="0" aria-label="${tr("播放进度", "Position", "Posição")}">
  </div>`;
}

export function playerPageHTML({ series, item, episode }: PlaybackSelection): Markup {
  const isAudio = episode.mediaType === "audio";
  // The workspace is a sibling of the stage, not a child, so presses on subtitles do not bubble
  // through the stage and its tap action. The page-stage class is set only where there is no
  // native player.
  return html`<div class="native-video-stage night ${!nativePlayer && "page-stage"} ${isAudio && "audio-only"}" data-action="toggle-player-controls" aria-label="${episode.title}" role="group">
    ${playerAudioArtworkHTML(series, item, episode)}
    <div id="player-landscape-caption" class="player-landscape-caption"></div>
    <div class="player-hold-badge" aria-hidden="true">2×</div>
    <div id="player-loading" class="layer player-loading" role="status">
      <span class="spinner"></span>
      <p>${connectingText()}</p>
      <button type="button" class="player-retry-button" data-action="retry-player" hidden>${retryLabel()}</button>
    </div>
    <div id="player-native-controls" class="layer player-native-controls visible">
      ${topControls(episode)}${centerControls()}${bottomControls(isAudio)}
    </div>
  </div>
  <section id="player-subtitle-workspace" class="player-subtitle-workspace"></section>`;
}
