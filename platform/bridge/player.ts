import { readTracks, type TrackFile } from "./player-tracks";
import type { Operations, Shell } from "./shell";

const PROGRESS_EVERY_MS = 250;
const LOOP_CHECK_MS = 30;
/** Media3's codes for a refused link, a lost connection and a file that can't be decoded. */
const BAD_STATUS = 2004;
const NO_CONNECTION = 2001;
const UNREADABLE = 3003;

const languageTags: Record<string, readonly string[]> = {
  BR: ["pt-BR", "por"],
  PT: ["pt-PT", "por"],
  EN: ["eng"],
  ES: ["spa"],
};

type Rectangle = [left: number, top: number, width: number, height: number, viewportWidth: number];

/** What the page asked to play. */
interface Start {
  source: string;
  subtitleURL: string;
  isAudio: boolean;
  startMs: number;
}

const milliseconds = (seconds: number) => (Number.isFinite(seconds) ? Math.round(seconds * 1000) : 0);

/**
 * The shell's video player in a browser: a surface under the page, outside everything that the page builds,
 * seen through the player page where that is transparent.
 */
export function videoPlayer({ answer }: Shell): Operations {
  let video: HTMLVideoElement | undefined;
  let playing: Start | undefined;
  let file: TrackFile | undefined;
  let selected = 0;
  let preferred = "";
  let rate = 1;
  let muted = false;
  let loop: { start: number; end: number } | undefined;

  const surface = document.createElement("div");
  surface.id = "native-player-surface";
  surface.style.cssText = "position:fixed;z-index:-1;overflow:hidden;background:#000;display:none";

  const progress = () => {
    if (!video?.readyState || !playing) return;
    const { currentTime, duration, paused, ended } = video;
    const isPlaying = !paused && !ended;
    answer(
      "nativePlayerProgress",
      milliseconds(currentTime),
      milliseconds(duration),
      isPlaying,
      playing.source,
    );
  };
  setInterval(() => {
    if (video && !video.paused) progress();
  }, PROGRESS_EVERY_MS);
  setInterval(() => {
    if (video && loop && !video.paused && video.currentTime >= loop.end) video.currentTime = loop.start;
  }, LOOP_CHECK_MS);

  function place(...[left, top, width, height, viewportWidth]: Rectangle): void {
    const scale = innerWidth / viewportWidth;
    const edges = Object.entries({ left, top, width, height });
    for (const [edge, value] of edges) surface.style.setProperty(edge, `${value * scale}px`);
  }

  function release(): void {
    const former = video;
    video = undefined;
    playing = undefined;
    file = undefined;
    if (former?.src.startsWith("blob:")) URL.revokeObjectURL(former.src);
    former?.pause();
    former?.removeAttribute("src");
    former?.load();
    former?.remove();
    surface.style.display = "none";
  }

  /** Without a message of its own: the page has one in the learner's language. */
  function reportFailure(status: number): void {
    const code = status === 0 ? NO_CONNECTION : status >= 400 ? BAD_STATUS : UNREADABLE;
    answer("nativePlayerError", "", code, status >= 400 ? status : 0);
  }

  function start(next: Start): void {
    release();
    const element = document.createElement("video");
    video = element;
    playing = next;
    element.playsInline = true;
    element.autoplay = true;
    element.muted = muted;
    element.defaultPlaybackRate = rate;
    element.playbackRate = rate;
    element.style.cssText = "width:100%;height:100%;object-fit:contain";
    if (next.subtitleURL) followSubtitles(element, next.subtitleURL);
    surface.replaceChildren(element);
    surface.style.display = next.isAudio ? "none" : "block";
    document.documentElement.append(surface);
    load(element, next).catch(({ status = 0 }: { status?: number }) => {
      if (element === video) reportFailure(status);
    });
  }

  /** Opens the file with the track in the language that the learner chose, and reports from then on. */
  async function load(element: HTMLVideoElement, { source, startMs }: Start): Promise<void> {
    const opened = await readTracks(source);
    const tags = languageTags[preferred] ?? [];
    const wanted = tags.flatMap((tag) => opened.tracks.filter(({ language }) => language === tag))[0];
    const first = wanted?.index ?? 0;
    const address = await opened.withTrack(first);
    if (element !== video) return;
    file = opened;
    selected = first;

    const on = (event: string, act: () => void, once = false) =>
      element.addEventListener(event, () => element === video && act(), { once });
    const report = () => {
      // The learner may have chosen another place already.
      if (!element.currentTime) element.currentTime = startMs / 1000;
      const { duration, videoWidth, videoHeight } = element;
      const tracks = JSON.stringify(opened.tracks);
      answer("nativePlayerReady", milliseconds(duration), videoWidth, videoHeight, tracks, selected);
      progress();
    };
    on("loadedmetadata", report, true);
    on("resize", () => answer("nativeVideoSizeChanged", element.videoWidth, element.videoHeight));
    for (const event of ["playing", "pause", "seeked"]) on(event, progress);
    on("ended", () => answer("nativePlayerEnded", source));
    on("error", async () => {
      // The element only says that it failed; the link itself says why.
      const status = await fetch(source, { headers: { Range: "bytes=0-0" } }).then(
        (response) => response.status,
        () => 0,
      );
      if (element === video) reportFailure(status);
    });
    element.src = address;
  }

  function followSubtitles(element: HTMLVideoElement, subtitleURL: string): void {
    const track = document.createElement("track");
    track.src = subtitleURL;
    element.append(track);
    track.track.mode = "hidden";
    const report = () => {
      if (element === video) answer("nativeSubtitleCueChanged", milliseconds(element.currentTime));
    };
    track.track.addEventListener("cuechange", report);
    track.addEventListener("load", () => element.addEventListener("seeked", report));
  }

  /** Goes on at the same place in the other language. */
  async function selectTrack(index: number): Promise<void> {
    const element = video;
    const former = selected;
    if (element && index !== former) {
      selected = index;
      const address = file?.tracks[index] && (await file.withTrack(index).catch(() => undefined));
      // By now another track or another video may have been chosen.
      if (element !== video || selected !== index) return;
      if (!address) {
        selected = former;
        answer("nativeAudioTrackError", "");
        return;
      }
      const { currentTime } = element;
      // It plays on by itself, unless it was paused.
      element.src = address;
      element.currentTime = currentTime;
    }
    if (element) answer("nativeAudioTrackChanged", index);
  }

  // A phone stops a video whose app is left; a podcast goes on.
  document.addEventListener("visibilitychange", () => {
    if (!document.hidden || !video || video.paused || playing?.isAudio) return;
    video.pause();
    progress();
    answer("nativePlayerSuspended");
  });

  const seek = (positionMs: number) => {
    if (video) video.currentTime = positionMs / 1000;
  };
  const play = () => {
    if (!video) return;
    video.autoplay = true;
    video.play().catch(progress);
  };

  return {
    setNativeVideoPreferredLanguage(code) {
      preferred = code;
    },
    startNativeVideo(
      source,
      subtitleURL,
      _title,
      _collection,
      isAudio,
      left,
      top,
      width,
      height,
      viewport,
      ms,
    ) {
      start({ source, subtitleURL, isAudio, startMs: ms });
      place(left, top, width, height, viewport);
    },
    stopNativeVideo: release,
    nativeVideoPlay: play,
    nativeVideoPause() {
      if (!video) return;
      video.autoplay = false;
      video.pause();
    },
    nativeVideoSeek: seek,
    nativeVideoSeekAndPlay(positionMs) {
      seek(positionMs);
      // An element that is told to play at its end begins anew.
      if (video?.paused) play();
    },
    nativeVideoSetSpeed(speed) {
      rate = speed;
      if (!video) return;
      video.defaultPlaybackRate = speed;
      video.playbackRate = speed;
    },
    nativeVideoSetMuted(isMuted) {
      muted = isMuted;
      if (video) video.muted = isMuted;
    },
    nativeVideoSelectAudioTrack: (index) => void selectTrack(index),
    nativeVideoSetSentenceLoop(startMs, endMs) {
      loop = startMs >= 0 ? { start: startMs / 1000, end: endMs / 1000 } : undefined;
    },
    updateNativeVideoFrame: place,
  };
}
