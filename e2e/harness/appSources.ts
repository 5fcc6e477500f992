import type { BrowserContext, JSHandle, Page } from "@playwright/test";
import type { MatrixClient } from "matrix-js-sdk";
import type * as clientState from "../../src/app/client/clientState.ts";
import type * as backupFlush from "../../src/security/backup/waitForKeyBackupFlush.ts";
import { test as base } from "./journey.ts";

const MESSAGE = "Ferry at noon";

/** The app served from its sources: only there can a journey reach what lies behind the screens. */
export const test = base.extend({
  site: ["sources", { scope: "worker" }],
  context: async ({ context }, provide) => {
    await keepAsLoaded(context);
    await provide(context);
  },
  newBrowser: async ({ newBrowser }, provide) => {
    await provide(async (options) => {
      const context = await newBrowser(options);
      await keepAsLoaded(context);
      return context;
    });
  },
});

/** The sources' server must not make a running page load anew. */
async function keepAsLoaded(context: BrowserContext): Promise<void> {
  await context.routeWebSocket(/./, () => {});
}

/** One of the app's modules, as the page runs it. */
export async function appModule<Module>(page: Page, path: string): Promise<JSHandle<Module>> {
  return await page.evaluateHandle((address): Promise<Module> => import(address), path);
}

export async function appClient(page: Page): Promise<JSHandle<MatrixClient>> {
  const module = await appModule<typeof clientState>(page, "/src/app/client/clientState.ts");
  return await module.evaluateHandle(({ getClient }) => {
    const client = getClient();
    if (!client) throw new Error("The app has no client");
    return client;
  });
}

/** Sends encrypted messages, with new keys every few of them. */
export async function sendMessages(page: Page, rooms: number, messagesEach: number): Promise<void> {
  const client = await appClient(page);
  await client.evaluate(
    async (client, { rooms, messagesEach, body }) => {
      const encryption = { algorithm: "m.megolm.v1.aes-sha2", rotation_period_msgs: 5 };
      const fillRoom = async () => {
        const { room_id: roomId } = await client.createRoom({
          initial_state: [{ type: "m.room.encryption", state_key: "", content: encryption }],
        });
        while (!client.getRoom(roomId)?.hasEncryptionStateEvent()) await new Promise((wait) => setTimeout(wait, 50));
        for (let sent = 0; sent < messagesEach; sent += 1) await client.sendTextMessage(roomId, body);
      };
      await Promise.all(Array.from({ length: rooms }, fillRoom));
    },
    { rooms, messagesEach, body: MESSAGE },
  );
}

/** Sends them, and waits until all keys are in the backup. */
export async function sendBackedUpMessages(page: Page, rooms: number, messagesEach: number): Promise<void> {
  await sendMessages(page, rooms, messagesEach);
  const client = await appClient(page);
  const module = await appModule<typeof backupFlush>(page, "/src/security/backup/waitForKeyBackupFlush.ts");
  const flushed = await module.evaluate((flush, client) => flush.waitForKeyBackupFlush(client, 30_000), client);
  if (!flushed) throw new Error("The keys are not backed up");
}

/** How many of the encrypted messages the app's client can read. */
export async function countReadable(page: Page): Promise<number> {
  const client = await appClient(page);
  return await client.evaluate((client, body) => {
    const events = client.getRooms().flatMap((room) => room.getLiveTimeline().getEvents());
    return events.filter((event) => event.isEncrypted() && event.getContent().body === body).length;
  }, MESSAGE);
}
