import { availableParallelism } from "node:os";
import { join, resolve } from "node:path";
import { defineConfig } from "@playwright/test";
import { findQuickChromium } from "./harness/findChromium.ts";

/** Runs that go side by side each name a folder of their own. It is emptied first. */
const OUTPUT = resolve(process.env.JOURNEYS_OUTPUT || join(import.meta.dirname, "../test-results"));

export default defineConfig({
  testDir: ".",
  testMatch: "**/*.journey.ts",
  outputDir: OUTPUT,
  globalSetup: "./harness/prepareRun.ts",
  fullyParallel: true,
  workers: Math.max(1, Math.floor(availableParallelism() / 2)),
  forbidOnly: Boolean(process.env.CI),
  retries: process.env.CI ? 1 : 0,
  // Enough on a machine with three times as much to do as it has cores.
  timeout: 300_000,
  expect: { timeout: 60_000 },
  reporter: [["list"], ["json", { outputFile: join(OUTPUT, "journeys.json") }]],
  use: {
    viewport: { width: 1280, height: 800 },
    locale: "en-GB",
    screenshot: "only-on-failure",
    launchOptions: {
      executablePath: findQuickChromium(),
      args: ["--disable-background-networking", "--disable-component-update", "--disable-sync", "--no-first-run"],
    },
  },
});
