import { createHash } from "node:crypto";
import { existsSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { build } from "vite";
import { buildWordData } from "../tools/build-words";

const SOURCES = [
  "app",
  "content/words",
  "platform/bridge",
  "platform/build.ts",
  "tools/build-words.ts",
  "tools/words",
  "package-lock.json",
  "vite.config.ts",
];
const STAMP = "dist/built-from";

/**
 * Builds what the server hands out: the page, its word files and the browser's bridge, all in dist/. Does
 * nothing while dist/ fits the sources.
 */
export async function buildAll(): Promise<void> {
  const state = sourceState();
  if (existsSync(STAMP) && readFileSync(STAMP, "utf8") === state) return;
  rmSync(STAMP, { force: true });
  buildWordData();
  await build({ logLevel: "warn" });
  await buildBridge();
  writeFileSync(STAMP, state);
}

/** Changes with every file that is added, removed or written. */
function sourceState(): string {
  const hash = createHash("sha256");
  for (const source of SOURCES) {
    const names = statSync(source).isDirectory()
      ? readdirSync(source, { recursive: true, encoding: "utf8" }).sort()
      : [""];
    for (const name of names) {
      const path = join(source, name);
      // The build itself puts the fonts there.
      if (path.startsWith(join("app", "public", "fonts")) || path === join("app", "public")) continue;
      const { size, mtimeMs } = statSync(path);
      hash.update(`${path}\n${size}\n${mtimeMs}\n`);
    }
  }
  return hash.digest("hex");
}

/** A classic script, so that it runs before the page's own module. */
async function buildBridge(): Promise<void> {
  await build({
    configFile: false,
    logLevel: "warn",
    build: {
      outDir: "dist/bridge",
      lib: {
        entry: "platform/bridge/index.ts",
        formats: ["iife"],
        name: "veltranaBridge",
        fileName: () => "bridge.js",
      },
    },
  });
}
