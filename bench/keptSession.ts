import type { BrowserContext, Page } from "@playwright/test";
import type { Front } from "../deployment/front/startFront.ts";
import { signIn } from "../e2e/harness/signIn.ts";
import { BUSY_ACCOUNT, busyAccount, ROOM_COUNT } from "./busyAccount.ts";
import { byTurns } from "./byTurns.ts";
import { closePage, openPage } from "./openPage.ts";
import type { Figure } from "./report.ts";
import { type Bench, setStage } from "./stage.ts";

const CHAT_LIST = '[data-testid="chat-list"]';
const CHAT_ROW = `${CHAT_LIST} [data-testid^="room-!"]`;
/** What the app says once its first sync with the server is through, and the bare page likewise. */
const UP_TO_DATE = `${CHAT_LIST}[aria-busy="false"]`;
const BARE_UP_TO_DATE = "#synced";

/** Somebody with many rooms, signed in on this device since earlier, comes back. */
export async function keptSession(bench: Bench): Promise<Figure[]> {
  const { app, bare, newBrowser } = await setStage(bench, busyAccount);
  const context = await newBrowser();
  await closePage(await signInBusyAccount(context));
  await signInToBare(context, bare);
  const openings = await byTurns(
    () => comeBack(context, app, [CHAT_ROW, UP_TO_DATE]),
    () => comeBack(context, bare, [BARE_UP_TO_DATE]),
  );
  const figure = (title: string, place: number, bound: number): Figure => ({
    title: `${ROOM_COUNT} rooms: ${title}`,
    app: openings.app.map((times) => times[place] ?? Number.NaN),
    bare: openings.bare.map(([firstSync = Number.NaN]) => firstSync),
    bound,
  });
  return [figure("the kept chats are listed", 0, 0.33), figure("the first sync is through", 1, 1.15)];
}

/** The milliseconds from the navigation until each selector matched; the last one stands for the first sync. */
async function comeBack(context: BrowserContext, front: Front, selectors: string[]): Promise<number[]> {
  const { startedAt, shownAt } = await openPage(context, front.origin, selectors);
  const sync = front.requests.find((request) => request.startedAt >= startedAt && request.path.includes("/v3/sync?"));
  if (!sync?.path.includes("since=")) throw new Error(`${front.origin} did not start from the rooms that it had kept.`);
  // A page that calls itself up to date before the server has answered gains nothing by it.
  const answeredAt = sync.startedAt + (sync.milliseconds ?? Number.NaN);
  return shownAt.map((time, place) => (place === shownAt.length - 1 ? Math.max(time, answeredAt) : time) - startedAt);
}

export async function signInBusyAccount(context: BrowserContext): Promise<Page> {
  const page = await context.newPage();
  await signIn(page, BUSY_ACCOUNT);
  await page.waitForURL("**/chats");
  await page.locator(UP_TO_DATE).waitFor();
  return page;
}

async function signInToBare(context: BrowserContext, bare: Front): Promise<void> {
  const page = await context.newPage();
  await page.goto(bare.origin);
  await page.fill("[name=username]", BUSY_ACCOUNT.username);
  await page.fill("[name=password]", BUSY_ACCOUNT.password);
  await page.click("button");
  await page.locator(BARE_UP_TO_DATE).waitFor();
  await closePage(page);
}
