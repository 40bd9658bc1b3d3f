import { build } from "vite";
import { buildWordData } from "../tools/build-words";

/** Builds what the server hands out: the page, its word files and the browser's bridge, all in dist/. */
export async function buildAll(): Promise<void> {
  buildWordData();
  await build({ logLevel: "warn" });
  await buildBridge();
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
