/*
 * Serves the app from its sources, so that code run in the page can import the app's own modules
 * and reach its client. The functions hand module paths to `page.evaluate`, since what runs in the
 * browser can't see the variables out here. An import of an address that the page has already
 * loaded gives the same module, and so the same client that the screens use. `sendMessages` and
 * `countReadable` share one text, by which the messages are recognised later.
 */
import type { BrowserContext, Page } from "@playwright/test";
import { startFront } from "../../deployment/front/startFront.ts";
import { test as base } from "../harness/journey.ts";

/**
 * Types alone: the modules are loaded in the page by a path that TypeScript can't follow, so each
 * import is cast to one of these.
 */
type ClientModule = typeof import("../../src/app/client/clientState.ts");
type BackupModule = typeof import("../../src/security/backup/waitForKeyBackupFlush.ts");
type SetupModule = typeof import("../../src/security/backup/setupKeyBackup.ts");
type CodeModule = typeof import("../../src/security/backupCode.ts");

const MESSAGE = "Ferry at noon";

/** The app served from its sources: only there can a journey reach the client behind the screens. */
export const test = base.extend<object, { front: Awaited<ReturnType<typeof startFront>> }>({
  front: [
    // oxlint-disable-next-line no-empty-pattern
    async ({}, provide) => {
      const homeserver = JSON.parse(process.env.JOURNEYS_HOMESERVER ?? "{}");
      const front = await startFront({ homeserver, site: "dev" });
      await provide(front);
      await front.stop();
    },
    { scope: "worker" },
  ],
  context: async ({ context }, provide) => {
    await keepAsLoaded(context);
    await provide(context);
  },
  // Such a browser has a context that the `context` fixture above doesn't reach, so it is prepared
  // here before the test gets it.
  newBrowser: async ({ newBrowser }, provide) => {
    await provide(async (options) => {
      const context = await newBrowser(options);
      await keepAsLoaded(context);
      return context;
    });
  },
});

/** A source saved meanwhile must not be loaded into the running page. */
async function keepAsLoaded(context: BrowserContext): Promise<void> {
  // Playwright connects a routed socket to the server only if the handler asks for it. With an
  // empty handler the page hears nothing of changed sources. Sockets opened before this call
  // aren't caught, so it has to come before the page loads.
  await context.routeWebSocket(/./, () => {});
}

/** Sends encrypted messages, with new keys every few of them, and waits until all keys are in the backup. */
export async function sendMessages(page: Page, rooms: number, messagesEach: number): Promise<void> {
  await page.evaluate(
    async ({ rooms, messagesEach, body, clientPath, backupPath }) => {
      const client = ((await import(clientPath)) as ClientModule).getClient();
      if (!client) throw new Error("No client");
      // With 12 messages in a room, this makes three keys: for 5, 5 and 2 messages.
      const encryption = { algorithm: "m.megolm.v1.aes-sha2", rotation_period_msgs: 5 };
      await Promise.all(
        Array.from({ length: rooms }, async () => {
          const { room_id: roomId } = await client.createRoom({
            initial_state: [{ type: "m.room.encryption", state_key: "", content: encryption }],
          });
          // The room exists on the server before the client has heard of its encryption, and a
          // message sent in between could go out unencrypted.
          while (!client.getRoom(roomId)?.hasEncryptionStateEvent()) await new Promise((wait) => setTimeout(wait, 50));
          for (let sent = 0; sent < messagesEach; sent += 1) await client.sendTextMessage(roomId, body);
        }),
      );
      const { waitForKeyBackupFlush } = (await import(backupPath)) as BackupModule;
      if (!(await waitForKeyBackupFlush(client, 30_000))) throw new Error("The keys are not backed up");
    },
    {
      rooms,
      messagesEach,
      body: MESSAGE,
      clientPath: "/src/app/client/clientState.ts",
      backupPath: "/src/security/backup/waitForKeyBackupFlush.ts",
    },
  );
}

/** How many of the encrypted messages the client can read. */
export async function countReadable(page: Page): Promise<number> {
  return await page.evaluate(
    async ({ body, clientPath }) => {
      const client = ((await import(clientPath)) as ClientModule).getClient();
      const events = client?.getRooms().flatMap((room) => room.getLiveTimeline().getEvents()) ?? [];
      // An event that couldn't be decrypted still counts as encrypted, but has another body, so
      // the text is what tells them apart. Without a client the count is 0.
      return events.filter((event) => event.isEncrypted() && event.getContent().body === body).length;
    },
    { body: MESSAGE, clientPath: "/src/app/client/clientState.ts" },
  );
}

/** The code that the app made and keeps, as its user would see it in the settings. */
export async function readAppCode(page: Page, userId: string): Promise<string> {
  const kept = await page.evaluate(
    async ({ userId, codePath }) => ((await import(codePath)) as CodeModule).readBackupCode(userId),
    { userId, codePath: "/src/security/backupCode.ts" },
  );
  return kept?.code ?? "";
}

export async function changeBackupPassword(page: Page, password: string): Promise<void> {
  await page.evaluate(
    async ({ password, clientPath, setupPath }) => {
      const client = ((await import(clientPath)) as ClientModule).getClient();
      if (!client) throw new Error("No client");
      await ((await import(setupPath)) as SetupModule).setupKeyBackup(client, { password });
    },
    {
      password,
      clientPath: "/src/app/client/clientState.ts",
      setupPath: "/src/security/backup/setupKeyBackup.ts",
    },
  );
}
