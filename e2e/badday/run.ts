import { spawnSync } from "node:child_process";
import { randomInt } from "node:crypto";
import { parseArgs } from "node:util";

/*
 * `npm run badday -- --seed 7 --messages 1000 --minutes 30`: two people write while everything around them fails, for at
 * most that long. The same seed gives the same day again.
 *
 * `npm run badday -- --seed 7 --changes 300`: three people change one chat at random, and every device must say the same.
 *
 * `npm run badday -- --seed 7 --plans 300`: the same with the topics, goals and requests of two people and an agent.
 *
 * `npm run badday -- --left-open 30`: for so many minutes somebody goes from chat to chat while messages come in.
 */
const { values } = parseArgs({
  options: {
    seed: { type: "string", default: String(randomInt(1, 1_000_000)) },
    messages: { type: "string", default: "1000" },
    minutes: { type: "string", default: "30" },
    changes: { type: "string" },
    plans: { type: "string" },
    "left-open": { type: "string" },
  },
});
const day = { seed: Number(values.seed), messages: Number(values.messages), minutes: Number(values.minutes) };
const { changes, plans, "left-open": leftOpen } = values;
const numbers = [...Object.values(day), ...[changes, plans, leftOpen].map((value) => Number(value ?? 1))];
if (!numbers.every((number) => number > 0)) {
  throw new Error("The options are numbers above zero");
}

function choose(): { title: string; files: string[]; env: Record<string, string> } {
  if (leftOpen) return { title: "", files: ["e2e/badday/playwright.config.ts"], env: { LEFT_OPEN_MINUTES: leftOpen } };
  const journeys = "e2e/playwright.config.ts";
  if (changes) {
    const talk = { seed: day.seed, changes: Number(changes) };
    const env = { RANDOM_TALK: JSON.stringify(talk) };
    return { title: `Seed ${day.seed}: ${changes} changes`, files: [journeys, "e2e/badday/change-of-mind"], env };
  }
  if (plans) {
    const env = { RANDOM_WORK: JSON.stringify({ seed: day.seed, plans: Number(plans) }) };
    return { title: `Seed ${day.seed}: ${plans} plans`, files: [journeys, "e2e/badday/change-of-plan"], env };
  }
  const title = `Seed ${day.seed}: ${day.messages} messages in at most ${day.minutes} minutes`;
  return { title, files: [journeys, "e2e/badday/bad-day"], env: { BAD_DAY: JSON.stringify(day) } };
}

const { title, files, env } = choose();
if (title) console.log(title);
const { status } = spawnSync("playwright", ["test", "-c", ...files], {
  stdio: "inherit",
  env: { ...process.env, ...env },
});
process.exitCode = status ?? 1;
