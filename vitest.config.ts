import { defineConfig } from "vitest/config";

// No test measures time, so a busy machine may be slow; the limits only end what hangs.
const common = { environment: "node", testTimeout: 60_000, hookTimeout: 60_000, maxWorkers: 4 } as const;
const inChromium = {
  ...common,
  globalSetup: "tests/support/setup.ts",
  expect: { poll: { timeout: 15_000 } },
  // A real browser on a busy machine may lose a step. What fails twice has a fault.
  retry: 1,
} as const;

// "node": logic beside the code it tests. "browser": what a learner touches, in a real Chromium.
// "pictures" tests nothing: it shows the screens to whoever designs them.
export default defineConfig({
  test: {
    projects: [
      { test: { name: "node", include: ["{app,platform,tools,content}/**/*.test.ts"], ...common } },
      { test: { name: "browser", include: ["tests/**/*.test.ts"], ...inChromium } },
      { test: { name: "pictures", include: ["tests/pictures/*.pictures.ts"], ...inChromium } },
    ],
  },
});
