import { setTimeout as sleep } from "node:timers/promises";
import type { BrowserContext, BrowserContextOptions, Page } from "@playwright/test";
import { backupCodeKeys } from "../../src/security/code/backupCodeNames.ts";
import { type Account, callApi } from "./accounts.ts";
import { type Bridge, installBridge, type Platform } from "./bridge.ts";
import { keptBackupCode } from "./keptBackupCode.ts";
import { roomPath } from "./room.ts";
import { expectChats, signIn } from "./signIn.ts";

/** An account in the app. Its token and device are those that made the account, not the page's. */
export interface Person extends Account {
  page: Page;
  /** Only in the phone app. */
  readonly bridge: Bridge;
}

export interface DeviceOptions extends BrowserContextOptions {
  /** A phone's screen, worked by touch. */
  phone?: boolean;
  dark?: boolean;
  /** Runs as the phone app; on a phone's screen unless told otherwise. */
  bridge?: Platform;
  /** Lets the app offer to save the backup code, as it does after a first message. */
  backupOffer?: boolean;
  /** Lets the app ask for the permission to show notifications, as it does once in each browser. */
  alertsQuestion?: boolean;
}

type NewBrowser = (options: BrowserContextOptions) => Promise<BrowserContext>;

const PHONE = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };
/** The SDK lets up to ten seconds pass before it backs a key up. */
const BACKUP_LIMIT_MS = 15_000;

export async function openFirstDevice(newBrowser: NewBrowser, account: Account, options?: DeviceOptions) {
  const person = await signInOnNewDevice(newBrowser, account, options);
  await expectChats(person.page);
  return person;
}

export async function openAnotherDevice(
  newBrowser: NewBrowser,
  origin: string,
  first: Person,
  options?: DeviceOptions,
) {
  const code = await keptBackupCode(first.page, first.userId);
  const [person] = await Promise.all([signInOnNewDevice(newBrowser, first, options), waitForBackup(origin, first)]);
  await person.page.getByTestId("button-enter-backup-code").click();
  await person.page.getByTestId("input-restore-passphrase").fill(code);
  await person.page.getByTestId("button-restore-messages").click();
  await expectChats(person.page);
  return person;
}

async function signInOnNewDevice(
  newBrowser: NewBrowser,
  { userId, username, password, accessToken, deviceId }: Account,
  {
    bridge: platform,
    phone = Boolean(platform),
    dark,
    backupOffer,
    alertsQuestion,
    ...browserOptions
  }: DeviceOptions = {},
): Promise<Person> {
  const context = await newBrowser({ ...(phone && PHONE), colorScheme: dark ? "dark" : "light", ...browserOptions });
  const bridge = platform && (await installBridge(context, platform));
  if (!alertsQuestion) await context.addInitScript(answerAlertsQuestion);
  const page = await context.newPage();
  await signIn(page, { username, password });
  if (!backupOffer) {
    const tomorrow = String(Date.now() + 24 * 3600_000);
    await page.evaluate(([key, until]) => localStorage.setItem(key, until), [
      backupCodeKeys(userId).offerSnoozed,
      tomorrow,
    ] as const);
  }
  return {
    userId,
    username,
    password,
    accessToken,
    deviceId,
    page,
    get bridge() {
      if (!bridge) throw new Error(`${username} is not in the phone app`);
      return bridge;
    },
  };
}

/** Runs in the page before its scripts. */
function answerAlertsQuestion(): void {
  const key = "tamsel-notifications";
  if (!location.protocol.startsWith("http") || localStorage.getItem(key)) return;
  localStorage.setItem(key, JSON.stringify({ state: { promptDismissed: true }, version: 0 }));
}

/** Until the keys of the rooms' latest messages are backed up. A key that no device has never is: hence the limit. */
async function waitForBackup(origin: string, { accessToken: token }: Account): Promise<void> {
  const get = <Reply>(path: string) => callApi<Reply>(origin, path, { method: "GET", token });
  const sessions: string[] = [];
  for (const roomId of (await get<{ joined_rooms: string[] }>("/joined_rooms")).joined_rooms) {
    const { chunk } = await get<{ chunk: { content: { session_id?: string } }[] }>(
      `${roomPath(roomId)}/messages?dir=b&limit=200`,
    );
    sessions.push(...chunk.flatMap(({ content }) => content.session_id ?? []));
  }
  const { version } = await get<{ version: string }>("/room_keys/version");
  for (const end = Date.now() + BACKUP_LIMIT_MS; Date.now() < end; await sleep(200)) {
    const { rooms } = await get<{ rooms: Record<string, { sessions: object }> }>(`/room_keys/keys?version=${version}`);
    if (sessions.every((id) => Object.values(rooms).some((room) => id in room.sessions))) return;
  }
}
