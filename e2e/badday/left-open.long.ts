import type { CDPSession } from "@playwright/test";
import type { LoggedRequest } from "../../deployment/front/requestLog.ts";
import { expect, test } from "../harness/journey.ts";
import { row } from "../sending/chatOfTwo.ts";

const minutes = Number(process.env.LEFT_OPEN_MINUTES);

const CHATS = 5;
/** By then the app has loaded and kept all that it will. */
const WARM_UP = 1 / 6;
const PAUSE_MS = 5000;

test(`left open for ${minutes} minutes, the app neither grows nor fails nor asks in vain`, async ({
  person,
  peer,
  room,
  front,
}) => {
  test.setTimeout((minutes + 5) * 60_000);
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const chats = await Promise.all(
    Array.from({ length: CHATS }, (_, number) => room([bo, ann], { name: `Harbour ${number + 1}` })),
  );
  const { page } = ann;
  const uncaught: string[] = [];
  page.on("pageerror", (error) => uncaught.push(String(error.stack ?? error)));
  const devtools = await page.context().newCDPSession(page);

  const startedAt = Date.now();
  const warmAt = startedAt + minutes * WARM_UP * 60_000;
  const endsAt = startedAt + minutes * 60_000;
  const sizes: number[] = [];
  for (let round = 1; Date.now() < endsAt; round += 1) {
    for (const [place, chat] of chats.entries()) {
      await page.getByTestId(`room-${chat}`).click();
      if (place === round % CHATS) {
        const text = `Round ${round}.`;
        const id = await bo.say(chat, text);
        await expect(row(page, text)).toBeVisible();
        if (round % 3 === 0) await bo.react(chat, id, "👍");
        if (round % 4 === 0) await bo.edit(chat, id, `${text} Ahoy.`);
        // Into a chat that isn't open, too.
        await bo.say(chats[(place + 2) % CHATS] ?? chat, `Meanwhile, round ${round}.`);
      }
      await page.waitForTimeout(PAUSE_MS);
    }
    if (Date.now() < warmAt) continue;
    sizes.push(await memoryOf(devtools));
    console.log(`${Math.round((Date.now() - startedAt) / 60_000)} min: ${sizes.at(-1)?.toFixed(1)} MB`);
  }

  const [first = 0, last = 0] = [sizes[0], sizes.at(-1)];
  expect.soft(last / first).toBeLessThan(1.1);
  expect.soft(uncaught).toEqual([]);
  expect.soft(front.clientErrors).toEqual([]);
  expect(repeated(front.requests.filter((request) => request.startedAt > warmAt))).toEqual({});
});

/** In megabytes, after all that nobody needs is gone. */
async function memoryOf(devtools: CDPSession): Promise<number> {
  await devtools.send("HeapProfiler.collectGarbage");
  await devtools.send("HeapProfiler.collectGarbage");
  const { usedSize } = await devtools.send("Runtime.getHeapUsage");
  return usedSize / 2 ** 20;
}

/**
 * The same address is right for these: without news, a sync goes on where it was; the server says whose keys to ask for;
 * and what it gives for calls runs out.
 */
const REPEATED_RIGHTLY = /\/(sync|keys\/query|voip\/turnServer)\b/;

/** Requests that were made again and again with the same address, and how often. */
function repeated(requests: readonly LoggedRequest[]): Record<string, number> {
  const counts = new Map<string, number>();
  for (const { method, path } of requests) {
    const request = `${method} ${path}`;
    if (!REPEATED_RIGHTLY.test(path)) counts.set(request, (counts.get(request) ?? 0) + 1);
  }
  return Object.fromEntries([...counts].filter(([, count]) => count > 2));
}
