import { setTimeout as sleep } from "node:timers/promises";
import { expect, type Page } from "@playwright/test";
import { callHomeserver, type HomeserverAccess } from "../deployment/homeserver/callHomeserver.ts";
import { callApi, makeAccount } from "../e2e/harness/accounts.ts";
import { openFirstDevice } from "../e2e/harness/person.ts";
import { roomPath } from "../e2e/harness/room.ts";
import { crowdedRoom, MEMBER_COUNT, memberId } from "./crowdedRoom.ts";
import { FRAME_MS, workClock } from "./frameWork.ts";
import { type Figure, median } from "./report.ts";
import { type Bench, setStage } from "./stage.ts";
import { type KeyPress, traceKeys } from "./traceKeys.ts";

const RUNS = 3;
const MESSAGE_EVERY_MS = 200;
/** Three frames: all that a key press sets off is over by then. */
const KEY_WINDOW_MS = 50;
const BETWEEN_KEYS_MS = 40;
const BOUND_MS = 8;
const TEXTS = [
  ["a key press", "The quick brown fox jumps over the lazy dog."],
  ["a key press in a mention", "@anna-16 @greta-6 @jonas-9 @lina-11 @otto-14"],
] as const;

/** Somebody writes in a room of very many members, in which five messages arrive each second. */
export async function typing(bench: Bench): Promise<Figure[]> {
  const { homeserver, newBrowser } = await setStage(bench, crowdedRoom);
  const { joined_rooms } = await callHomeserver(homeserver, "/_matrix/client/v3/joined_rooms", { as: memberId(0) });
  // There is only the one.
  const roomId = String(joined_rooms);
  const account = await makeAccount(homeserver.url);
  await callApi(homeserver.url, `${roomPath(roomId)}/join`, { token: account.accessToken });
  const { page } = await openFirstDevice(newBrowser, account);
  await page.getByTestId(`room-${roomId}`).click();

  // Somebody who has not written is known only once all members are loaded.
  const box = page.getByTestId("input-message");
  await box.fill(`@-${MEMBER_COUNT / 2}`);
  await page.getByTestId(`mention-option-${memberId(MEMBER_COUNT / 2)}`).waitFor();

  const figures: Figure[] = [];
  const add = (title: string, app: number[], bound = BOUND_MS) =>
    figures.push({ title: `${MEMBER_COUNT} members: ${title}`, app, unit: "ms", bound });
  async function eachRun<Result>(text: string, measure: () => Promise<Result>): Promise<Result[]> {
    const results: Result[] = [];
    for (let run = 0; run < RUNS; run++) {
      await box.fill("");
      results.push(await measure());
      await expect(box).toHaveValue(text);
    }
    return results;
  }

  const done = new AbortController();
  const talking = talk(homeserver, roomId, done.signal);
  try {
    for (const [what, text] of TEXTS) {
      const runs = await eachRun(text, async () => {
        const before = await lastMessage(page);
        const keys = await traceKeys(page, text, KEY_WINDOW_MS + BETWEEN_KEYS_MS);
        expect(await lastMessage(page), "Messages arrive meanwhile").not.toBe(before);
        return keys;
      });
      const medians = (of: keyof KeyPress) => runs.map((keys) => median(keys.map((key) => key[of])));
      add(`${what}, until it shows`, medians("shownAfter"), Number(FRAME_MS.toFixed(1)));
      add(`${what}, work of its events and its frame`, medians("work"));
    }
  } finally {
    done.abort();
    await talking;
  }

  // What a key leaves to a timer or a later frame can't be told from the work for a message, so now none arrive.
  const worked = await workClock(page);
  for (const [what, text] of TEXTS) {
    add(`${what}, all work after it in a silent room`, await eachRun(text, () => medianKeyWork(page, worked, text)));
  }
  return figures;
}

const lastMessage = (page: Page) => page.getByTestId("message-bubble").last().textContent();

/** Whatever the main thread does in the frames after a key goes down counts for that key. */
async function medianKeyWork(page: Page, worked: () => Promise<number>, text: string): Promise<number> {
  const work: number[] = [];
  for (const key of text) {
    const before = await worked();
    await page.keyboard.type(key);
    await sleep(KEY_WINDOW_MS);
    work.push((await worked()) - before);
    await sleep(BETWEEN_KEYS_MS);
  }
  return median(work);
}

async function talk(homeserver: HomeserverAccess, roomId: string, until: AbortSignal): Promise<void> {
  for (let count = 0; !until.aborted; count++) {
    const path = `/_matrix/client/v3${roomPath(roomId)}/send/m.room.message/${count}`;
    const body = { msgtype: "m.text", body: `Message ${count}, with a few words more than that` };
    const sent = callHomeserver(homeserver, path, { method: "PUT", as: memberId(count % MEMBER_COUNT), body });
    await Promise.all([sent, sleep(MESSAGE_EVERY_MS)]);
  }
}
