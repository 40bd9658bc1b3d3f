/*
 * Writes an episode's lines as WebVTT, taking the times from the soundtrack so that text and
 * speech agree.
 */
import type { MediaLanguage } from "../../app/shared/constants";
import type { Episode } from "./dialogues";
import type { Soundtrack } from "./soundtrack";

/**
 * Rounds down to milliseconds: 3725.5 becomes 01:02:05.500.
 */
function stamp(seconds: number): string {
  const parts = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, Math.floor(seconds % 60)];
  const fraction = Math.floor((seconds % 1) * 1000);
  return `${parts.map((part) => String(part).padStart(2, "0")).join(":")}.${String(fraction).padStart(3, "0")}`;
}

/** The subtitles of one language: each cue holds the spoken line and its translation. */
export function subtitlesOf(episode: Episode, sound: Soundtrack, language: MediaLanguage): string {
  const cues = episode.lines.map(({ text, chinese }, index) => {
    const moment = sound.lines[index]?.[language];
    if (!moment) throw new Error(`No ${language} speech for line ${index + 1} of "${episode.title}"`);
    // The extra 0.12 seconds are shorter than the shortest pause, 0.4, so cues do not overlap. The
    // closing line break gives the blank line between cues.
    return `${stamp(moment.start)} --> ${stamp(moment.end + 0.12)}\n${text[language]}\n${chinese}\n`;
  });
  return `WEBVTT\n\n${cues.join("\n")}`;
}
