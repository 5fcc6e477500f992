import journeys from "../playwright.config.ts";

const { launchOptions } = journeys.use ?? {};
/**
 * The browser compiles again and again what runs often, for a quarter of an hour and more. That memory is its own, and as
 * much as the app may grow by.
 */
const interpreted = "--js-flags=--no-opt --no-maglev --no-sparkplug";

/** What takes too long for `npm test`. */
export default {
  ...journeys,
  testMatch: "*.long.ts",
  globalSetup: "../harness/prepareRun.ts",
  use: { ...journeys.use, launchOptions: { ...launchOptions, args: [...(launchOptions?.args ?? []), interpreted] } },
};
