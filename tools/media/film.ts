/*
 * Films an episode by drawing it frame by frame in a browser page and sending the pictures to
 * ffmpeg, which joins them with the sound. `scenesOf` divides the lines into scenes with fixed
 * drawings, and `framesOf` works out beforehand, from the times and loudness of the soundtrack,
 * how the people and the view are in every frame. `film` loads a scene's drawing when it changes,
 * lets `drawFrame` set the moving parts and takes the picture. Frames must arrive in order, since
 * ffmpeg knows their time only from their number.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import type { Browser } from "playwright-core";
import type { MediaLanguage } from "../../app/shared/constants";
import type { Episode, Series } from "./dialogues";
import { drawPerson, LOOKS } from "./people";
import { PLACES } from "./places";
import { audioOptions, loudness, type Soundtrack } from "./soundtrack";

/** The places are drawn on 960 × 540 and filmed a little smaller. */
const WIDTH = 960;
const HEIGHT = 540;
/**
 * 853.33 would keep the proportions exactly; 854 is the even number next to it, and the yuv420p
 * format needs even sizes here.
 */
const PICTURE = { width: 854, height: 480 };
/**
 * Used for the times of the frames and for ffmpeg alike, so frame 30 stands at 2.5 seconds in
 * both.
 */
const FRAMES_A_SECOND = 12;

interface Actor {
  name: string;
  x: number;
  facing: 1 | -1;
}

/** A stretch of the film with the same place and people. */
interface Scene {
  /**
   * In seconds from the beginning of the film.
   */
  start: number;
  actors: Actor[];
  drawing: string;
}

/** How one person is drawn in one frame. */
interface Pose {
  tilt: number;
  lift: number;
  /**
   * The number of the mouth to show, from `mouth-0` to `mouth-2`.
   */
  mouth: number;
  blink: boolean;
  /**
   * At 1 the arm is where it was drawn, at 0 it is 120 lower.
   */
  hand: number;
  /**
   * At 1 the person is darkened to 88 percent.
   */
  dim: number;
}

interface Frame {
  scene: number;
  time: number;
  /**
   * Seconds since the scene began. Only `data-travel` runs on it; swaying and flowing follow the
   * time of the whole film.
   */
  sceneTime: number;
  view: string;
  poses: Pose[];
}

/**
 * By the number of people, then by their position in the cast.
 */
const STAGING: Record<number, [x: number, facing: 1 | -1][]> = {
  1: [[430, 1]],
  2: [
    [300, 1],
    [660, -1],
  ],
  3: [
    [170, 1],
    [450, 1],
    [730, -1],
  ],
};

const PERSON_SCALE = 1.22;
const FLOOR = 548;

/** A new scene begins with a new place, or with a person who joins after the others have talked for a while. */
function scenesOf(series: Series, episode: Episode, sound: Soundtrack): Scene[] {
  const looks = LOOKS[series.slug] ?? {};
  const scenes: Scene[] = [];
  let shown = "";
  for (const [index, { place }] of episode.lines.entries()) {
    // The first line of the unbroken stretch in this place. With bar, bar, street, street, index 3
    // gives 1 + 1 = 2; if no other place came before, it is -1 + 1 = 0.
    const from = episode.lines.findLastIndex((line, at) => at < index && line.place !== place) + 1;
    const next = episode.lines.findIndex((line, at) => at > index && line.place !== place);
    const before = episode.lines.slice(from, index + 1);
    // Whoever speaks in the first three lines of the stretch is there from its beginning. With the
    // speakers A, B, A, C the first scene shows A and B, and the fourth line opens a new one with
    // C.
    const opening = episode.lines.slice(from, next < 0 ? undefined : next).slice(0, 3);
    const present = new Set([...opening, ...before].map(({ speaker }) => speaker));
    // In the order of the cast and not of speaking, so that people don't change their order
    // between scenes.
    const names = series.cast.map(({ name }) => name).filter((name) => present.has(name));
    const key = [place, from, ...names].join();
    if (key === shown) continue;
    shown = key;
    const scenery = PLACES[place];
    if (!scenery) throw new Error(`${series.slug}: no place "${place}"`);
    const actors = names.map((name, position): Actor => {
      const [x, facing] = STAGING[names.length]?.[position] ?? [480, 1];
      return { name, x, facing };
    });
    const people = actors.map(({ name, x, facing }) => {
      const look = looks[name];
      if (!look) throw new Error(`${series.slug}: nobody has drawn ${name}`);
      return `<g class="person" transform="translate(${x} ${FLOOR}) scale(${PERSON_SCALE})">${drawPerson(look, facing)}</g>`;
    });
    // A later scene starts 0.25 seconds before its first word. `framesOf` moves on to a line by
    // the same margin, so place and speaker change in the same frame; alter both together.
    scenes.push({
      start: index === 0 ? 0 : startOf(sound, index) - 0.25,
      actors,
      drawing: scenery.back + people.join("") + scenery.front,
    });
  }
  return scenes;
}

function startOf(sound: Soundtrack, line: number): number {
  // One picture serves all languages, so a line starts with its earliest voice and, in `endOf`,
  // ends with its latest. With no voice at all this gives Infinity.
  return Math.min(...Object.values(sound.lines[line] ?? {}).map(({ start }) => start));
}

function endOf(sound: Soundtrack, line: number): number {
  return Math.max(...Object.values(sound.lines[line] ?? {}).map(({ end }) => end));
}

/** Rises from 0 to 1 around `from` and falls back around `to`. */
function during(time: number, from: number, to: number, ease = 0.3): number {
  // Goes smoothly from 0 to 1 within `ease` seconds: halfway, a share of 0.5 gives 0.25 × 2 = 0.5.
  const ramp = (value: number) => {
    const share = Math.max(0, Math.min(1, value / ease));
    return share * share * (3 - 2 * share);
  };
  // From 1 to 3 with an ease of 0.3, the value is 0 at 1, full from 1.3 to 3 and 0 again at 3.3.
  return ramp(time - from) * (1 - ramp(time - to));
}

/** After an exchange seen from afar, the picture goes to whoever speaks, and back. */
function viewOf(line: number, scene: Scene, speaker: string, firstOfScene: boolean, last: boolean): string {
  const actor = scene.actors.find(({ name }) => name === speaker);
  const close = !firstOfScene && !last && scene.actors.length === 2 && line % 5 >= 3;
  if (!close || !actor) return `0 0 ${WIDTH} ${HEIGHT}`;
  const width = 540;
  // The left edge stays between 0 and 420, so the view doesn't leave the drawing. A person at 300
  // facing 1 gives 300 - 10 - 270 = 20, one at 660 facing -1 gives 400.
  const x = Math.max(0, Math.min(WIDTH - width, actor.x - actor.facing * 10 - width / 2));
  // The height of 303.75 keeps the proportions of the whole drawing, so nothing is distorted.
  return `${x} 150 ${width} ${(width * HEIGHT) / WIDTH}`;
}

function framesOf(episode: Episode, sound: Soundtrack, scenes: Scene[]): Frame[] {
  const tracks = Object.values(sound.samples);
  // Rounded up, so that the picture doesn't end before the sound: 61.3 seconds need 736 frames.
  const count = Math.ceil(sound.seconds * FRAMES_A_SECOND);
  return Array.from({ length: count }, (_, number) => {
    const time = number / FRAMES_A_SECOND;
    const scene = scenes.findLastIndex(({ start }) => start <= time);
    const current = scenes[scene];
    const line = Math.max(
      0,
      episode.lines.findLastIndex((_line, index) => startOf(sound, index) - 0.25 <= time),
    );
    const speaker = episode.lines[line]?.speaker ?? "";
    const [start, end] = [startOf(sound, line), endOf(sound, line)];
    // Rises from 0.2 seconds before the first word, is full 0.1 after it and has faded 0.3 after
    // the last.
    const speaking = during(time, start - 0.2, end);
    const firstOfScene = startOf(sound, line) - (current?.start ?? 0) < 0.3 || line === 0;
    const poses = (current?.actors ?? []).map(({ name, x }): Pose => {
      const own = name === speaker ? speaking : 0;
      // The loudest of the languages moves the mouth, since they share the picture. Outside the
      // line's own time it stays at 0.
      const loud = own && time > start && time < end ? Math.max(...tracks.map((t) => loudness(t, time))) : 0;
      // Shifted by where a person stands, so that people don't move in unison. A blink lasts 0.14
      // of every 3.7 seconds, one or two frames.
      const beat = time + x / 100;
      return {
        tilt: own * 2.6 * Math.sin(beat * 2.9),
        lift: own * 2.5 * Math.sin(beat * 4.1),
        mouth: loud > 0.5 ? 2 : loud > 0.16 ? 1 : 0,
        blink: beat % 3.7 < 0.14,
        // A hand goes up in longer sentences only.
        hand: end - start > 1.8 ? own * (0.9 + 0.1 * Math.sin(beat * 5)) : 0,
        dim: (1 - own) * speaking,
      };
    });
    const view = viewOf(
      line,
      current ?? { start: 0, actors: [], drawing: "" },
      speaker,
      firstOfScene,
      line === episode.lines.length - 1,
    );
    return { scene, time, sceneTime: time - (current?.start ?? 0), view, poses };
  });
}

/** Runs in the drawing page: puts everything where it belongs in one frame. */
function drawFrame({ time, sceneTime, view, poses }: Frame) {
  // Playwright sends only the source of this function and the frame to the page. Constants and
  // imports of the module don't exist there, so helpers have to stand inside.
  const numbers = (element: Element, name: string) =>
    (element.getAttribute(name) ?? "").split(" ").map(Number);
  const move = (element: Element, x: number, y: number) =>
    element.setAttribute("transform", `translate(${x.toFixed(2)} ${y.toFixed(2)})`);
  document.querySelector("svg")?.setAttribute("viewBox", view);
  // Positions here and below are set afresh from the frame's numbers, not added to the last ones,
  // so a frame doesn't depend on the one before.
  for (const element of document.querySelectorAll("[data-sway]")) {
    const [dx = 0, dy = 0, period = 1] = numbers(element, "data-sway");
    const swing = Math.sin((time / period) * 2 * Math.PI);
    move(element, dx * swing, dy * swing);
  }
  for (const element of document.querySelectorAll("[data-flow]")) {
    const [speed = 0, distance = 1] = numbers(element, "data-flow");
    // Starts again after `distance`: a speed of 20 and a distance of 100 give 20 after 6 seconds.
    // The jump stays unseen only if the drawing repeats at that distance.
    move(element, (speed * time) % distance, 0);
  }
  for (const element of document.querySelectorAll("[data-travel]")) {
    const [from = 0, to = 0, seconds = 1] = numbers(element, "data-travel");
    // Limited to 1, so that the thing stops at `to` and stays there for the rest of the scene.
    const share = Math.min(1, sceneTime / seconds);
    move(element, from + (to - from) * share * share * (3 - 2 * share), 0);
  }
  // People are matched to their poses by order alone: both the drawing and the poses follow the
  // scene's `actors`.
  for (const [index, person] of document.querySelectorAll<SVGGElement>(".person").entries()) {
    const pose = poses[index];
    if (!pose) continue;
    person.style.filter = pose.dim > 0.01 ? `brightness(${(1 - pose.dim * 0.12).toFixed(3)})` : "";
    for (const head of person.querySelectorAll(".head")) {
      head.setAttribute(
        "transform",
        `translate(0 ${pose.lift.toFixed(2)}) rotate(${pose.tilt.toFixed(2)} 0 -160)`,
      );
    }
    for (const eyes of person.querySelectorAll<SVGGElement>(".eyes")) {
      eyes.style.transform = pose.blink ? "scaleY(0.12)" : "";
    }
    for (const mouth of [0, 1, 2]) {
      const element = person.querySelector<SVGGElement>(`.mouth-${mouth}`);
      if (element) element.style.display = pose.mouth === mouth ? "" : "none";
    }
    const arm = person.querySelector(".arm");
    if (arm) move(arm, 0, (1 - pose.hand) * 120);
  }
}

// The compiler that runs this script wraps named functions in a helper that the page doesn't know.
const page = (drawing: string) =>
  `<script>var __name = (value) => value</script><body style="margin:0"><svg width="${PICTURE.width}" height="${PICTURE.height}" viewBox="0 0 ${WIDTH} ${HEIGHT}" style="display:block">${drawing}</svg>`;

/** Draws an episode and writes it with its sound; `sounds` names a WAV file for each language. */
export async function film(
  browser: Browser,
  series: Series,
  episode: Episode,
  sound: Soundtrack,
  sounds: Partial<Record<MediaLanguage, string>>,
  file: string,
): Promise<void> {
  const scenes = scenesOf(series, episode, sound);
  const frames = framesOf(episode, sound, scenes);
  const languages = Object.keys(sounds) as MediaLanguage[];
  // As large as the SVG, so a screenshot holds just the picture.
  const tab = await browser.newPage({ viewport: PICTURE });
  const camera = await tab.context().newCDPSession(tab);
  // Input 0 is the pictures from standard input and the sounds follow from 1, which is why the
  // audio is mapped with `index + 1`. The fade at the end takes the last 8 frames, and a key frame
  // comes at least every 240 frames, or 20 seconds.
  const encoder = spawn(
    "ffmpeg",
    [
      ...`-y -loglevel error -f image2pipe -c:v png -framerate ${FRAMES_A_SECOND} -i -`.split(" "),
      ...Object.values(sounds).flatMap((name) => ["-i", name]),
      ...["-map", "0:v", ...languages.flatMap((_, index) => ["-map", `${index + 1}:a`])],
      ...["-vf", `fade=in:0:6,fade=out:${frames.length - 8}:8,format=yuv420p`],
      ...`-c:v libx264 -profile:v main -preset veryslow -tune animation -crf 31 -threads 2`.split(" "),
      ...["-g", String(FRAMES_A_SECOND * 20), ...audioOptions(languages), "-movflags", "+faststart", file],
    ],
    { stdio: ["pipe", "inherit", "inherit"] },
  );
  // Listened for before the first frame is written, so that the event can't be missed.
  const done = once(encoder, "close");
  let drawn = -1;
  for (const frame of frames) {
    // Loading a drawing is needed only when the scene changes; within a scene `drawFrame` moves
    // what is already there.
    if (frame.scene !== drawn) await tab.setContent(page(scenes[frame.scene]?.drawing ?? ""));
    drawn = frame.scene;
    await tab.evaluate(drawFrame, frame);
    const { data } = await camera.send("Page.captureScreenshot", { format: "png", optimizeForSpeed: true });
    // When the buffer is full, wait until ffmpeg has taken its content; otherwise pictures would
    // pile up in memory.
    if (!encoder.stdin.write(Buffer.from(data, "base64"))) await once(encoder.stdin, "drain");
  }
  // Tells ffmpeg that no more frames follow. Without it the wait below would not end.
  encoder.stdin.end();
  const [code] = await done;
  await tab.close();
  // Also covers an ffmpeg stopped by a signal, whose code is null.
  if (code !== 0) throw new Error(`ffmpeg ended with ${code} for ${file}`);
}
