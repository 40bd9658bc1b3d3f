import { chromium } from "playwright-core";
import type { TestProject } from "vitest/node";
import { buildAll } from "../../platform/build";
import { chromiumArguments, requireChromium } from "./chromium";

declare module "vitest" {
  interface ProvidedContext {
    chromium: string;
  }
}

/** Builds the app once and starts the one Chromium that all browser tests share. */
export default async function setup(project: TestProject): Promise<() => Promise<void>> {
  const executablePath = requireChromium();
  await buildAll();
  const browser = await chromium.launchServer({ executablePath, args: chromiumArguments });
  project.provide("chromium", browser.wsEndpoint());
  return () => browser.close();
}
