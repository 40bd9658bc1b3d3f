/*
 * Joins the player to the shell, the media side and the account side while its page module stays
 * unloaded until it is needed. The area's table sends actions, layers, moments and native reports
 * on to `page`. Entries that go through `page.loaded?.` only look at a module that is already
 * there and do nothing otherwise. Starts from both ports pass through one `playEpisode`, which
 * uses `player.requestID` to let only the latest press go on after the load; `player.session`
 * tells whether a player is open.
 */
import { playerPort as accountPlayerPort } from "../account/ports";
import { playerPort as mediaPlayerPort } from "../media/ports";
import { type Area, fieldRule } from "../shell/area";
import { closestElement } from "../shell/dom";
import { later } from "../shell/later";
import { connectPort } from "../shell/ports";
import { wordVideosPort } from "./ports";
import { player } from "./state";
import type { PlayerSession } from "./types";

/** Until it is there, nothing of the player is open or plays. */
const page = later(() => import("./page"));
/**
 * Gives undefined until the module has loaded, so an early report from the shell is dropped and
 * doesn't cause a load.
 */
const reports = () => page.loaded?.playerCallbacks;

/** A pending start is dropped when the learner goes elsewhere. */
function dropPendingStart(): void {
  // Nothing is aborted by this: the module goes on loading, but a start that waits for it finds
  // another number afterwards and returns undefined.
  player.requestID += 1;
}

/** The start is pending from the press on, also while the player itself still loads. */
async function playEpisode(
  ...episode: Parameters<typeof page.playEpisode>
): Promise<PlayerSession | undefined> {
  // Each start takes a number of its own before it waits. With `requestID` at 4 the first press
  // gets 5; a second press during the load makes it 6, so the first compares 5 with 6 and ends
  // without playing.
  dropPendingStart();
  const request = player.requestID;
  const { playEpisode: play } = await page.load();
  return request === player.requestID ? play(...episode) : undefined;
}

connectPort(mediaPlayerPort, {
  isOpen: () => player.session !== undefined,
  // The caller can wait for the start to settle, but doesn't get the session.
  async playEpisode(...episode) {
    await playEpisode(...episode);
  },
});
connectPort(accountPlayerPort, {
  async resumeEpisode(seriesID, index, variantID, historyResume) {
    const session = await playEpisode(seriesID, index, variantID, historyResume.episodeID, { historyResume });
    // Another start may have replaced the session by the time this goes on, or none may have
    // begun. Only the session that is still current gets the flag, which `newPlayerSession` sets
    // to false.
    if (session && session === player.session) session.returnToHistory = true;
  },
});

const pickerAction = ({ dataset }: HTMLElement) => {
  // One handler serves both exact names and the whole `player-episode-picker-` family, so the
  // action's name goes along to tell the presses apart.
  page.handlePlayerEpisodePickerAction(dataset.action ?? "", dataset.value);
};

export const playerArea: Area = {
  name: "player",
  actions: {
    "close-player-page": page.leavePlayer,
    "retry-player": page.retryPlayerPlaybackManually,
    "retry-player-subtitles": page.retryPlayerSubtitles,
    "toggle-player-controls": page.togglePlayerControls,
    "player-toggle": page.togglePlayback,
    "player-skip": ({ dataset }) => page.skipPlayer(Number(dataset.value)),
    "player-mute": page.toggleMuted,
    "player-landscape": page.togglePlayerLandscape,
    "player-follow": page.followPlayback,
    "player-seek-cue": page.playFromRow,
    "player-loop": page.togglePlayerSentenceLoop,
    "subtitle-word": page.lookUpSubtitleWord,

    "player-more": page.openPlayerSettings,
    "player-subtitle-menu": page.openPlayerSubtitleSettings,
    "player-subtitle-size-menu": page.openPlayerSubtitleSizeSettings,
    "player-audio-menu": page.openPlayerAudioSettings,
    "player-rate-menu": page.openPlayerRateSettings,
    "close-player-settings": page.closePressedSettings,
    "player-subtitle-mode": ({ dataset }) => page.choosePlayerSubtitleMode(dataset.value),
    "player-subtitle-size": ({ dataset }) => page.choosePlayerSubtitleSize(dataset.value),
    "player-rate": ({ dataset }) => page.choosePlayerRate(dataset.value),
    "player-preference": ({ dataset }) => page.switchPlayerPreference(dataset.value),
    "player-audio-track": ({ dataset }) => page.choosePlayerAudioTrack(Number(dataset.index)),

    "player-sentence-play": page.playPressedSentence,
    "player-sentence-copy": page.copyPressedSentence,
    "player-sentence-favorite": page.favoritePressedSentence,

    "player-episode-picker": pickerAction,
    "close-player-episode-picker": pickerAction,
  },
  actionFamilies: { "player-episode-picker-": pickerAction },
  change: [fieldRule<HTMLInputElement>({ match: "#player-seek", run: page.releaseSeekBar })],
  input: [
    fieldRule<HTMLInputElement>({
      match: "#player-seek",
      run: (bar, event) => {
        // Events dispatched by a script have `isTrusted` false and don't count as a drag. The end
        // of a drag comes through the `change` rule above.
        if (event.isTrusted) page.dragSeekBar(bar);
      },
    }),
  ],
  layers: {
    "sentence-menu": {
      // Without the module the chain gives undefined, which counts as closed, so asking never
      // loads the page.
      isOpen: () => page.loaded?.playerSentenceMenu() !== undefined,
      close: page.closePlayerSentenceMenu,
    },
    "player-settings": {
      isOpen: () => page.loaded?.playerSettingsOverlay() !== undefined,
      close: page.closePlayerSettings,
    },
    "episode-picker": {
      // Reads the session directly: an open picker is part of the state, not an element to look
      // for.
      isOpen: () => player.session?.episodePicker !== undefined,
      close: () => page.closePlayerEpisodePicker(),
    },
    "player-landscape": {
      // There is no comparison here to make a boolean of undefined, hence the explicit false.
      isOpen: () => page.loaded?.playerLeavesLandscapeFirst() ?? false,
      close: () => page.setPlayerLandscape(false),
    },
    player: { isOpen: () => player.session !== undefined, close: page.closePlayerPage },
  },
  moments: {
    hidden: { player: () => page.loaded?.checkpointPlayerHistory(player.session, true) },
    playerSuspended: { player: () => page.loaded?.handlePlayerSuspended() },
    resumed: {
      "player-restore": () => {
        if (player.session?.wordClipNeedsRestore) wordVideosPort.restorePlayer(player.session);
      },
    },
    pageOpening: {
      "playback-request": (className) => {
        // `beginSession` opens its modal with this class, sometimes followed by the landscape
        // classes, so the test looks for a part of the string. Opening the player's own page is no
        // move elsewhere.
        if (!className.includes("player-page")) dropPendingStart();
      },
    },
    pageClosing: { "playback-request": dropPendingStart, player: () => page.loaded?.stopPlayerSession() },
    clicking: {
      "sentence-menu": (event) => {
        // A press inside the menu leaves it open, so that its own buttons can still act on it.
        if (!closestElement(event.target, ".player-sentence-menu")) page.loaded?.closePlayerSentenceMenu();
      },
    },
    keyPressed: { player: (event) => page.loaded?.handlePlayerKey(event) },
  },
  native: {
    // `reports()` is asked anew at every call. This table is built before the module loads, so
    // callbacks stored here directly would stay undefined.
    nativePlayerReady: (...told) => reports()?.nativePlayerReady(...told),
    nativePlayerProgress: (...told) => reports()?.nativePlayerProgress(...told),
    nativeSubtitleCueChanged: (...told) => reports()?.nativeSubtitleCueChanged(...told),
    nativeVideoSizeChanged: (...told) => reports()?.nativeVideoSizeChanged(...told),
    nativePlayerError: (...told) => reports()?.nativePlayerError(...told),
    nativePlayerEnded: (...told) => reports()?.nativePlayerEnded(...told),
    nativeAudioTrackChanged: (...told) => reports()?.nativeAudioTrackChanged(...told),
    nativeAudioTrackError: (...told) => reports()?.nativeAudioTrackError(...told),
    nativeOrientationChanged: (...told) => reports()?.nativeOrientationChanged(...told),
  },
};
