/*
 * Runs the chosen benchmarks one after another, so that they don't compete for the machine. They
 * share one build, one server with a temporary data directory and one browser, and the lines each
 * returns are printed under its name.
 */
import { mkdtempSync, readdirSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium } from "playwright-core";
import { buildAll } from "../platform/build";
import { createServer } from "../platform/server";
import { chromiumArguments, requireChromium } from "../tests/support/chromium";
import type { Benchmark } from "./benchmarks/benchmark";

/** Runs the benchmarks in tools/benchmarks/, all or those whose file name contains the given text. */
const wanted = process.argv[2] ?? "";
/**
 * The shared helpers in benchmark.ts are no benchmark and stay out. With "media", media-home is
 * chosen; an empty text matches every name.
 */
const names = readdirSync(new URL("benchmarks/", import.meta.url))
  .map((file) => file.replace(/\.ts$/, ""))
  .filter((name) => name !== "benchmark" && name.includes(wanted));

await buildAll();
const dataDir = mkdtempSync(join(tmpdir(), "veltrana-bench-"));
const server = await createServer({ dataDir });
const browser = await chromium.launch({ executablePath: requireChromium(), args: chromiumArguments });
try {
  for (const name of names) {
    const { benchmark } = (await import(`./benchmarks/${name}.ts`)) as { benchmark: Benchmark };
    console.log(`\n${name}`);
    for (const line of await benchmark({ server, browser })) console.log(`  ${line}`);
  }
} finally {
  await browser.close();
  await server.close();
  // The directory goes last, once the server that was given it has closed.
  rmSync(dataDir, { recursive: true, force: true });
}
