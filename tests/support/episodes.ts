import { copyFileSync, mkdirSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import type { Page } from "playwright-core";
import type { PlatformServer } from "../../platform/server";
import { shareResources } from "./catalog";

/** The clip is 40 seconds long and has a Portuguese and an English audio track. */
const clip = new URL("clip.mp4", import.meta.url);

/** A sentence every four seconds, spoken for three. */
const sentences = ["Bom dia.", "Tudo bem?", "A mala azul é minha.", "Vamos pegar o trem!", "Até amanhã."];
const subtitles = Array.from({ length: 10 }, (_, index) => {
  const second = (value: number) => `00:00:${String(value).padStart(2, "0")}.000`;
  return `${second(index * 4)} --> ${second(index * 4 + 3)}\n${sentences[index % 5]}\n第${index + 1}句`;
});

/** Shares one title with real episodes, so that it stands first in the catalog. */
export function shareEpisodes(server: PlatformServer, count = 3): void {
  const numbers = Array.from({ length: count }, (_, index) => index + 1);
  const put = (key: string, write: (path: string) => void) => {
    const path = server.files.pathOf(key);
    mkdirSync(dirname(path), { recursive: true });
    write(path);
    return key;
  };
  const text = `WEBVTT\n\n${subtitles.join("\n\n")}\n`;
  shareResources(server, 1, () => ({
    title: "Rua Sete",
    videoFileNames: numbers.map((number) => `Episode ${number}`),
    videoObjectKeys: numbers.map((number) => put(`videos/${number}.mp4`, (path) => copyFileSync(clip, path))),
    subtitleTracks: numbers.map((number) => ({
      mediaType: "video",
      episodeIndex: number - 1,
      language: "BR",
      fileName: `${number}.vtt`,
      objectKey: put(`videos/${number}.vtt`, (path) => writeFileSync(path, text)),
    })),
  }));
}

/** What the learner hears and sees: the media itself, wherever it plays, and what the page says about it. */
export function watch(page: Page) {
  return page.evaluate(() => {
    const video = document.querySelector("video");
    const text = (selector: string) => {
      const element = document.querySelector(selector);
      return element?.checkVisibility() ? (element.textContent ?? "").trim() : "";
    };
    return {
      source: /\d+\.mp4/.exec(video?.src ?? "")?.[0] ?? video?.src,
      time: video?.currentTime ?? 0,
      plays: video ? !video.paused && !video.ended : false,
      rate: video?.playbackRate,
      muted: video?.muted,
      clock: text("#player-current-time"),
      sentence: text(".active-line"),
      translation: text(".active-translation"),
      row: text(".player-transcript-row.active"),
      message: text("#player-loading"),
    };
  });
}
