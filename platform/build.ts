import { build } from "vite";

/** Builds what the server hands out: the page in dist/page and the browser's bridge beside it. */
export async function buildAll(): Promise<void> {
  await Promise.all([build({ logLevel: "warn" }), buildBridge()]);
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
