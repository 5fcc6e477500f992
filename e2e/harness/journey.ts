import { type BrowserContext, type BrowserContextOptions, expect, type Page, test as base } from "@playwright/test";
import { type Front, type Site, startFront } from "../../deployment/front/startFront.ts";
import type { HomeserverAccess } from "../../deployment/homeserver/callHomeserver.ts";
import { expectAccessible } from "./accessible.ts";
import { type Account, makeAccount } from "./accounts.ts";
import type { Peer } from "./peer.ts";
import { type DeviceOptions, openAnotherDevice, openFirstDevice, type Person } from "./person.ts";
import { homeserverOfRun, siteOfRun } from "./prepareRun.ts";
import { makeRoomOf, type RoomOptions } from "./room.ts";

interface JourneyFixtures {
  /** A browser of its own, with nothing stored in it yet. */
  newBrowser(options?: BrowserContextOptions): Promise<BrowserContext>;
  account: Account;
  /** Somebody in the app, at their chat list. A name makes a new account; an account must not have signed in yet. */
  person(who: string | Account, options?: DeviceOptions): Promise<Person>;
  /** The same person in another browser, with the history opened by the backup code. */
  anotherDevice(person: Person, options?: DeviceOptions): Promise<Person>;
  /** Somebody with another client and no page. A name makes a new account; an account gets a further device. */
  peer(who: string | Account): Promise<Peer>;
  /** A room that the first member made and all have joined; gives its ID. Encrypted unless told otherwise. */
  room(members: [Account, ...Account[]], options?: RoomOptions): Promise<string>;
}

interface WorkerFixtures {
  site: Site;
  homeserver: HomeserverAccess;
  /** What stands before the homeserver: the address to open, a log of all requests, and a way to throw faults in. */
  front: Front;
}

export const test = base.extend<JourneyFixtures, WorkerFixtures>({
  // oxlint-disable-next-line no-empty-pattern
  site: [({}, provide) => provide(siteOfRun()), { scope: "worker" }],
  // oxlint-disable-next-line no-empty-pattern
  homeserver: [({}, provide) => provide(homeserverOfRun()), { scope: "worker" }],
  front: [
    async ({ homeserver, site }, provide) => {
      const front = await startFront({ homeserver, site });
      await provide(front);
      await front.stop();
    },
    { scope: "worker" },
  ],
  baseURL: async ({ front }, provide) => provide(front.origin),
  newBrowser: async ({ browser, front }, provide) => {
    const opened: BrowserContext[] = [];
    await provide(async (options) => {
      const context = await browser.newContext({ baseURL: front.origin, locale: "en-GB", ...options });
      opened.push(context);
      return context;
    });
    for (const context of opened) await context.close();
  },
  account: async ({ front }, provide) => provide(await makeAccount(front.origin)),
  person: async ({ homeserver, newBrowser }, provide) => {
    await provide(async (who, options) => {
      const account = typeof who === "string" ? await makeAccount(homeserver.url, who) : who;
      return await openFirstDevice(newBrowser, account, options);
    });
  },
  anotherDevice: async ({ homeserver, newBrowser }, provide) => {
    await provide((person, options) => openAnotherDevice(newBrowser, homeserver.url, person, options));
  },
  // Peers and rooms go past the front: its log and its faults are the app's alone.
  peer: async ({ homeserver }, provide) => {
    const { Peer } = await import("./peer.ts");
    const peers: Peer[] = [];
    await provide(async (who) => {
      const peer = await Peer.start(homeserver.url, who);
      peers.push(peer);
      return peer;
    });
    for (const peer of peers) peer.stop();
  },
  room: async ({ homeserver }, provide) => provide((members, options) => makeRoomOf(homeserver.url, members, options)),
  // Wherever a journey ends, everybody can go on from there.
  page: async ({ page }, provide, { status, expectedStatus }) => {
    await provide(page);
    if (status === expectedStatus && page.url().startsWith("http")) await expectAccessible(page);
  },
});

export { expect };
export { expectChats, signIn } from "./signIn.ts";

/** Opens the question before a sign-out, on a wide window. */
export async function askToSignOut(page: Page): Promise<void> {
  await page.getByTestId("icon-nav-settings").click();
  await page.getByTestId("settings-row-sign-out").click();
}

export async function signOut(page: Page): Promise<void> {
  await askToSignOut(page);
  await page.getByTestId("button-confirm-sign-out").click();
}

/** The session as the browser keeps it. */
export async function keptSession(page: Page): Promise<{ accessToken: string; deviceId: string }> {
  return await page.evaluate(() => ({
    accessToken: localStorage.getItem("wyndlark_access_token") ?? "",
    deviceId: localStorage.getItem("wyndlark_device_id") ?? "",
  }));
}

/** From the next load on, what the app waits half a minute or longer for takes a fiftieth of the time. */
export async function shortenLongWaits(page: Page): Promise<void> {
  await page.addInitScript(() => {
    const later = window.setTimeout;
    const sooner = (run: TimerHandler, delay = 0, ...values: unknown[]) =>
      later(run, delay > 20_000 ? delay / 50 : delay, ...values);
    Object.assign(window, { setTimeout: sooner });
  });
}
