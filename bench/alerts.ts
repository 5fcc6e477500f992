/*
 * Measures what alerts cost in requests and in time. The first half opens two devices of one
 * account, counts the writes to its records at a start and at rest, and removes a push rule from
 * outside to see how soon it is back. The second half loads the app from its sources and calls
 * single functions of it inside the page, so that neither the network nor the trip between bench
 * and page is in those times. Last, it takes the time from a message's decryption to its
 * notification, through hooks set in the page.
 */
import { setTimeout as sleep } from "node:timers/promises";
import type { Page } from "@playwright/test";
import { MatrixEventEvent } from "matrix-js-sdk";
import type { LoggedRequest } from "../deployment/front/requestLog.ts";
import { startFront } from "../deployment/front/startFront.ts";
import { callHomeserver, type HomeserverAccess } from "../deployment/homeserver/callHomeserver.ts";
import { type Account, callApi, makeAccount } from "../e2e/harness/accounts.ts";
import { appClient, appModule } from "../e2e/harness/appSources.ts";
import { Peer } from "../e2e/harness/peer.ts";
import { openAnotherDevice, openFirstDevice } from "../e2e/harness/person.ts";
import { makeRoomOf, roomPath } from "../e2e/harness/room.ts";
import type * as countThreadUnread from "../src/model/threads/unread/countThreadUnread.ts";
import type * as markAlerts from "../src/notifications/alerts/markAlerts.ts";
import type { Figure } from "./report.ts";
import { type Bench, setStage } from "./stage.ts";

const RUNS = 5;
const IDLE_MS = 30_000;
const SETTLED_MS = 5000;
const MEMBERS = 200;
/** The app waits so long for what comes at the same time, and alerts once. */
const GATHERING_MS = 200;
const THREADS = 200;
const REPLIES_EACH = 10;

/**
 * Matches by path whichever device wrote; reads don't count, as looking at a rule changes nothing.
 */
const isRecordWrite = ({ method, path }: LoggedRequest): boolean =>
  method !== "GET" && /\/(pushrules|pushers|account_data)\//.test(path);

/** What alerts cost: requests for the account's rules, and time at each message. */
export async function alerts(bench: Bench): Promise<Figure[]> {
  return [...(await accountRules(bench)), ...(await alertWork(bench))];
}

async function accountRules(bench: Bench): Promise<Figure[]> {
  const { homeserver, app, newBrowser } = await setStage(bench);
  const ann = await openFirstDevice(newBrowser, await makeAccount(homeserver.url));
  // The second device stays open throughout, so that two clients which keep correcting each
  // other's records would show up as writes.
  await openAnotherDevice(newBrowser, homeserver.url, ann);
  await sleep(SETTLED_MS);

  // Marked before the reload, so that the writes of the start itself are counted along with those
  // of the idle time.
  const before = app.requests.length;
  await ann.page.reload();
  await sleep(IDLE_MS);
  const writes = app.requests.slice(before).filter(isRecordWrite).length;

  const backAfter: number[] = [];
  const lateWrites: number[] = [];
  while (backAfter.length < RUNS) {
    const rule = `/pushrules/global/override/${encodeURIComponent("im.wyndlark.alert.through")}`;
    await callApi(homeserver.url, rule, { method: "DELETE", token: ann.accessToken });
    const goneAt = performance.now();
    // Asking for a missing rule fails, which the `catch` turns into another round. The rule is
    // asked for every 20 ms or so, and the time is that precise at best. The loop ends only when
    // the rule is back.
    while (!(await callApi(homeserver.url, rule, { method: "GET", token: ann.accessToken }).catch(() => undefined))) {
      await sleep(20);
    }
    backAfter.push(performance.now() - goneAt);
    // Writes that belong to putting the rule back may still finish in this pause. Only those of
    // the second pause count as late.
    await sleep(SETTLED_MS);
    const settledAt = app.requests.length;
    await sleep(SETTLED_MS);
    lateWrites.push(app.requests.slice(settledAt).filter(isRecordWrite).length);
  }
  return [
    { title: "Two devices: records written at a start and when idle", app: [writes], unit: "writes", bound: 0 },
    { title: "A push rule that another client removed is back after", app: backAfter, unit: "ms", bound: 2000 },
    { title: "…and nothing more is written", app: lateWrites, unit: "writes", bound: 0 },
  ];
}

async function alertWork(bench: Bench): Promise<Figure[]> {
  const { homeserver, newBrowser } = await setStage(bench);
  // Only the sources let the work be timed apart from everything else that a message brings.
  const front = bench.started.adopt(await startFront({ homeserver, site: "sources" }), (one) => one.stop());
  const account = await makeAccount(homeserver.url);
  const bo = bench.started.adopt(await Peer.start(homeserver.url, "bo"), (peer) => peer.stop());
  // Before the page opens: of what comes in a rush, a running client gets only the end.
  const threads = await makeThreads(homeserver, account, bo);
  const crowd = await makeCrowd(homeserver, account);
  const ann = await openFirstDevice(
    (options) => newBrowser({ ...options, baseURL: front.origin, permissions: ["notifications"] }),
    account,
  );
  const chat = await makeRoomOf(homeserver.url, [ann, bo], { direct: true });
  // The page has to know the chat before messages are sent there.
  await ann.page.getByTestId(`room-${chat}`).waitFor();
  // The entries are worked out one after another, so no measurement runs beside another one. The
  // hooks of the last are set only when the others are done.
  return [
    {
      title: `${MEMBERS} members: alert fields of a message`,
      app: await fieldTimes(ann.page, crowd),
      unit: "ms",
      bound: 2,
    },
    {
      title: `Recount of ${THREADS} threads with ${THREADS * REPLIES_EACH} replies`,
      app: await recountTimes(ann.page, threads),
      unit: "ms",
      bound: 16,
    },
    {
      title: "From the decryption to the notification, without the pause that gathers them",
      app: await noticeTimes(ann.page, bo, chat),
      unit: "ms",
      bound: 100,
    },
  ];
}

async function makeCrowd(homeserver: HomeserverAccess, ann: Account): Promise<string> {
  const roomId = await makeRoomOf(homeserver.url, [ann], { name: "Everybody", create: { preset: "public_chat" } });
  // Starts at 1 because the owner is a member already: `member-1` to `member-199` make 200 with
  // her. `fieldTimes` relies on `member-17` being among them.
  for (let index = 1; index < MEMBERS; index++) {
    const username = `member-${index}`;
    const body = { type: "m.login.application_service", username, inhibit_login: true };
    const { user_id } = await callApi(homeserver.url, "/register", { token: homeserver.serviceToken, body });
    const path = `/_matrix/client/v3${roomPath(roomId)}/join`;
    await callHomeserver(homeserver, path, { method: "POST", as: String(user_id), body: {} });
  }
  return roomId;
}

async function makeThreads(homeserver: HomeserverAccess, ann: Account, bo: Peer): Promise<string> {
  const roomId = await makeRoomOf(homeserver.url, [ann, bo, await makeAccount(homeserver.url)], { encrypted: false });
  const reply = { rel_type: "m.thread" };
  for (let thread = 0; thread < THREADS; thread++) {
    const event_id = await bo.say(roomId, `Thread ${thread}`);
    // Replies to one thread are sent together, but a thread has to exist first, as each reply
    // names the event that began it. In all that makes 200 × 11 = 2200 messages.
    await Promise.all(
      Array.from({ length: REPLIES_EACH }, (_, count) =>
        bo.say(roomId, `Reply ${count}, maybe for @somebody`, { "m.relates_to": { ...reply, event_id } }),
      ),
    );
  }
  return roomId;
}

async function fieldTimes(page: Page, roomId: string): Promise<number[]> {
  const client = await appClient(page);
  const module = await appModule<typeof markAlerts>(page, "/src/notifications/alerts/markAlerts.ts");
  // Runs the whole loop in the page, so the times hold only the function's work and not the calls
  // from the bench.
  return await module.evaluate(
    async ({ alertFieldsOf }, [client, roomId, runs]) => {
      const room = client.getRoom(roomId);
      if (!room) throw new Error("The room isn't there");
      const times: number[] = [];
      // The first one loads the members, once for each room.
      for (let run = 0; run <= runs * 10; run++) {
        const content = { msgtype: "m.text", body: `Message ${run} for @member-17 and others` };
        const begin = performance.now();
        const fields = await alertFieldsOf(client, room, content);
        if (run > 0) times.push(performance.now() - begin);
        // Each result is checked, so that a function that finds nobody can't pass for a fast one.
        // The check stands after the clock has been read.
        if (fields.wyndlark_alert !== "@member-17:localhost") throw new Error(`Not alerted: ${JSON.stringify(fields)}`);
      }
      return times;
    },
    [client, roomId, RUNS] as const,
  );
}

async function recountTimes(page: Page, roomId: string): Promise<number[]> {
  const client = await appClient(page);
  const module = await appModule<typeof countThreadUnread>(page, "/src/model/threads/unread/countThreadUnread.ts");
  return await module.evaluate(
    async ({ countThreadUnread }, [client, roomId, runs, events]) => {
      const room = client.getRoom(roomId);
      if (!room) throw new Error("The room isn't there");
      // Pages back until all 2200 events are in the live timeline, so the recount has every thread
      // to work on. It relies on the room having at least that many.
      while (room.getLiveTimeline().getEvents().length < events) await client.scrollback(room, 250);
      await client.setRoomAccountData(roomId, "com.wyndlark.threads_read", { since: 1 });
      await client.setAccountData("im.wyndlark.all_chats", { rooms: [roomId] });
      // The client knows its own record only once a sync has brought it back, so the recount waits
      // for that.
      while (!room.getAccountData("com.wyndlark.threads_read")) await new Promise((wait) => setTimeout(wait, 50));
      const times: number[] = [];
      for (let run = 0; run < runs; run++) {
        const begin = performance.now();
        const counts = countThreadUnread(client, room);
        times.push(performance.now() - begin);
        // The 11 is a thread's first message and its 10 replies, and has to follow `REPLIES_EACH`.
        // 2200 / 11 - 1 is 199, so one thread of the 200 may be missing.
        if (counts.size < events / 11 - 1) throw new Error(`Only ${counts.size} threads were counted`);
      }
      return times;
    },
    [client, roomId, RUNS, THREADS * (REPLIES_EACH + 1)] as const,
  );
}

async function noticeTimes(page: Page, bo: Peer, roomId: string): Promise<number[]> {
  const client = await appClient(page);
  // Set once for all runs. The event's name is passed in, because a function that runs in the page
  // can't reach the bench's imports.
  await client.evaluate((client, decrypted) => {
    const times: { decrypted?: number; shown?: number } = {};
    Object.assign(window, { times });
    client.on(decrypted, () => {
      // Keeps the first time until the next reset, so later decryptions don't move the start.
      times.decrypted ??= performance.now();
    });
    const note = (show: () => unknown) => {
      // Noted before the notification is really shown, so the browser's own work isn't included.
      times.shown ??= performance.now();
      return show();
    };
    const { showNotification } = ServiceWorkerRegistration.prototype;
    ServiceWorkerRegistration.prototype.showNotification = function show(...args) {
      // Called on the registration that the app used, since the original needs it as `this`.
      return note(() => showNotification.apply(this, args)) as Promise<void>;
    };
    // A proxy and not a plain function, so that static members such as `permission` still work.
    window.Notification = new Proxy(Notification, {
      construct: (target, args) => note(() => Reflect.construct(target, args)) as object,
    });
  }, MatrixEventEvent.Decrypted as const);
  const values: number[] = [];
  for (let run = 0; run <= RUNS; run++) {
    // Empties the object in place: the hooks hold on to this very object and wouldn't see a new
    // one.
    await page.evaluate(() => Object.assign(Reflect.get(window, "times"), { decrypted: undefined, shown: undefined }));
    await bo.say(roomId, `News ${run}`);
    const handle = await page.waitForFunction(() => {
      // Waits until both times are there. Decrypted at 1000 and shown at 1260 gives 260, and 60
      // once the 200 ms of gathering are taken off below.
      const { decrypted, shown } = Reflect.get(window, "times");
      return decrypted && shown ? [shown - decrypted] : undefined;
    });
    // The first one loads the sound and whatever else is needed once.
    if (run > 0) values.push(...((await handle.jsonValue()) ?? []).map((time) => time - GATHERING_MS));
  }
  return values;
}
