/*
 * Turns the lines of an episode into one sound track per language, together with the times at
 * which each line is heard. All lines are spoken first, because the longest version of a line
 * decides when the next one starts in every language. Only when this shared timeline is known are
 * the tracks, all of one length, created and mixed. The loudness of a finished track can then be
 * measured at any moment, and the encoder options label the tracks by language.
 */
import type { MediaLanguage } from "../../app/shared/constants";
import type { Character, Episode, Resource } from "./dialogues";
import { melody, SAMPLE_RATE, speak } from "./speech";

export interface Moment {
  start: number;
  end: number;
}

/** When everything of an episode is heard. The lines start together in all its languages. */
export interface Soundtrack {
  /**
   * Length of the whole episode; every track has this length, rounded up to a whole sample.
   */
  seconds: number;
  /** For each line of the dialogue, when it is spoken in each language. */
  lines: Partial<Record<MediaLanguage, Moment>>[];
  samples: Partial<Record<MediaLanguage, Float32Array>>;
}

/**
 * The first line starts here, while the last opening note may still be fading; both are then
 * mixed.
 */
const OPENING = 1.6;
const ENDING = 1.5;
/** Seconds between two lines: time to think for beginners. */
const PAUSES: Record<string, number> = { A1: 0.75, A2: 0.6, B1: 0.5, B2: 0.5, C1: 0.4 };

const MELODIES: [number, number][][] = [
  [
    [-5, 0],
    [0, 0.18],
    [4, 0.36],
    [7, 0.54],
  ],
  [
    [3, 0],
    [-2, 0.2],
    [3, 0.4],
    [7, 0.6],
  ],
  [
    [0, 0],
    [7, 0.18],
    [4, 0.36],
    [12, 0.54],
  ],
  [
    [-2, 0],
    [2, 0.2],
    [5, 0.4],
    [2, 0.6],
  ],
];

/**
 * Adds to what the track already holds, so overlapping sounds are both heard. Whatever runs past
 * the end of the track is cut off.
 */
function add(track: Float32Array, sound: Float32Array, seconds: number) {
  const first = Math.round(seconds * SAMPLE_RATE);
  for (let index = 0; index < sound.length && first + index < track.length; index += 1) {
    track[first + index] = (track[first + index] ?? 0) + (sound[index] ?? 0);
  }
}

export function record(episode: Episode, resource: Resource, cast: Character[], tune: number): Soundtrack {
  // The last level listed decides both the pace of speech and the pauses.
  const level = resource.levels.at(-1) ?? "";
  const pause = PAUSES[level] ?? 0.5;
  // A speaker who is not in the cast gets an empty kind, for which `speak` throws.
  const kinds = new Map(cast.map(({ name, kind }) => [name, kind]));
  const spoken = episode.lines.map(({ speaker, text }) =>
    resource.languages.map((language) => ({
      language,
      sound: speak(text[language] ?? "", language, kinds.get(speaker) ?? "", level),
    })),
  );

  let time = OPENING;
  const lines = spoken.map((versions) => {
    const start = time;
    const moments: Partial<Record<MediaLanguage, Moment>> = {};
    for (const { language, sound } of versions) {
      moments[language] = { start, end: start + sound.length / SAMPLE_RATE };
    }
    // The longest version sets the next start. At A1, versions of 2.0 and 2.4 seconds that start
    // at 1.6 put the next line at 1.6 + 2.4 + 0.75 = 4.75. This needs at least one language, since
    // the maximum of nothing is minus infinity.
    time = Math.max(...Object.values(moments).map(({ end }) => end)) + pause;
    return moments;
  });
  // The pause added after the last line is taken off again.
  const seconds = time - pause + ENDING;

  // Tunes go round: 5 picks the same melody as 1.
  const opening = melody(MELODIES[tune % MELODIES.length] ?? []);
  const samples: Partial<Record<MediaLanguage, Float32Array>> = {};
  for (const language of resource.languages) {
    const track = new Float32Array(Math.ceil(seconds * SAMPLE_RATE));
    add(track, opening, 0.1);
    for (const [index, versions] of spoken.entries()) {
      const sound = versions.find((version) => version.language === language)?.sound;
      if (sound) add(track, sound, lines[index]?.[language]?.start ?? 0);
    }
    samples[language] = track;
  }
  return { seconds, lines, samples };
}

/** How loud a track is around a moment, from 0 (silent) to about 1. */
export function loudness(track: Float32Array, seconds: number, span = 0.07): number {
  // The window is cut at the ends of the track, and one wholly outside gives 0. The result is the
  // root mean square times 5, so a level of 0.11 gives 0.55.
  const from = Math.max(0, Math.round((seconds - span / 2) * SAMPLE_RATE));
  const to = Math.min(track.length, Math.round((seconds + span / 2) * SAMPLE_RATE));
  let sum = 0;
  for (let index = from; index < to; index += 1) sum += (track[index] ?? 0) ** 2;
  return to > from ? Math.sqrt(sum / (to - from)) * 5 : 0;
}

const TRACK_NAMES: Record<MediaLanguage, [code: string, name: string]> = {
  BR: ["por", "Português (Brasil)"],
  PT: ["por", "Português (Portugal)"],
  EN: ["eng", "English"],
  ES: ["spa", "Español"],
};

/** How ffmpeg writes speech: mono, a little softer; the same input always gives the same file. */
export function audioOptions(languages: MediaLanguage[]): string[] {
  // The limiter stands last so that it holds down peaks which the echo and the gain have raised.
  const filters = [
    "highpass=f=80",
    "equalizer=f=260:t=q:w=1:g=2",
    "equalizer=f=3400:t=q:w=1.2:g=-2",
    "aecho=0.9:0.7:19|31:0.10|0.06",
    "volume=4dB",
    "alimiter=limit=0.7:level=false",
  ];
  return [
    ...["-af", filters.join(), "-c:a", "aac", "-b:a", "32k", "-ac", "1"],
    ...["-map_metadata", "-1", "-fflags", "+bitexact", "-flags", "+bitexact"],
    ...languages.flatMap((language, index) => {
      const [code, name] = TRACK_NAMES[language];
      // The index counts the audio streams of the output, so `languages` must be in the order in
      // which the tracks are mapped.
      const track = `-metadata:s:a:${index}`;
      return [track, `language=${code}`, track, `handler_name=${name}`];
    }),
  ];
}
