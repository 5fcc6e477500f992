import type { Page } from "@playwright/test";
import { CryptoEvent, type VerificationRequest, VerifierEvent } from "matrix-js-sdk/lib/crypto-api/index.js";
import { type Account, callApi } from "../harness/accounts.ts";
import { expect, expectChats, signIn, test } from "../harness/journey.ts";
import { keptBackupCode } from "../harness/keptBackupCode.ts";
import type { Peer } from "../harness/peer.ts";
import { until } from "../harness/peerClient.ts";
import { openSettings } from "../settings/steps.ts";
import { goOnWithoutOthers, openHistoryWith } from "./steps.ts";

/** What other people go by to tell the account's own devices. */
async function identityOf(origin: string, { userId, accessToken: token }: Account): Promise<unknown> {
  const body = { device_keys: { [userId]: [] } };
  return (await callApi<{ master_keys: object }>(origin, "/keys/query", { token, body })).master_keys;
}

/** Has the other app say yes, and both sides to the signs. */
async function approveWith({ client }: Peer, page: Page): Promise<void> {
  const ask = page.getByTestId("button-request-device-approval");
  await ask.waitFor();
  // The library drops the question of a device that it hasn't heard of.
  await client.getCrypto()?.userHasCrossSigningKeys();
  const asked = new Promise<VerificationRequest>((resolve) =>
    client.once(CryptoEvent.VerificationRequestReceived, resolve),
  );
  await ask.click();
  const request = await asked;
  await request.accept();
  const verifier = await until("the signs to compare", () => request.verifier);
  verifier.once(VerifierEvent.ShowSas, ({ confirm }) => void confirm());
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
  await approveWith(ann, page);
  await expectChats(page);
  expect(await identityOf(origin, ann)).toEqual(before);

  const later = await (await newBrowser()).newPage();
  await signIn(later, ann);
  await openHistoryWith(later, await keptBackupCode(page, ann.userId));
  expect(await identityOf(origin, ann)).toEqual(before);
});

test("whoever opens the chats instead keeps the identity, until they say that the other device is gone", async ({
  page,
  peer,
  front,
}) => {
  const ann = await peer("ann");
  const before = await identityOf(front.origin, ann);
  const published = () => front.requests.filter(({ path }) => path.endsWith("/device_signing/upload")).length;
  const publishedBefore = published();
  await signIn(page, ann);
  await page.getByTestId("button-restore-skip-top").click();
  await expectChats(page);
  await openSettings(page, "chat-history");
  await page.getByRole("button", { name: "Set up backup" }).click();
  await expect(page.getByTestId("button-other-device-gone")).toBeVisible();
  expect(published()).toBe(publishedBefore);
  expect(await identityOf(front.origin, ann)).toEqual(before);

  await goOnWithoutOthers(page);
  await page.getByTestId("input-uia-password").fill(ann.password);
  await page.getByTestId("button-uia-submit").click();
  await expectChats(page);
  expect(await identityOf(front.origin, ann)).not.toEqual(before);
  await keptBackupCode(page, ann.userId);
});
