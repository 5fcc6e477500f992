import type { CDPSession, Page } from "@playwright/test";
import type { LoggedRequest } from "../../deployment/front/requestLog.ts";
import { expect, test } from "../harness/journey.ts";

const minutes = Number(process.env.LEFT_OPEN_MINUTES);

const CHATS = 5;
/** Enough to fill a screen, as chats that are in use do. */
const EARLIER_MESSAGES = 40;
/** By then the app has loaded and kept all that it will. */
const WARM_UP = 1 / 6;
const PAUSE_MS = 1000;
/** No multiple of the chats: each has its turn. */
const VISITS_FOR_A_MESSAGE = 26;
const VISITS_FOR_A_LOOK = 60;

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
  for (const chat of chats) {
    for (let number = 1; number <= EARLIER_MESSAGES; number += 1) await bo.say(chat, `Long ago ${number}.`);
  }
  const { page } = ann;
  const uncaught: string[] = [];
  page.on("pageerror", (error) => uncaught.push(String(error.stack ?? error)));
  const devtools = await page.context().newCDPSession(page);

  const startedAt = Date.now();
  const warmAt = startedAt + minutes * WARM_UP * 60_000;
  const endsAt = startedAt + minutes * 60_000;
  const sizes: number[] = [];
  for (let visit = 1; Date.now() < endsAt; visit += 1) {
    const [chat = "", another = ""] = [chats[visit % CHATS], chats[(visit + 2) % CHATS]];
    await openChat(page, chat);
    if (visit % VISITS_FOR_A_MESSAGE === 0) {
      const number = visit / VISITS_FOR_A_MESSAGE;
      const text = `Message ${number}.`;
      const id = await bo.say(chat, text);
      await untilShown(page, text);
      if (number % 3 === 0) await bo.react(chat, id, "👍");
      if (number % 4 === 0) await bo.edit(chat, id, `${text} Ahoy.`);
      // Into a chat that isn't open, too.
      await bo.say(another, `Meanwhile, ${number}.`);
    }
    await page.waitForTimeout(PAUSE_MS);
    if (Date.now() < warmAt || visit % VISITS_FOR_A_LOOK > 0) continue;
    const parts = await memoryOf(devtools);
    sizes.push(parts.scripts + parts.document + parts.buffers);
    const minute = Math.round((Date.now() - startedAt) / 60_000);
    console.log(`${minute} min: ${sizes.at(-1)?.toFixed(1)} MB`, parts);
  }

  const [first = 0, last = 0] = [sizes[0], sizes.at(-1)];
  expect.soft(last / first).toBeLessThan(1.1);
  expect.soft(uncaught).toEqual([]);
  expect.soft(front.clientErrors).toEqual([]);
  expect(repeated(front.requests.filter((request) => request.startedAt > warmAt))).toEqual({});
});

/*
 * Both in the page's own words: the driver's clicks and checks run there too, and what the browser compiles for them
 * would count as the app's.
 */

async function openChat(page: Page, roomId: string): Promise<void> {
  await page.evaluate((id) => {
    const row = document.querySelector<HTMLElement>(`[data-testid="room-${id}"]`);
    if (!row) throw new Error("The chat isn't listed");
    row.click();
  }, roomId);
}

async function untilShown(page: Page, text: string): Promise<void> {
  await page.evaluate(async (words) => {
    const isShown = () =>
      [...document.querySelectorAll(".timeline-row")].some((row) => row.textContent.includes(words));
    for (const end = Date.now() + 30_000; !isShown(); await new Promise((resolve) => setTimeout(resolve, 100))) {
      if (Date.now() > end) throw new Error(`"${words}" never came`);
    }
  }, text);
}

/** In megabytes: the scripts' memory, the document's, and buffers, after all that nobody needs is gone. */
async function memoryOf(devtools: CDPSession): Promise<Record<"scripts" | "document" | "buffers", number>> {
  await devtools.send("HeapProfiler.collectGarbage");
  await devtools.send("HeapProfiler.collectGarbage");
  const usage = await devtools.send("Runtime.getHeapUsage");
  const [scripts, document, buffers] = [usage.usedSize, usage.embedderHeapUsedSize, usage.backingStorageSize];
  return { scripts: scripts / 2 ** 20, document: document / 2 ** 20, buffers: buffers / 2 ** 20 };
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
