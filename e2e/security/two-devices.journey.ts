/*
 * Lets two devices of one account change its backup at the same time, and checks that the one
 * acting on old knowledge gives way. Each test brings one page to a form, changes the backup from
 * the other, and only then sends the form off. Reading the three old messages at the end shows
 * whose backup is in force.
 */
import type { Page } from "@playwright/test";
import { callApi } from "../harness/accounts.ts";
import { countReadable, sendBackedUpMessages, test } from "../harness/appSources.ts";
import { expect, expectChats, signIn } from "../harness/journey.ts";
import { keptBackupCode } from "../harness/keptBackupCode.ts";
import { chooseBackupPassword } from "../settings/steps.ts";
import { askForReset, createBackup, openHistoryWith } from "./steps.ts";

/**
 * Three is the number that both tests send.
 */
async function openHistory(page: Page, code: string): Promise<void> {
  await openHistoryWith(page, code);
  await expect.poll(() => countReadable(page)).toBe(3);
}

test("a form left open doesn't replace the backup that another device has made", async ({
  page,
  account,
  front,
  newBrowser,
}) => {
  const allow = front.intercept(({ path }) => (path.includes("device_signing") ? { status: 403 } : undefined));
  await signIn(page, account);
  await expect(page.getByTestId("secure-session-create")).toBeVisible();
  // Lifted while the form is open, so the other device can set up the backup and the form's own
  // requests aren't refused either.
  allow();

  const other = await (await newBrowser()).newPage();
  await signIn(other, account);
  await expectChats(other);
  await sendBackedUpMessages(other, 1, 3);
  // Sends the form that was opened before the other device had a backup. The page must then ask
  // for that one's code.
  await createBackup(page);
  await openHistory(page, await keptBackupCode(other, account.userId));
});

test("a reset that waits for the account's password gives way to a code changed meanwhile", async ({
  page,
  account,
  front,
  newBrowser,
}) => {
  await signIn(page, account);
  await expectChats(page);
  await sendBackedUpMessages(page, 1, 3);

  const forgetful = await (await newBrowser()).newPage();
  await signIn(forgetful, account);
  await expect(forgetful.getByTestId("secure-session-restore")).toBeVisible();
  // The password typed at sign-in is forgotten with this.
  await forgetful.reload();
  await askForReset(forgetful);
  await createBackup(forgetful);
  await expect(forgetful.getByTestId("dialog-uia-password")).toBeVisible();
  // Has to come between the question for the password and its answer, as the reset is under way by
  // then but not yet done.
  await chooseBackupPassword(page, "winter garden");
  await forgetful.getByTestId("input-uia-password").fill(account.password);
  await forgetful.getByTestId("button-uia-submit").click();
  await expect(forgetful.getByTestId("secure-session-error")).toBeVisible();

  const device = await (await newBrowser()).newPage();
  await signIn(device, account);
  await openHistory(device, "winter garden");
  const { count } = await callApi(front.origin, "/room_keys/version", { method: "GET", token: account.accessToken });
  // The server counts keys and not messages, and the three messages share one. A new backup would
  // begin at 0.
  expect(count).toBe(1);
});
