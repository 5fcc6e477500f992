import { type BrowserContext, type BrowserContextOptions, expect, type Page, test as base } from "@playwright/test";
import { type Front, startFront } from "../../deployment/front/startFront.ts";
import { expectAccessible } from "./accessible.ts";
import { type Account, makeAccount } from "./accounts.ts";

interface JourneyFixtures {
  /** A browser of its own, with nothing stored in it yet. */
  newBrowser(options?: BrowserContextOptions): Promise<BrowserContext>;
  account: Account;
}

interface WorkerFixtures {
  /** What stands before the homeserver: the address to open, a log of all requests, and a way to throw faults in. */
  front: Front;
}

export const test = base.extend<JourneyFixtures, WorkerFixtures>({
  front: [
    // oxlint-disable-next-line no-empty-pattern
    async ({}, provide) => {
      const front = await startFront({ homeserver: JSON.parse(process.env.JOURNEYS_HOMESERVER ?? "{}") });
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
  // Wherever a journey ends, everybody can go on from there.
  page: async ({ page }, provide, { status, expectedStatus }) => {
    await provide(page);
    if (status === expectedStatus && page.url().startsWith("http")) await expectAccessible(page);
  },
});

export { expect };

/** Signs in on the sign-in page as a person does, and waits for the page that follows. */
export async function signIn(page: Page, account: Pick<Account, "username" | "password">): Promise<void> {
  await page.goto("/login/email");
  await page.getByTestId("input-username").fill(account.username);
  await page.getByTestId("input-password").fill(account.password);
  await page.getByTestId("button-login").click();
  await page.waitForURL(/\/(chats|login\/setup)/);
}

/** The signed-in app, with its first sync behind it. */
export async function expectChats(page: Page): Promise<void> {
  await page.waitForURL("**/chats**");
  await expect(page.getByTestId("chat-list")).toHaveAttribute("aria-busy", "false", { timeout: 45_000 });
}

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
