import { defineConfig } from "vite";
import { appFonts } from "./tools/fonts.ts";

export default defineConfig({
  root: "app",
  // The native shell serves the page from a folder of its own, so every address in it is relative.
  base: "./",
  build: { outDir: "../dist/page", emptyOutDir: true, target: "es2022" },
  plugins: [appFonts()],
});
