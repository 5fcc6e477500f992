/*
 * Measures two costs of agents' requests in an account with many rooms. One run lets an agent ask
 * for a sign-in and takes the time from the sync's arrival to the frame that shows the sheet, both
 * read from the page's own clock. The other loads the app from its sources, starts the request
 * watchers a second time on a wrapped client, and adds up the time that their listeners take in a
 * sync that brings one message. The page leaves its readings on `window`, where the bench collects
 * them after each run.
 */
import { setTimeout as sleep } from "node:timers/promises";
import type { Page } from "@playwright/test";
import { startFront } from "../deployment/front/startFront.ts";
import { callHomeserver } from "../deployment/homeserver/callHomeserver.ts";
import { userIdOf } from "../deployment/homeserver/synapseConfig.ts";
import { addDevice, callApi } from "../e2e/harness/accounts.ts";
import { askToSignIn } from "../e2e/harness/agentSignin.ts";
import { appClient, appModule } from "../e2e/harness/appSources.ts";
import { makeAgent } from "../e2e/harness/directory.ts";
import { roomPath } from "../e2e/harness/room.ts";
import type * as computerSignins from "../src/agents/computers/watchComputerSignins.ts";
import type * as keyHandBack from "../src/agents/keyHandBack/startKeyHandBack.ts";
import { BUSY_ACCOUNT, busyAccount, ROOM_COUNT } from "./busyAccount.ts";
import { signInBusyAccount } from "./keptSession.ts";
import type { Figure } from "./report.ts";
import { type Bench, setStage, type Stage } from "./stage.ts";

const RUNS = 5;
const SETTLE_MS = 3000;
const SHEET = '[data-testid="allow-computer-sheet"]';

/** Somebody with many rooms is asked to let an agent's computer in, and what it costs to wait for that. */
export async function agentRequests(bench: Bench): Promise<Figure[]> {
  return [
    {
      title: `${ROOM_COUNT} rooms: from the sync to the sheet that allows a computer`,
      app: await sheetTimes(await setStage(bench, busyAccount)),
      unit: "ms",
      bound: 100,
    },
    {
      title: `${ROOM_COUNT} rooms: what agents' requests add to a sync with one message`,
      app: await watchTimes(bench, await setStage(bench, busyAccount)),
      unit: "ms",
      bound: 1,
    },
  ];
}

async function sheetTimes({ app, homeserver, newBrowser }: Stage): Promise<number[]> {
  const userId = userIdOf(BUSY_ACCOUNT.username);
  // A further session of the same account, used to make the agent and to join its room. The page
  // that is timed signs in separately.
  const owner = await addDevice(homeserver.url, { ...BUSY_ACCOUNT, userId, accessToken: "", deviceId: "" });
  const agent = await makeAgent(app.origin, owner, "Scout");
  await callApi(homeserver.url, `${roomPath(agent.roomId)}/join`, { token: owner.accessToken });

  const context = await newBrowser();
  // Has to be in place before the page opens: an init script runs ahead of the page's own scripts,
  // so the app's syncs go through the wrapped `fetch`.
  await context.addInitScript(noteRequests);
  const page = await signInBusyAccount(context);
  const times: number[] = [];
  while (times.length < RUNS) {
    await sleep(SETTLE_MS);
    // Starts looking before the request is sent, so that the sheet can't appear unnoticed. It
    // returns nothing, so this call doesn't wait for the sheet.
    await page.evaluate(watchForSheet, SHEET);
    await askToSignIn(app.origin, agent.userId, "Desk");
    // `evaluate` awaits the promise, so the arrival time below is read only after the sheet was
    // drawn. Arrival at 5000 and a frame at 5070 give 70 ms.
    const shownAt = await page.evaluate(() => window.sheetShownAt);
    times.push(shownAt - (await page.evaluate(() => window.requestCameAt)));
    await page.locator(SHEET).getByRole("button", { name: "Deny" }).click();
    // A sheet still in the page would satisfy the next run's watch at once.
    await page.locator(SHEET).waitFor({ state: "hidden" });
  }
  return times;
}

declare global {
  interface Window {
    requestCameAt: number;
    sheetShownAt: Promise<number>;
  }
}

/** Notes when the whole of a sync that carries a request has come in. */
function noteRequests(): void {
  const { fetch } = window;
  window.fetch = async (...request) => {
    const response = await fetch(...request);
    if (response.url.includes("/sync?")) {
      // A body can be read only once, hence the clone. The app gets its response after the text is
      // complete, so it can't begin its work before the time is noted.
      const text = await response.clone().text();
      if (text.includes("signin_request")) window.requestCameAt = performance.now();
    }
    return response;
  };
}

/** Up to the end of the first frame with the sheet. */
function watchForSheet(selector: string): void {
  window.sheetShownAt = new Promise((resolve) => {
    const look = () => {
      // A task that is asked for in a frame runs when the frame is drawn, before timers that have long been due.
      if (document.querySelector(selector))
        void scheduler.postTask(() => resolve(performance.now()), { priority: "user-blocking" });
      else requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
  });
}

/** Only the sources let the work be timed apart from everything else that a message brings. */
async function watchTimes({ started }: Bench, { homeserver, newBrowser }: Stage): Promise<number[]> {
  const front = started.adopt(await startFront({ homeserver, site: "sources" }), (one) => one.stop());
  const page = await signInBusyAccount(await newBrowser({ baseURL: front.origin }));
  await sleep(SETTLE_MS);
  const rooms = await timeWatches(page);
  const times: number[] = [];
  for (const { roomId, creator } of rooms.slice(0, RUNS)) {
    // Taken before the message is sent, so that the wait below ends with this message and not an
    // earlier one.
    const before = await page.evaluate(() => window.watched.messages);
    const path = `/_matrix/client/v3${roomPath(roomId)}/send/m.room.message/timed`;
    await callHomeserver(homeserver, path, { method: "PUT", as: creator, body: { msgtype: "m.text", body: "Timed" } });
    await page.waitForFunction((count) => window.watched.messages > count, before);
    const { calls, lastMs } = await page.evaluate(() => window.watched);
    // Without this check, watchers that listen for nothing would pass as costing 0 ms.
    if (calls === 0) throw new Error("The watches heard nothing of a message");
    times.push(lastMs);
  }
  return times;
}

declare global {
  interface Window {
    watched: { messages: number; calls: number; lastMs: number };
  }
}

/** Starts a second watch for either kind of request, whose listeners are timed. Gives the rooms. */
async function timeWatches(page: Page): Promise<{ roomId: string; creator: string }[]> {
  const client = await appClient(page);
  const signins = await appModule<typeof computerSignins>(page, "/src/agents/computers/watchComputerSignins.ts");
  const keys = await appModule<typeof keyHandBack>(page, "/src/agents/keyHandBack/startKeyHandBack.ts");
  return await page.evaluate(
    ([client, { watchComputerSignins }, { startKeyHandBack }]) => {
      let worked = 0;
      let calls = 0;
      let messages = 0;
      // Replaced as a whole when a sync ends, so the bench never reads a half-counted one. NaN
      // stands until the first message.
      window.watched = { messages, calls, lastMs: Number.NaN };
      type Listener = (...values: unknown[]) => void;
      const listen = (type: string, listener: Listener) => client.on(type as never, listener as never);
      // Passes for the client, but wraps each listener added through `on`. Listeners go to the
      // real client and run in its usual order.
      const timed: typeof client = new Proxy(client, {
        get(target, name) {
          const value: unknown = Reflect.get(target, name);
          // Bound to the real client, so that methods don't run with the proxy as `this`.
          if (name !== "on") return typeof value === "function" ? value.bind(target) : value;
          return (type: string, listener: Listener) => {
            listen(type, (...values) => {
              const begin = performance.now();
              listener(...values);
              // Counts the synchronous part only; what a listener does after an `await` isn't in
              // it.
              worked += performance.now() - begin;
              calls += 1;
            });
            // Gives the proxy back, so that listeners added in a chain are timed too.
            return timed;
          };
        },
      });
      watchComputerSignins(timed, () => {});
      startKeyHandBack(timed, new Set(["@scout:localhost"]));
      // Added last, and so called after those that are timed.
      listen("Room.timeline", () => {
        messages += 1;
      });
      listen("sync", () => {
        // Two listeners that take 0.2 and 0.3 ms in a sync with a message give 2 calls and 0.5 ms.
        // Syncs without a message publish nothing, but still reset the sums, so their work doesn't
        // leak into the next figure.
        if (messages > window.watched.messages) window.watched = { messages, calls, lastMs: worked };
        worked = 0;
        calls = 0;
      });
      return client.getRooms().map((room) => ({ roomId: room.roomId, creator: room.getCreator() ?? "" }));
    },
    [client, signins, keys] as const,
  );
}
