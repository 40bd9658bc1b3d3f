import { defineConfig } from "vite";
import { appFonts } from "./tools/fonts.ts";

export default defineConfig({
  root: "app",
  // The native shell serves the page from a folder of its own, so every address in it is relative.
  base: "./",
  build: {
    outDir: "../dist/page",
    emptyOutDir: true,
    target: "es2022",
    modulePreload: { polyfill: false },
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: [
            { name: "start", tags: ["$initial"], priority: 1 },
            // What an area needs only later is one file.
            { debugName: "areas", name: (file) => /\/app\/([^/]+)\/[^/]+\.ts$/.exec(file)?.[1] ?? null },
          ],
        },
      },
    },
  },
  plugins: [appFonts()],
});
