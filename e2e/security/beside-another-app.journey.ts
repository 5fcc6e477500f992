/*
 * Signs in to the app beside another client of the same account, the peer, and checks what becomes
 * of the account's identity. `identityOf` reads it from the server before and after: equal answers
 * mean that the app has joined the identity instead of replacing it. `ask` and `approve` make up
 * one verification, in that order: the first returns the request as the peer received it, and the
 * second takes it through the comparison of signs.
 */
import type { Page } from "@playwright/test";
import type { MatrixClient } from "matrix-js-sdk";
import {
  CryptoEvent,
  VerificationPhase,
  type VerificationRequest,
  VerifierEvent,
} from "matrix-js-sdk/lib/crypto-api/index.js";
import { type Account, addDevice, callApi } from "../harness/accounts.ts";
import { expect, expectChats, signIn, test } from "../harness/journey.ts";
import { keptBackupCode } from "../harness/keptBackupCode.ts";
import type { Peer } from "../harness/peer.ts";
import { until } from "../harness/peerClient.ts";
import { openSettings } from "../settings/steps.ts";
import { goOnWithoutOthers, openHistoryWith } from "./steps.ts";

/** What other people go by to tell the account's own devices. */
async function identityOf(origin: string, { userId, accessToken: token }: Account): Promise<unknown> {
  // An empty list asks for all of the user's devices. Just the master keys are kept from the
  // answer, since the devices change with each sign-in.
  const body = { device_keys: { [userId]: [] } };
  return (await callApi<{ master_keys: object }>(origin, "/keys/query", { token, body })).master_keys;
}

/** Has the page ask the other app, which hears of it. */
async function ask({ client }: Peer, page: Page): Promise<VerificationRequest> {
  const button = page.getByTestId("button-request-device-approval");
  await button.waitFor();
  // The library drops the question of a device that it hasn't heard of.
  await client.getCrypto()?.userHasCrossSigningKeys();
  // The listener is in place before the click, or the event could pass unheard. The result is the
  // peer's side of the request, which is the one that `approve` has to accept.
  const [request] = await Promise.all([nextRequest(client), button.click()]);
  return request;
}

const nextRequest = (client: MatrixClient) =>
  new Promise<VerificationRequest>((resolve) => client.once(CryptoEvent.VerificationRequestReceived, resolve));

/** Has the other app say yes, and both sides to the signs. */
async function approve(request: VerificationRequest, page: Page): Promise<void> {
  await request.accept();
  const verifier = await until("the signs to compare", () => request.verifier);
  // Registered before `verify`, which leads to this event. The peer confirms without comparing
  // anything.
  verifier.once(VerifierEvent.ShowSas, ({ confirm }) => void confirm());
  // Both run together, because `verify` ends only when the page has confirmed too: awaiting it
  // before the click would wait for ever.
  await Promise.all([verifier.verify(), page.getByTestId("button-approval-sas-match").click()]);
}

test("a first sign-in beside another app asks there, and makes the backup with the account's own identity", async ({
  page,
  peer,
  front: { origin },
  newBrowser,
}) => {
  const ann = await peer("ann");
  const before = await identityOf(origin, ann);
  await signIn(page, ann);
  await approve(await ask(ann, page), page);
  await expectChats(page);
  expect(await identityOf(origin, ann)).toEqual(before);

  const later = await (await newBrowser()).newPage();
  await signIn(later, ann);
  // The code kept by the first page must open the history on a further device, which shows that
  // the backup made there is usable.
  await openHistoryWith(later, await keptBackupCode(page, ann.userId));
  expect(await identityOf(origin, ann)).toEqual(before);
});

test("whoever opens the chats instead keeps the identity, until they say that the other device is gone, or it signs out", async ({
  page,
  peer,
  room,
  front,
}) => {
  const ann = await peer("ann");
  const roomId = await room([ann]);
  const before = await identityOf(front.origin, ann);
  const published = () => front.requests.filter(({ path }) => path.endsWith("/device_signing/upload")).length;
  // The peer's own set-up may already be among the requests, so later counts are compared with
  // this number and not with 0.
  const publishedBefore = published();
  await signIn(page, ann);
  await page.getByTestId("button-restore-skip-top").click();
  await expectChats(page);
  await openSettings(page, "chat-history");
  await page.getByRole("button", { name: "Set up backup" }).click();
  await expect(page.getByTestId("button-other-device-gone")).toBeVisible();
  // Being offered the choice must not publish anything yet: neither the number of uploads nor the
  // identity may have changed.
  expect(published()).toBe(publishedBefore);
  expect(await identityOf(front.origin, ann)).toEqual(before);

  await goOnWithoutOthers(page);
  await expect(page.getByTestId("input-uia-password")).toBeVisible();
  // The peer signs out while the question for the password is still unanswered, so the next start
  // has no other device to ask.
  await ann.client.logout(true);
  // The start tries by itself, and the server wants the password.
  await Promise.all([page.waitForResponse("**/device_signing/upload"), page.goto("/chats")]);
  await page.getByTestId(`room-${roomId}`).click();
  await page.getByTestId("input-message").fill("Ferry at noon");
  await page.keyboard.press("Enter");
  await page.getByTestId("button-backup-offer-set-up").click();
  await page.getByTestId("input-uia-password").fill(ann.password);
  await page.getByTestId("button-uia-submit").click();
  await expectChats(page);
  // The peer's token ended with its logout, so a newly added device asks for the identity. This
  // time it has to differ.
  expect(await identityOf(front.origin, await addDevice(front.origin, ann))).not.toEqual(before);
  await keptBackupCode(page, ann.userId);
});

test("whoever opened the chats instead is offered a backup once they write, and asks the other app again", async ({
  page,
  peer,
  room,
}) => {
  const ann = await peer("ann");
  const roomId = await room([ann]);
  await signIn(page, ann);
  // Awaited together with the action that sets it off, as an answer that came before the wait
  // began would be missed.
  const lookUp = () => page.waitForResponse("**/room_keys/version");
  await Promise.all([lookUp(), page.getByTestId("button-restore-skip-top").click()]);
  await expectChats(page);
  await page.getByTestId(`room-${roomId}`).click();
  await page.getByTestId("input-message").fill("Ferry at noon");
  await page.keyboard.press("Enter");
  // Another device may have made a backup since the start.
  const backup = { algorithm: "m.megolm_backup.v1.curve25519-aes-sha2", auth_data: { public_key: "A".repeat(43) } };
  // Tells the page of a backup that the server doesn't have; as long as the page believes in one,
  // it must not offer another.
  await page.route("**/room_keys/version", (route) => route.fulfill({ json: { version: "1", ...backup } }));
  await lookUp();
  // A check for a hidden element passes at once, so an offer that is slow to come gets a second to
  // show itself first.
  await page.waitForTimeout(1000);
  await expect(page.getByTestId("backup-offer")).toBeHidden();
  await page.unrouteAll();
  await Promise.all([lookUp(), page.reload()]);
  await expectChats(page);
  await ann.say(roomId, "Ferry at one");

  await page.getByTestId("button-backup-offer-set-up").click();
  const unseen = await ask(ann, page);
  // Holds the new request back for a second, so that the second press of the double click falls
  // while the first is still under way. The two presses must still lead to one request that can be
  // approved.
  await page.route("**/sendToDevice/m.key.verification.request/**", async (route) => {
    await page.waitForTimeout(1000);
    await route.continue();
  });
  const [seen] = await Promise.all([
    nextRequest(ann.client),
    page.getByRole("button", { name: "Nothing there? Ask again" }).dblclick({ delay: 100 }),
  ]);
  // Asking again has to withdraw the earlier request.
  expect(unseen.phase).toBe(VerificationPhase.Cancelled);
  await approve(seen, page);
  await expectChats(page);
  await keptBackupCode(page, ann.userId);
});
