/**
 * Makes the sample catalog from the dialogues in content/series/: videos, podcasts, subtitles, covers and the
 * list of their records. Needs ffmpeg, espeak-ng and Chromium; the results are committed, so that nothing else does.
 *
 * npm run make:media            everything
 * npm run make:media -- NAME    only the files of series whose name contains NAME
 */
import { execFileSync } from "node:child_process";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type Browser, chromium } from "playwright-core";
import type { MediaLanguage } from "../app/shared/constants";
import { requireChromium } from "../tests/support/chromium";
import { catalogOf, folderOf, isPodcast } from "./media/catalog";
import { paintCover } from "./media/covers";
import { type Resource, readSeries, type Series } from "./media/dialogues";
import { film } from "./media/film";
import { audioOptions, record } from "./media/soundtrack";
import { writeSound } from "./media/speech";
import { subtitlesOf } from "./media/subtitles";

const TARGET = "content/media";
/**
 * So many jobs run side by side. The ffmpeg call for a podcast is synchronous, though, and holds
 * up the others until it ends.
 */
const AT_ONCE = 3;

/**
 * Files are numbered from 1, as in the keys of `recordOf`: index 0 of a video gives 1.mp4 and, for
 * BR, 1.BR.vtt.
 */
async function makeEpisode(browser: Browser, series: Series, resource: Resource, index: number) {
  const episode = resource.episodes[index];
  if (!episode) return;
  const file = (ending: string) => join(TARGET, folderOf(series, resource), `${index + 1}.${ending}`);
  // Subtitles, picture and audio all take their times from this one recording, which keeps them in
  // step.
  const sound = record(episode, resource, series.cast, series.title.length);
  const work = mkdtempSync(join(tmpdir(), "make-media-"));
  try {
    const sounds: Partial<Record<MediaLanguage, string>> = {};
    for (const language of resource.languages) {
      const name = join(work, `${language}.wav`);
      writeSound(name, sound.samples[language] ?? new Float32Array());
      writeFileSync(file(`${language}.vtt`), subtitlesOf(episode, sound, language));
      sounds[language] = name;
    }
    if (isPodcast(resource)) {
      // `sounds` was filled in the order of `resource.languages`, so the inputs stand in the same
      // order as the languages given to `audioOptions`.
      const inputs = Object.values(sounds).flatMap((name) => ["-i", name]);
      const options = audioOptions(resource.languages);
      execFileSync("ffmpeg", ["-y", "-loglevel", "error", ...inputs, ...options, file("m4a")]);
    } else {
      await film(browser, series, episode, sound, sounds, file("mp4"));
    }
    console.log(`${series.title}: ${episode.title} (${sound.seconds.toFixed(1)} s)`);
  } finally {
    // The WAV files are needed only until ffmpeg has ended, and they go even if a step fails.
    rmSync(work, { recursive: true });
  }
}

const [wanted = ""] = process.argv.slice(2);
/**
 * All series are read even when a name narrows the work, because the list written at the end
 * covers them all.
 */
const all = readSeries("content/series");
const browser = await chromium.launch({ executablePath: requireChromium() });
try {
  const jobs: (() => Promise<void>)[] = [];
  for (const series of all.filter(({ slug }) => slug.includes(wanted))) {
    for (const resource of series.resources) {
      const folder = join(TARGET, folderOf(series, resource));
      // Emptied first, so that no file of a removed episode stays behind; the catalog's test
      // accepts no extra files.
      rmSync(folder, { recursive: true, force: true });
      mkdirSync(folder, { recursive: true });
      jobs.push(() => paintCover(browser, series, resource, join(folder, "cover.jpg")));
      jobs.push(...resource.episodes.map((_, index) => () => makeEpisode(browser, series, resource, index)));
    }
  }
  // A worker takes the next job when its last one is done. Nothing is awaited between the check
  // and `shift`, so two workers can't get the same job.
  const work = async () => {
    for (let job = jobs.shift(); job; job = jobs.shift()) await job();
  };
  // One failing job rejects the whole, and then the list below isn't written.
  await Promise.all(Array.from({ length: AT_ONCE }, work));
} finally {
  await browser.close();
}
const list = join(TARGET, "catalog.json");
writeFileSync(list, JSON.stringify(catalogOf(all)));
execFileSync("npx", ["biome", "format", "--write", list], { stdio: "ignore" });
