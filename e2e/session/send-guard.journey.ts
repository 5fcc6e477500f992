/*
 * Checks that a text for an encrypted room never leaves unencrypted while the app is starting. The
 * test holds back the WebAssembly module with a promise, tries to send through the app's own
 * client, and reads from the recorded requests which event types went out for the room.
 */
import type { Page } from "@playwright/test";
import { makeRoom } from "../harness/accounts.ts";
import { appClient, test } from "../harness/appSources.ts";
import { expect, expectChats, signIn } from "../harness/journey.ts";

/**
 * The encryption is part of the room's creation, so there is no time at which the room is
 * unencrypted.
 */
const ENCRYPTED = {
  initial_state: [{ type: "m.room.encryption", state_key: "", content: { algorithm: "m.megolm.v1.aes-sha2" } }],
};

/** Answers with the name of the error that stopped the text, if any did. */
async function send(page: Page, roomId: string): Promise<string> {
  // The error's name is read inside the page, since an error that crosses evaluate arrives as one
  // of Playwright's.
  const client = await appClient(page);
  return await client.evaluate(
    (client, roomId) =>
      client.sendTextMessage(roomId, "The key lies under the mat").then(
        () => "sent",
        (error: Error) => error.name,
      ),
    roomId,
  );
}

test("nothing leaves in clear while the encryption is still on its way", async ({ newBrowser, front, account }) => {
  const roomId = await makeRoom(front.origin, account, ENCRYPTED);
  const sentTypes = () =>
    front.requests.flatMap(({ path }) => {
      // A path that doesn't match leaves room as "", which equals no room ID. A path ending in
      // /rooms/!a%3Ab/send/m.room.encrypted/1 gives the room "!a:b" and the type
      // "m.room.encrypted".
      const [, room = "", type] = /\/rooms\/([^/]+)\/send\/([^/]+)/.exec(path) ?? [];
      return decodeURIComponent(room) === roomId ? [type] : [];
    });
  const page = await (await newBrowser({ serviceWorkers: "block" })).newPage();
  await signIn(page, account);
  await expectChats(page);

  const module = Promise.withResolvers<void>();
  await page.route("**/*.wasm", (route) => module.promise.then(() => route.continue()));
  // Goes on as soon as the document arrives, because the start can't finish while the module is
  // held.
  await page.reload({ waitUntil: "commit" });
  await expect(() => appClient(page)).toPass();

  const answerAgain = front.intercept(({ path }) =>
    path.includes("/m.room.encryption") ? { status: 500 } : undefined,
  );
  // While the room's encryption state can't be fetched, the send is refused rather than made in
  // clear.
  expect(await send(page, roomId)).toBe("SendNotReadyError");
  answerAgain();

  // Not awaited yet: the send can finish only after the module is released below.
  const waiting = send(page, roomId);
  await page.waitForTimeout(1000);
  expect(sentTypes()).toEqual([]);
  module.resolve();
  expect(await waiting).toBe("sent");
  // Compares the whole list, so one extra event in clear would fail it as well.
  expect(sentTypes()).toEqual(["m.room.encrypted"]);
});
