/*
 * Times a voice call between two signed-in people, through the app and through a bare page with
 * the same accounts, from the click that places it until both sides are connected. All the pages
 * run in one browser on one machine, so the wall-clock moments they report can be subtracted from
 * each other. Each way of calling gives back one number of milliseconds, and byTurns alternates
 * them. Each also hangs up and waits before it returns, because the next call starts from the same
 * pages.
 */
import { type Browser, type BrowserContextOptions, chromium, type Page } from "@playwright/test";
import { type Account, makeAccount } from "../e2e/harness/accounts.ts";
import { openFirstDevice } from "../e2e/harness/person.ts";
import { makeRoomOf } from "../e2e/harness/room.ts";
import { byTurns } from "./byTurns.ts";
import type { Figure } from "./report.ts";
import { type Bench, BROWSER, LOOK, setStage } from "./stage.ts";

/** Longer than a call's last word stays on the screen of the app. */
const BREATH_MS = 3500;

/** Two people in an encrypted chat, each with the app and the bare page side by side. */
export async function calls(bench: Bench): Promise<Figure[]> {
  const { homeserver, app, bare } = await setStage(bench);
  const args = [...BROWSER.args, "--use-fake-device-for-media-stream"];
  const browser = bench.started.use(await chromium.launch({ ...BROWSER, args }));
  const open = (options?: BrowserContextOptions) =>
    browser.newContext({ ...LOOK, baseURL: app.origin, permissions: ["microphone"], ...options });
  const ann = await openFirstDevice(open, await makeAccount(homeserver.url, "ann"));
  const bo = await openFirstDevice(open, await makeAccount(homeserver.url, "bo"));
  const roomId = await makeRoomOf(homeserver.url, [ann, bo], { direct: true });
  // Only the caller opens the room, since the button that places the call is pressed there. The
  // callee answers from wherever the page stands.
  await ann.page.getByTestId(`room-${roomId}`).click();
  const bareAnn = await openBare(browser, bare.origin, ann);
  const bareBo = await openBare(browser, bare.origin, bo);

  const times = await byTurns(
    () => callInApp(ann.page, bo.page),
    () => callInBare(bareAnn, bareBo, roomId),
  );
  return [{ title: "a voice call: from the click to connected on both sides", ...times, bound: 1.2 }];
}

/**
 * The context is its own, so the bare session shares no storage with the app's. Waiting for the
 * sync here keeps the sign-in out of the first call's time.
 */
async function openBare(browser: Browser, origin: string, { username, password }: Account): Promise<Page> {
  const page = await (await browser.newContext({ permissions: ["microphone"] })).newPage();
  await page.goto(origin);
  await page.fill("[name=username]", username);
  await page.fill("[name=password]", password);
  await page.click("button");
  await page.locator("#synced").waitFor();
  return page;
}

/** Without the moment in which the question has just come up and takes no press: the bare page doesn't ask. */
async function callInApp(caller: Page, callee: Page): Promise<number> {
  // Set going before the click and not awaited yet. It gives back only how long the button was up
  // but disabled, which is taken off at the end.
  const waited = callee.evaluate(async (selector) => {
    let button: HTMLElement | null;
    while (!(button = document.querySelector(selector))) await new Promise(requestAnimationFrame);
    const cameUp = Date.now();
    while (button.ariaDisabled === "true") await new Promise(requestAnimationFrame);
    button.click();
    return Date.now() - cameUp;
  }, '[data-testid="button-answer-call"]');
  // Both pages watch before the call is placed, so neither moment can slip by. A status that isn't
  // there yet reads as empty text, which doesn't start with a digit.
  const connected = [caller, callee].map((page) =>
    page.evaluate(async (selector) => {
      // It counts the seconds from then on.
      while (!/^\d/.test(document.querySelector(selector)?.textContent ?? "")) {
        await new Promise(requestAnimationFrame);
      }
      return Date.now();
    }, '[data-testid="text-call-status"]'),
  );
  // Clicking inside the page takes the time right before the press, without the way from the test
  // process to the browser.
  const clicked = await caller.getByTestId("button-voice-call").evaluate((button: HTMLElement) => {
    const now = Date.now();
    button.click();
    return now;
  });
  const [end, pause] = await Promise.all([lastOf(connected), waited]);
  await caller.waitForTimeout(BREATH_MS);
  await caller.getByTestId("button-hangup").click();
  // The last call's status has to be gone before the next run looks at the same element.
  await caller.waitForTimeout(BREATH_MS);
  // Clicked at 1000, the question up at 1300 but pressable only at 1800, the later side connected
  // at 2400: 2400 - 1000 - 500 gives 900 ms.
  return end - clicked - pause;
}

async function callInBare(caller: Page, callee: Page, roomId: string): Promise<number> {
  const answered = callee.evaluate(() => window.answerNextCall());
  const placed = caller.evaluate(async (roomId) => {
    const clicked = Date.now();
    return { clicked, connected: await window.placeCall(roomId) };
  }, roomId);
  const end = await lastOf([placed.then(({ connected }) => connected), answered]);
  await caller.waitForTimeout(BREATH_MS);
  await caller.evaluate(() => window.hangUp());
  await caller.waitForTimeout(BREATH_MS);
  return end - (await placed).clicked;
}

/**
 * A call counts as connected when the slower side is. If one side fails, the whole measurement
 * fails.
 */
const lastOf = async (moments: Promise<number>[]): Promise<number> => Math.max(...(await Promise.all(moments)));
