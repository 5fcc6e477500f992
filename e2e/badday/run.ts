import { spawnSync } from "node:child_process";
import { randomInt } from "node:crypto";
import { parseArgs } from "node:util";

/*
 * `npm run badday -- --seed 7 --messages 1000 --minutes 30`: two people write while everything around them fails, for at
 * most that long. The same seed gives the same day again.
 *
 * `npm run badday -- --left-open 30`: for so many minutes somebody goes from chat to chat while messages come in.
 */
const { values } = parseArgs({
  options: {
    seed: { type: "string", default: String(randomInt(1, 1_000_000)) },
    messages: { type: "string", default: "1000" },
    minutes: { type: "string", default: "30" },
    "left-open": { type: "string" },
  },
});
const day = { seed: Number(values.seed), messages: Number(values.messages), minutes: Number(values.minutes) };
const leftOpen = values["left-open"];
if (![...Object.values(day), Number(leftOpen ?? 1)].every((number) => number > 0)) {
  throw new Error("The options are numbers above zero");
}

if (!leftOpen) console.log(`Seed ${day.seed}: ${day.messages} messages in at most ${day.minutes} minutes`);
const what = leftOpen ? ["e2e/badday/playwright.config.ts"] : ["e2e/playwright.config.ts", "e2e/badday/bad-day"];
const { status } = spawnSync("playwright", ["test", "-c", ...what], {
  stdio: "inherit",
  env: { ...process.env, ...(leftOpen ? { LEFT_OPEN_MINUTES: leftOpen } : { BAD_DAY: JSON.stringify(day) }) },
});
process.exitCode = status ?? 1;
