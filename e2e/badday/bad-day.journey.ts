/*
 * Lets two people write by a seeded plan while the weather, which is handed the front, the
 * homeserver and the writers, runs beside them. Their browsers connect through an eavesdropper,
 * and the homeserver's log is searched for the same secret. What the writers saw accepted is
 * compared with what a separate reader finds in each room, and the reader's last messages with
 * each writer's screen. Writing must be over and the weather past before any of this is judged.
 */
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { expect } from "../harness/journey.ts";
import { test as ownServer } from "../harness/ownHomeserver.ts";
import type { Peer } from "../harness/peer.ts";
import { compare, latestNumbers } from "./compare.ts";
import { type Eavesdropper, startEavesdropper } from "./eavesdropper.ts";
import { planDay, ROOMS, THREADS_EACH } from "./planDay.ts";
import { Weather } from "./weather.ts";
import { type ChatWithThreads, SECRET, Writer } from "./writer.ts";

/**
 * JSON whose fields replace the defaults below one by one: {"messages":100} keeps seed 2432 and 3
 * minutes.
 */
const WISHED = process.env.BAD_DAY;
/** A short one, unless `npm run badday` asks for more. */
const DAY = { seed: 2432, messages: 30, minutes: 3, ...JSON.parse(WISHED || "{}") };

const test = ownServer.extend<{ line: Eavesdropper }>({
  line: async ({ front }, provide) => {
    const line = await startEavesdropper(front.port, SECRET);
    await provide(line);
    line.stop();
  },
});

test(`on a bad day all that was written arrives once, in order and sealed (seed ${DAY.seed})`, async ({
  person,
  peer,
  room,
  front,
  ownHomeserver,
  line,
}) => {
  test.setTimeout(DAY.minutes * 60_000);
  const overTheLine = { baseURL: line.origin, reducedMotion: "reduce" } as const;
  const [ann, bo, reader] = await Promise.all([person("ann", overTheLine), person("bo", overTheLine), peer("cap")]);
  // Promise.all keeps the order of the numbers, so a chat's index here is also the room number
  // that latestOnScreen is asked for later.
  const chats = await Promise.all(
    Array.from({ length: ROOMS }, async (_, number) => {
      const roomId = await room([reader, ann, bo], { name: `Harbour ${number + 1}` });
      return await withThreads(reader, roomId);
    }),
  );
  const writers = [new Writer(ann, chats), new Writer(bo, chats)];
  const inLogs: string[] = [];
  async function searchLog(): Promise<void> {
    const log = await readFile(join(ownHomeserver.dataFolder, "homeserver.log"), "utf8");
    inLogs.push(...log.split("\n").filter((entry) => entry.includes(SECRET)));
  }
  const homeserver = {
    start: ownHomeserver.start,
    // Each log has to be read between a stop and the next start. The last one, which no stop here
    // follows, is read at the end of the test.
    async stop() {
      await ownHomeserver.stop();
      // The next start begins a new log.
      await searchLog();
    },
  };

  const plan = planDay(DAY.seed, DAY.messages);
  const tell = WISHED ? console.log : () => {};
  const weather = new Weather(plan.spells, { front, homeserver, writers, tell });
  const calledOff = new AbortController();
  const raging = weather.rage(calledOff.signal);
  const writing = plan.writers.map(async (steps, index) => {
    for (const step of steps) {
      await weather.letItCatchUp();
      await writers[index]?.do(step);
    }
  });
  try {
    await Promise.all(writing);
  } catch (error) {
    // Signals the weather that the writing has failed. The finally block waits for it either way,
    // so that it is over before the test goes on or ends.
    calledOff.abort(error);
    throw error;
  } finally {
    await raging;
  }

  await Promise.all(writers.map((writer) => writer.untilAllSent()));
  const accepted = writers.flatMap((writer) => writer.accepted);
  expect(accepted).toHaveLength(DAY.messages);
  for (const [place, { id, threads }] of chats.entries()) {
    const here = accepted.filter(({ roomId }) => roomId === id);
    await expect.soft.poll(async () => compare(here, await reader.events(id)), { timeout: 30_000 }).toEqual([]);
    const events = await reader.events(id);
    // undefined stands for the chat itself, the numbers for its threads: two threads give
    // undefined, 0, 1.
    for (const thread of [undefined, ...threads.keys()]) {
      const latest = latestNumbers(events, thread === undefined ? undefined : threads[thread]?.rootId);
      const shown = { room: place, thread };
      for (const writer of writers) {
        await expect.soft.poll(() => writer.latestOnScreen(shown, latest.length), { timeout: 30_000 }).toEqual(latest);
      }
    }
  }
  await searchLog();
  expect([...line.heard, ...inLogs, ...writers.flatMap(({ faults }) => faults)]).toEqual([]);
});

/** Each with a reply, by which the app lists it. */
async function withThreads(reader: Peer, id: string): Promise<ChatWithThreads> {
  const threads: ChatWithThreads["threads"] = [];
  for (let number = 1; number <= THREADS_EACH; number += 1) {
    const text = `Thread ${number}`;
    const rootId = await reader.say(id, text);
    await reader.sayInThread(id, rootId, "Go on here");
    threads.push({ rootId, text });
  }
  return { id, threads };
}
