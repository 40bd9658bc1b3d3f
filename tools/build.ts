import { build } from "vite";

/** Builds what the server hands out: the page in dist/page. */
export async function buildAll(): Promise<void> {
  await build({ logLevel: "warn" });
}
