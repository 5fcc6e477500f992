import journeys from "../playwright.config.ts";

/** What takes too long for `npm test`. */
export default { ...journeys, testMatch: "*.long.ts", globalSetup: "../harness/prepareRun.ts" };
