import { copyFileSync, mkdirSync, readdirSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import { defineConfig } from "vite";

const fontPackages = createRequire(import.meta.url);
const fontFolder = "app/public/fonts";

/**
 * The page names its fonts by path ("fonts/…"), so that frames and the native shell find them too. The files
 * come from their packages, the Chinese face in slices by character range.
 */
function collectFonts(): void {
  mkdirSync(fontFolder, { recursive: true });
  const inter = dirname(fontPackages.resolve("inter-ui/package.json"));
  copyFileSync(join(inter, "variable/InterVariable.woff2"), join(fontFolder, "InterVariable.woff2"));
  for (const [family, pattern] of [
    ["noto-sans-sc", /-wght-normal\.woff2$/],
    ["nunito-sans", /-latin(-ext)?-wght-(normal|italic)\.woff2$/],
  ] as const) {
    const files = join(dirname(fontPackages.resolve(`@fontsource-variable/${family}/package.json`)), "files");
    for (const file of readdirSync(files).filter((name) => pattern.test(name)))
      copyFileSync(join(files, file), join(fontFolder, file));
  }
}

export default defineConfig({
  root: "app",
  // The native shell serves the page from a folder of its own, so every address in it is relative.
  base: "./",
  build: { outDir: "../dist/page", emptyOutDir: true, target: "es2022" },
  plugins: [{ name: "collect-fonts", buildStart: collectFonts }],
});
