/*
 * Produces the sounds of an episode as arrays of mono samples. Speech comes from the program
 * espeak-ng, which must be installed and blocks the process while it runs; its output is trimmed
 * and brought to a common level. The opening notes are computed directly. Both use one sample
 * rate, so they can be added into the same track, and the WAV writer puts that rate in its header.
 */
import { execFileSync } from "node:child_process";
import { writeFileSync } from "node:fs";
import type { MediaLanguage } from "../../app/shared/constants";

/**
 * `speak` takes over the synthesizer's samples without resampling, so this must equal the rate of
 * its output.
 */
export const SAMPLE_RATE = 22_050;

const LANGUAGE_VOICE: Record<MediaLanguage, string> = { BR: "pt-br", PT: "pt", EN: "en-gb", ES: "es" };

/** By the kinds of the casts: the synthesizer's variant, its pitch (0 to 99) and its share of the pace. */
const VOICES: Record<string, { variant: string; pitch: number; pace: number }> = {
  woman: { variant: "f2", pitch: 50, pace: 1 },
  man: { variant: "m3", pitch: 50, pace: 1 },
  "old woman": { variant: "f5", pitch: 32, pace: 0.92 },
  "old man": { variant: "m7", pitch: 30, pace: 0.92 },
};

/** Words a minute: beginners hear every word apart, advanced learners an everyday pace. */
const PACE: Record<string, number> = { A1: 122, A2: 134, B1: 146, B2: 152, C1: 164 };

/**
 * The root mean square to which each line is brought.
 */
const LOUDNESS = 0.11;
const SILENCE = 0.012;

/** One spoken line: samples from -1 to 1, without the silence around them, all lines equally loud. */
export function speak(text: string, language: MediaLanguage, kind: string, level: string): Float32Array {
  const voice = VOICES[kind];
  const pace = PACE[level];
  if (!voice || !pace) throw new Error(`No voice for a ${kind} at ${level}`);
  // No shell is involved, so quotes and other signs in the text arrive unchanged. The pace is
  // rounded to whole words: an old man at A1 gets 122 × 0.92, so 112.
  const wav = execFileSync("espeak-ng", [
    ...["-v", `${LANGUAGE_VOICE[language]}+${voice.variant}`],
    ...["-p", String(voice.pitch), "-s", String(Math.round(pace * voice.pace))],
    ...["--stdout", text],
  ]);
  const header = 44;
  // The length follows from the number of bytes after the header, two for each sample; the sizes
  // in the header are not read.
  const samples = new Float32Array((wav.length - header) >> 1);
  for (let index = 0; index < samples.length; index += 1) {
    samples[index] = wav.readInt16LE(header + index * 2) / 32_768;
  }
  let start = samples.findIndex((sample) => Math.abs(sample) > SILENCE);
  let end = samples.findLastIndex((sample) => Math.abs(sample) > SILENCE);
  // Must come before the margin is applied, which would turn the -1 for "not found" into a valid
  // 0.
  if (start < 0) throw new Error(`No speech for "${text}"`);
  // Keeps about 9 ms before and 27 ms after the speech, so that soft beginnings and endings are
  // not clipped.
  start = Math.max(0, start - 200);
  end = Math.min(samples.length, end + 600);
  const spoken = samples.slice(start, end);
  // A line with a root mean square of 0.055 is doubled. Peaks that then pass 0.95 are flattened.
  const gain = LOUDNESS / Math.sqrt(spoken.reduce((sum, sample) => sum + sample * sample, 0) / spoken.length);
  return spoken.map((sample) => Math.max(-0.95, Math.min(0.95, sample * gain)));
}

/** A few soft notes that open an episode: [semitones above A4, seconds]. */
export function melody(notes: [number, number][]): Float32Array {
  // Leaves the last note 1.4 seconds to fade. At least one note is needed, as an empty list gives
  // no valid length.
  const length = Math.ceil((Math.max(...notes.map(([, start]) => start)) + 1.4) * SAMPLE_RATE);
  const samples = new Float32Array(length);
  for (const [semitones, start] of notes) {
    // Twelve semitones double the frequency: 12 gives 880 Hz, -12 gives 220 Hz.
    const frequency = 440 * 2 ** (semitones / 12);
    const first = Math.round(start * SAMPLE_RATE);
    for (let index = first; index < length; index += 1) {
      const time = (index - first) / SAMPLE_RATE;
      const wave =
        Math.sin(2 * Math.PI * frequency * time) +
        0.35 * Math.sin(2 * Math.PI * frequency * 4 * time) * Math.exp(-18 * time);
      // The last factor raises the note from zero within 5 ms, which avoids a click at its start.
      samples[index] = (samples[index] ?? 0) + 0.1 * wave * Math.exp(-4.5 * time) * Math.min(1, time * 200);
    }
  }
  return samples;
}

/** Writes samples as a WAV file. */
export function writeSound(file: string, samples: Float32Array) {
  const data = Buffer.alloc(44 + samples.length * 2);
  data.write("RIFF", 0);
  // The size in a RIFF header leaves out the first eight bytes.
  data.writeUInt32LE(data.length - 8, 4);
  data.write("WAVEfmt ", 8);
  data.writeUInt32LE(16, 16);
  data.writeUInt16LE(1, 20);
  data.writeUInt16LE(1, 22);
  data.writeUInt32LE(SAMPLE_RATE, 24);
  // Bytes a second for one channel of 16 bits; it must change together with the channel count,
  // frame size and bit depth around it.
  data.writeUInt32LE(SAMPLE_RATE * 2, 28);
  data.writeUInt16LE(2, 32);
  data.writeUInt16LE(16, 34);
  data.write("data", 36);
  data.writeUInt32LE(samples.length * 2, 40);
  for (const [index, sample] of samples.entries()) {
    // Clamped first, because `writeInt16LE` throws for values outside 16 bits.
    data.writeInt16LE(Math.round(Math.max(-1, Math.min(1, sample)) * 32_767), 44 + index * 2);
  }
  writeFileSync(file, data);
}
