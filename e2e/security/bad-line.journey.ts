/*
 * Makes requests to the server fail and checks what the app then does and promises about the
 * backup. `front.intercept` answers chosen requests in the server's place, and the function that
 * it returns ends this, so each failure lasts exactly until that call. The sign-out dialog is the
 * main witness: its words and the label of its button have to follow what the server confirms at
 * that moment.
 */
import type * as backupFlush from "../../src/security/backup/waitForKeyBackupFlush.ts";
import { callApi } from "../harness/accounts.ts";
import { appClient, appModule, sendMessages, test } from "../harness/appSources.ts";
import { askToSignOut, expect, expectChats, signIn } from "../harness/journey.ts";
import { chooseBackupPassword, submitBackupPassword } from "../settings/steps.ts";
import { openHistoryWith } from "./steps.ts";

// One worker: each would serve the sources anew.
test.describe.configure({ mode: "default" });

test("a start that missed the backup still adds to it", async ({ person, front }) => {
  const { page, accessToken: token } = await person("ann");
  let lookUps = 0;
  // The path is tested first, so other requests don't raise the count: the first look-up gets the
  // 502, and the second reaches the server. This has to be in place before the reload, whose start
  // makes that look-up.
  const answerAgain = front.intercept(({ path }) =>
    path.endsWith("/room_keys/version") && ++lookUps === 1 ? { status: 502 } : undefined,
  );
  await page.reload();
  await expectChats(page);
  await sendMessages(page, 1, 1);
  answerAgain();
  const backup = () => callApi(front.origin, "/room_keys/version", { method: "GET", token });
  await expect.poll(backup).toMatchObject({ count: 1 });
});

test("a sign-out doesn't wait for the backup of a device that never loaded the history", async ({
  person,
  newBrowser,
}) => {
  const ann = await person("ann");
  const laptop = await (await newBrowser()).newPage();
  await signIn(laptop, ann);
  await laptop.getByTestId("button-restore-skip-top").click();
  await expectChats(laptop);
  await sendMessages(laptop, 1, 1);
  const client = await appClient(laptop);
  // The module stays in the browser and is passed around as a handle, so that its function can be
  // called there with the client, which couldn't be copied out either.
  const module = await appModule<typeof backupFlush>(laptop, "/src/security/backup/waitForKeyBackupFlush.ts");
  // The time that it may take is far longer than this journey's.
  expect(await module.evaluate((flush, client) => flush.waitForKeyBackupFlush(client, 600_000), client)).toBe(false);
});

test("a sign-out promises the history only while the server bears it out", async ({ person, front, newBrowser }) => {
  const ann = await person("ann");
  const { page } = ann;
  // Leaves the dialog by "Cancel" and then closes the one beneath it, so that the next check
  // starts from the same place. With two dialogs open, `last()` picks the upper one.
  const expectToRead = async (device: typeof page, words: string, confirm: string) => {
    await askToSignOut(device);
    await expect(device.getByRole("dialog").last()).toContainText(words);
    await expect(device.getByTestId("button-confirm-sign-out")).toHaveText(confirm);
    await device.getByRole("button", { name: "Cancel" }).click();
    await device.getByRole("dialog").getByRole("button", { name: "Close" }).click();
  };
  await expectToRead(page, "You haven't saved your backup code", "Sign out anyway");
  await chooseBackupPassword(page, "harbour lights");
  await expectToRead(page, "with your backup password", "Sign out");

  for (const [refused, words] of [
    ["/room_keys/keys", "aren't in your backup"],
    ["/room_keys/version", "couldn't check your backup"],
  ] as const) {
    // The first refusal keeps new keys out of the backup, the second keeps the app from learning
    // whether there is one, and each has its own words. The refusal ends within its round, so the
    // two never overlap.
    const answerAgain = front.intercept(({ path }) => (path.includes(refused) ? { status: 502 } : undefined));
    await sendMessages(page, 1, 1);
    await expectToRead(page, words, "Sign out anyway");
    answerAgain();
  }

  // Has to last until the page has shown the keys as not backed up; lifted after that, it lets the
  // next press succeed.
  const takeKeys = front.intercept(({ path }) => (path.includes("/room_keys/keys") ? { status: 502 } : undefined));
  await sendMessages(page, 1, 1);
  await askToSignOut(page);
  await page.getByTestId("button-back-up-first").click();
  await expect(page.getByTestId("chat-history-status")).toContainText("aren't backed up yet");
  takeKeys();
  await page.getByTestId("button-back-up-now").click();
  await expect(page.getByTestId("chat-history-status")).toContainText("history is backed up");

  const laptop = await (await newBrowser()).newPage();
  await signIn(laptop, ann);
  await openHistoryWith(laptop, "harbour lights");
  const { version } = await callApi(front.origin, "/room_keys/version", { method: "GET", token: ann.accessToken });
  // Deleted behind the laptop's back, after it has opened the history: what the laptop remembers
  // of a backup is now out of date, and the dialog must go by the server.
  await callApi(front.origin, `/room_keys/version/${version}`, { method: "DELETE", token: ann.accessToken });
  await askToSignOut(laptop);
  await expect(laptop.getByTestId("dialog-sign-out")).toContainText("isn't backed up");
  await laptop.getByTestId("button-back-up-first").click();
  await laptop.getByRole("button", { name: "Set up backup" }).click();
  await submitBackupPassword(laptop, "winter garden");
  await laptop.getByTestId("settings-row-sign-out").click();
  await expect(laptop.getByTestId("dialog-sign-out")).toContainText("with your backup password");
});
