import type { Operations, Shell } from "./shell";

/** Chromium knows the audio tracks of a file only behind a switch; without it a file has one track. */
interface AudioTracks {
  length: number;
  [index: number]: { enabled: boolean; label: string; language: string };
}
type Video = HTMLVideoElement & { audioTracks?: AudioTracks };

const PROGRESS_EVERY_MS = 250;
const LOOP_CHECK_MS = 30;
/** Media3's codes for a refused link, a lost connection and a file that can't be decoded. */
const BAD_STATUS = 2004;
const NO_CONNECTION = 2001;
const UNREADABLE = 3003;

const languageTags: Record<string, readonly string[]> = {
  BR: ["pt-br", "por", "pt"],
  PT: ["pt-pt", "por", "pt"],
  EN: ["en", "eng"],
  ES: ["es", "spa"],
};

/**
 * The shell's video player in a browser: a surface under the page, outside everything that the page builds,
 * seen through the player page where that is transparent.
 */
export function videoPlayer({ answer }: Shell): Operations {
  let video: Video | undefined;
  let url = "";
  let preferred = "";
  let rate = 1;
  let muted = false;
  let loop: { start: number; end: number } | undefined;

  const surface = document.createElement("div");
  surface.id = "native-player-surface";
  surface.style.cssText = "position:fixed;z-index:-1;overflow:hidden;background:#000;display:none";

  const milliseconds = (seconds: number) => (Number.isFinite(seconds) ? Math.round(seconds * 1000) : 0);
  const progress = () => {
    if (video?.readyState) {
      const { currentTime, duration, paused, ended } = video;
      answer(
        "nativePlayerProgress",
        milliseconds(currentTime),
        milliseconds(duration),
        !paused && !ended,
        url,
      );
    }
  };
  setInterval(() => {
    if (video && !video.paused) progress();
  }, PROGRESS_EVERY_MS);
  setInterval(() => {
    if (video && loop && !video.paused && video.currentTime >= loop.end) video.currentTime = loop.start;
  }, LOOP_CHECK_MS);

  function place(left: number, top: number, width: number, height: number, viewportWidth: number): void {
    const scale = innerWidth / viewportWidth;
    Object.assign(surface.style, {
      left: `${left * scale}px`,
      top: `${top * scale}px`,
      width: `${width * scale}px`,
      height: `${height * scale}px`,
    });
  }

  function release(): void {
    const former = video;
    video = undefined;
    former?.pause();
    former?.removeAttribute("src");
    former?.load();
    former?.remove();
    surface.style.display = "none";
  }

  function tracksOf({ audioTracks }: Video) {
    return Array.from({ length: audioTracks?.length ?? 1 }, (_, index) => {
      const track = audioTracks?.[index];
      // What encoders write into every track says nothing.
      const label = track?.label === "SoundHandler" ? "" : (track?.label ?? "");
      return { index, language: track?.language || "und", label, number: index + 1 };
    });
  }

  function selectTrack(index: number): boolean {
    const tracks = video?.audioTracks;
    if (!tracks) return index === 0;
    if (!tracks[index]) return false;
    for (let other = 0; other < tracks.length; other++) {
      const track = tracks[other];
      if (track) track.enabled = other === index;
    }
    return true;
  }

  /** The element only says that it failed; the link itself says why. */
  async function reportError(failed: Video, source: string): Promise<void> {
    const message = failed.error?.message || "Source error";
    const status = await fetch(source, { headers: { Range: "bytes=0-0" } }).then(
      (response) => response.status,
      () => 0,
    );
    if (failed !== video) return;
    const code = status === 0 ? NO_CONNECTION : status >= 400 ? BAD_STATUS : UNREADABLE;
    answer("nativePlayerError", message, code, status >= 400 ? status : 0);
  }

  function start(
    plays: boolean,
    source: string,
    subtitleURL: string,
    isAudio: boolean,
    rect: [left: number, top: number, width: number, height: number, viewportWidth: number],
    startMs: number,
  ): void {
    release();
    const next: Video = document.createElement("video");
    video = next;
    url = source;
    next.playsInline = true;
    next.autoplay = plays;
    next.muted = muted;
    next.defaultPlaybackRate = rate;
    next.playbackRate = rate;
    next.style.cssText = "width:100%;height:100%;object-fit:contain";

    const on = (event: string, act: () => void) =>
      next.addEventListener(event, () => {
        if (next === video) act();
      });
    on("loadedmetadata", () => {
      if (startMs > 0) next.currentTime = startMs / 1000;
      const tracks = tracksOf(next);
      const tags = languageTags[preferred] ?? [];
      const wanted = tags
        .map((tag) => tracks.find(({ language }) => language.toLowerCase() === tag))
        .find(Boolean);
      const selected = wanted?.index ?? 0;
      selectTrack(selected);
      const { duration, videoWidth, videoHeight } = next;
      answer(
        "nativePlayerReady",
        milliseconds(duration),
        videoWidth,
        videoHeight,
        JSON.stringify(tracks),
        selected,
      );
      progress();
    });
    on("resize", () => answer("nativeVideoSizeChanged", next.videoWidth, next.videoHeight));
    for (const event of ["playing", "pause", "seeked"]) on(event, progress);
    on("ended", () => answer("nativePlayerEnded", source));
    on("error", () => reportError(next, source));
    if (subtitleURL) followSubtitles(next, subtitleURL);

    next.src = source;
    surface.replaceChildren(next);
    surface.style.display = isAudio ? "none" : "block";
    place(...rect);
    document.documentElement.append(surface);
  }

  function followSubtitles(next: Video, subtitleURL: string): void {
    const track = document.createElement("track");
    track.src = subtitleURL;
    next.append(track);
    track.track.mode = "hidden";
    const report = () => {
      if (next === video) answer("nativeSubtitleCueChanged", milliseconds(next.currentTime));
    };
    track.track.addEventListener("cuechange", report);
    track.addEventListener("load", () => next.addEventListener("seeked", report));
  }

  // A phone stops a video whose app is left; a podcast goes on.
  document.addEventListener("visibilitychange", () => {
    if (!document.hidden || !video || video.paused || surface.style.display === "none") return;
    video.pause();
    progress();
    answer("nativePlayerSuspended");
  });

  const seek = (positionMs: number) => {
    if (video) video.currentTime = positionMs / 1000;
  };
  const play = () => void video?.play().catch(progress);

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
      start(true, source, subtitleURL, isAudio, [left, top, width, height, viewport], ms);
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
    nativeVideoSelectAudioTrack(index) {
      if (selectTrack(index)) answer("nativeAudioTrackChanged", index);
      else answer("nativeAudioTrackError", "");
    },
    nativeVideoSetSentenceLoop(startMs, endMs) {
      loop = startMs >= 0 ? { start: startMs / 1000, end: endMs / 1000 } : undefined;
    },
    updateNativeVideoFrame: place,
  };
}
