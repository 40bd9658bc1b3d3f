import { defineConfig } from "vitest/config";

const inChromium = {
  environment: "node",
  globalSetup: "tests/support/setup.ts",
  testTimeout: 30_000,
  hookTimeout: 60_000,
  maxWorkers: 4,
  expect: { poll: { timeout: 8000 } },
} as const;

// "node": logic beside the code it tests. "browser": what a learner touches, in a real Chromium.
// "pictures" tests nothing: it shows the screens to whoever designs them.
export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: "node",
          include: ["{app,platform,tools,content}/**/*.test.ts"],
          environment: "node",
          testTimeout: 30_000,
        },
      },
      { test: { name: "browser", include: ["tests/**/*.test.ts"], ...inChromium } },
      { test: { name: "pictures", include: ["tests/pictures/*.pictures.ts"], ...inChromium } },
    ],
  },
});
