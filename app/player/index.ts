import { playerPort as accountPlayerPort } from "../account/ports";
import { playerPort as mediaPlayerPort } from "../media/ports";
import { type Area, fieldRule } from "../shell/area";
import { closestElement } from "../shell/dom";
import { connectPort } from "../shell/ports";
import { retryPlayerPlaybackManually } from "./access-recovery";
import {
  followPlayback,
  playFromRow,
  toggleMuted,
  togglePlayback,
  togglePlayerControls,
  togglePlayerSentenceLoop,
} from "./buttons";
import { checkpointPlayerHistory } from "./history-checkpoint";
import { handlePlayerKey } from "./keyboard";
import { mediaReports } from "./media-reports";
import {
  closePlayerSentenceMenu,
  closePlayerSettings,
  playerSentenceMenu,
  playerSettingsOverlay,
} from "./overlays";
import { playEpisode } from "./play-episode";
import { playerPosition } from "./playback";
import { handlePlayerEnded } from "./player-end";
import { closePlayerEpisodePicker, handlePlayerEpisodePickerAction } from "./player-episodes";
import { handlePlaybackFailure, handlePlayerSuspended, playerCallbacks } from "./player-events";
import { wordVideosPort } from "./ports";
import { dragSeekBar, releaseSeekBar, seekPlayer } from "./seek";
import { copyPlayerSentence, favoriteSentence, playSentence, sentenceAction } from "./sentence-menu";
import {
  choosePlayerAudioTrack,
  choosePlayerRate,
  choosePlayerSubtitleMode,
  choosePlayerSubtitleSize,
  openPlayerAudioSettings,
  openPlayerRateSettings,
  openPlayerSettings,
  openPlayerSubtitleSettings,
  openPlayerSubtitleSizeSettings,
  pressedToCloseSettings,
  switchPlayerPreference,
} from "./settings";
import {
  handleFullscreenChange,
  handlePlayerViewportResize,
  playerLeavesLandscapeFirst,
  setPlayerLandscape,
  togglePlayerLandscape,
} from "./stage";
import { player } from "./state";
import { closePlayerPage, stopPlayerSession } from "./stop";
import { lookUpSubtitleWord } from "./word-tap";

connectPort(mediaReports, {
  ended: handlePlayerEnded,
  failed: (session) => handlePlaybackFailure(session, "", true),
});
connectPort(mediaPlayerPort, {
  isOpen: () => player.session !== undefined,
  async playEpisode(...episode) {
    await playEpisode(...episode);
  },
});
connectPort(accountPlayerPort, {
  async resumeEpisode(seriesID, index, variantID, historyResume) {
    const session = await playEpisode(seriesID, index, variantID, historyResume.episodeID, { historyResume });
    if (session && session === player.session) session.returnToHistory = true;
  },
});

/** A pending start is dropped when the learner goes elsewhere. */
function dropPendingStart(): void {
  player.requestID += 1;
}

function leavePlayer(): void {
  if (playerLeavesLandscapeFirst()) setPlayerLandscape(false);
  else closePlayerPage();
}

const pickerAction = ({ dataset }: HTMLElement) => {
  handlePlayerEpisodePickerAction(dataset.action ?? "", dataset.value);
};

export const playerArea: Area = {
  name: "player",
  actions: {
    "close-player-page": leavePlayer,
    "retry-player": retryPlayerPlaybackManually,
    "toggle-player-controls": togglePlayerControls,
    "player-toggle": togglePlayback,
    "player-skip": ({ dataset }) => seekPlayer(playerPosition() + Number(dataset.value), true, "preserve"),
    "player-mute": toggleMuted,
    "player-landscape": togglePlayerLandscape,
    "player-follow": followPlayback,
    "player-seek-cue": playFromRow,
    "player-loop": togglePlayerSentenceLoop,
    "subtitle-word": lookUpSubtitleWord,

    "player-more": openPlayerSettings,
    "player-subtitle-menu": openPlayerSubtitleSettings,
    "player-subtitle-size-menu": openPlayerSubtitleSizeSettings,
    "player-audio-menu": openPlayerAudioSettings,
    "player-rate-menu": openPlayerRateSettings,
    "close-player-settings": (element, event) => {
      if (pressedToCloseSettings(element, event)) closePlayerSettings();
    },
    "player-subtitle-mode": ({ dataset }) => choosePlayerSubtitleMode(dataset.value),
    "player-subtitle-size": ({ dataset }) => choosePlayerSubtitleSize(dataset.value),
    "player-rate": ({ dataset }) => choosePlayerRate(dataset.value),
    "player-preference": ({ dataset }) => switchPlayerPreference(dataset.value),
    "player-audio-track": ({ dataset }) => choosePlayerAudioTrack(Number(dataset.index)),

    "player-sentence-play": sentenceAction(playSentence),
    "player-sentence-copy": sentenceAction(copyPlayerSentence),
    "player-sentence-favorite": sentenceAction(favoriteSentence),

    "player-episode-picker": pickerAction,
    "close-player-episode-picker": pickerAction,
  },
  actionFamilies: { "player-episode-picker-": pickerAction },
  change: [fieldRule<HTMLInputElement>({ match: "#player-seek", run: releaseSeekBar })],
  input: [
    fieldRule<HTMLInputElement>({
      match: "#player-seek",
      run: (bar, event) => {
        if (event.isTrusted) dragSeekBar(bar);
      },
    }),
  ],
  layers: {
    "sentence-menu": { isOpen: () => playerSentenceMenu() !== undefined, close: closePlayerSentenceMenu },
    "player-settings": { isOpen: () => playerSettingsOverlay() !== undefined, close: closePlayerSettings },
    "episode-picker": {
      isOpen: () => player.session?.episodePicker !== undefined,
      close: () => closePlayerEpisodePicker(),
    },
    "player-landscape": { isOpen: playerLeavesLandscapeFirst, close: () => setPlayerLandscape(false) },
    player: { isOpen: () => player.session !== undefined, close: closePlayerPage },
  },
  moments: {
    starting: {
      player() {
        window.addEventListener("resize", handlePlayerViewportResize, { passive: true });
        document.addEventListener("fullscreenchange", handleFullscreenChange);
      },
    },
    hidden: { player: () => checkpointPlayerHistory(player.session, true) },
    playerSuspended: { player: handlePlayerSuspended },
    resumed: {
      "player-restore": () => {
        if (player.session?.wordClipNeedsRestore) wordVideosPort.restorePlayer(player.session);
      },
    },
    pageOpening: {
      "playback-request": (className) => {
        if (!className.includes("player-page")) dropPendingStart();
      },
    },
    pageClosing: { "playback-request": dropPendingStart, player: () => stopPlayerSession() },
    clicking: {
      "sentence-menu": (event) => {
        if (!closestElement(event.target, ".player-sentence-menu")) closePlayerSentenceMenu();
      },
    },
    keyPressed: { player: handlePlayerKey },
  },
  native: playerCallbacks,
};
