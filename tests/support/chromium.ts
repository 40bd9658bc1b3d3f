import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";

/** The Chromium to test with: the setting CHROMIUM, else the first one on the PATH. */
export function findChromium(): string | undefined {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const folders = (process.env.PATH ?? "").split(delimiter);
  return ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable"]
    .flatMap((name) => folders.map((folder) => join(folder, name)))
    .find((path) => existsSync(path));
}

export function requireChromium(): string {
  const path = findChromium();
  if (path) return path;
  throw new Error("No Chromium found. Install one, or name its program in the setting CHROMIUM.");
}

export const chromiumArguments = [
  // Containers and root accounts have no sandbox; only this app's own pages are opened.
  "--no-sandbox",
  "--autoplay-policy=no-user-gesture-required",
  "--mute-audio",
  // Lets the bridge's player tell the languages of a video apart.
  "--enable-blink-features=AudioVideoTracks",
];
