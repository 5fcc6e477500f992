/*
 * Drives the chat history settings in real browsers, through showing a code, changing the
 * password, resetting, being locked out and losing the connection halfway. The fixtures make the
 * people and rooms, and what the page says is held against what the server answers through callApi
 * or what a further device of the same person can open. Failures are staged with front.intercept
 * or page.route; intercept returns a function that ends the staging, and the steps after it count
 * on that call. Codes and locators taken early in a test are used again later, so its steps can't
 * be reordered freely.
 */
import type { Route } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { callApi } from "../harness/accounts.ts";
import { askToSignOut, expect, expectChats, signIn, test } from "../harness/journey.ts";
import { askForReset, confirmSigns, createBackup, openHistoryWith, takeShownCode } from "../security/steps.ts";
import { button, closeSettings, openSettings, submitBackupPassword } from "./steps.ts";

test("the app's code is shown only while it works, and a device without any gets a password", async ({
  person,
  anotherDevice,
  front,
}) => {
  const ann = await person("ann");
  const { page } = ann;
  const status = page.getByTestId("chat-history-status");
  // Counts every answer with status 503, whatever its path, so only the growth since `before` says
  // anything.
  const lookUps = () => front.requests.filter(({ status }) => status === 503).length;
  const before = lookUps();
  const answerAgain = front.intercept(({ path }) =>
    path.endsWith("/room_keys/version") ? { status: 503 } : undefined,
  );
  await openSettings(page, "chat-history");
  // Waits for two failures or more: from 0 the count has to reach 2. By then the app has asked
  // again after a failed look-up, so the hidden status below isn't just a page that hasn't had its
  // first answer.
  await expect.poll(lookUps).toBeGreaterThan(before + 1);
  await expect(status).toBeHidden();
  answerAgain();

  await expect(status).toContainText("Your chat history is backed up");
  const lostIt = page.getByTestId("button-forgot-recovery-settings");
  await expect(lostIt).toHaveText("Lost your backup code?");
  await page.getByTestId("button-show-backup-code").click();
  // The wait for the download starts together with the click. Awaiting the click first could let
  // the event pass before anyone listens.
  const [file] = await Promise.all([
    page.waitForEvent("download"),
    page.getByTestId("button-download-recovery-key").click(),
  ]);
  expect(file.suggestedFilename()).toBe("wyndlark-backup-code.txt");
  await expectAccessible(page);
  await page.getByTestId("button-close-success").click();
  await expect(page.getByTestId("button-show-backup-code")).toHaveText("Show backup code");
  await page.getByTestId("settings-row-sign-out").click();
  await expect(page.getByTestId("dialog-sign-out")).toContainText("with your backup code");
  await button(page, "Cancel").click();

  // As if this device had been approved, and never seen the code.
  const { page: laptop } = await anotherDevice(ann);
  // This runs inside the laptop's page and can't see the test's variables, so the user id is
  // handed in as an argument. The changed setItem lives as long as the loaded document; a reload
  // would bring the browser's own back, which is why the laptop is led on by clicks alone.
  await laptop.evaluate((userId) => {
    localStorage.removeItem(`wyndlark.kept.typedKeyId.${userId}`);
    const keep = Storage.prototype.setItem;
    // A plain function, not an arrow, so that `this` is the storage being written to. Keys that
    // don't begin with the refused prefix are still stored through the kept original.
    Storage.prototype.setItem = function (key, value) {
      if (key.startsWith("tamsel-ssk")) throw new DOMException("Full", "QuotaExceededError");
      keep.call(this, key, value);
    };
  }, ann.userId);
  await askToSignOut(laptop);
  await expect(laptop.getByTestId("dialog-sign-out")).toContainText("with your backup code");
  await button(laptop, "Cancel").click();
  await laptop.getByTestId("settings-row-chat-history").click();
  await expect(laptop.getByTestId("chat-history-status")).toContainText("Your chat history is backed up");
  await laptop.getByText("Use your own backup password").click();
  // Seven characters, one short of the limit; the eight given next are the shortest password that
  // passes.
  await laptop.getByTestId("input-passphrase").fill("1234567");
  await laptop.getByTestId("button-confirm-setup").click();
  await expect(laptop.getByRole("alert")).toHaveText("Use at least 8 characters.");
  await submitBackupPassword(laptop, "12345678");
  await laptop.getByTestId("button-close-success").click();
  // Storage still refuses the matching keys here, so the box has to be clear even though the
  // password was typed on this very device.
  await expect(laptop.getByTestId("button-forget-local-recovery")).not.toBeChecked();

  // This page hasn't been reloaded since the laptop set a password, so it still offers to show a
  // code. The click has to lead to the password's wording instead, and `lostIt`, which is looked
  // up anew at each check, now finds the other text.
  await page.getByTestId("button-show-backup-code").click();
  await expect(page.getByTestId("button-setup-passphrase")).toContainText("Change backup password");
  await expect(page.getByTestId("button-show-backup-code")).toBeHidden();
  await expect(lostIt).toHaveText("Forgot your backup password?");
});

test("a device that another one let in warns of a lost code until its user has saved it", async ({
  person,
  newBrowser,
}) => {
  const ann = await person("ann");
  const laptop = await (await newBrowser()).newPage();
  await signIn(laptop, ann);
  await laptop.getByTestId("button-request-device-approval").click();
  await ann.page.getByTestId("button-device-approval-approve").click();
  // Both pages are needed: the signs are compared between the device asking and the one letting it
  // in, and the chats open on the laptop only after that.
  await confirmSigns(laptop, ann.page);
  await expectChats(laptop);
  await askToSignOut(laptop);
  await expect(laptop.getByTestId("dialog-sign-out")).toContainText("doesn't have your backup code");
  await laptop.getByTestId("button-back-up-first").click();
  const status = laptop.getByTestId("chat-history-status");
  await expect(status).toContainText(/may be lost.*You have no backup password/);

  await openSettings(ann.page, "chat-history");
  await ann.page.getByTestId("button-show-backup-code").click();
  // Downloading the code on the first device is what counts as having saved it. The laptop, which
  // never saw the code, must drop its warning after this and not before.
  await Promise.all([ann.page.waitForEvent("download"), ann.page.getByTestId("button-download-recovery-key").click()]);
  await ann.page.getByTestId("button-close-success").click();
  await laptop.goto("/settings/chat-history");
  await expect(status).toContainText("Your chat history is backed up");
  await laptop.getByTestId("settings-row-sign-out").click();
  await expect(laptop.getByTestId("dialog-sign-out")).toContainText("with your backup code");
});

test("after a reset elsewhere, the device that still has the history says so, and adds it to the new backup", async ({
  person,
  peer,
  room,
  newBrowser,
  homeserver,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const roomId = await room([ann, bo]);
  await bo.say(roomId, "Ferry at noon");
  // The message has to be readable here before the reset, because this device is to be the one
  // place that still holds its key.
  await expect(ann.page.getByTestId(`room-${roomId}`)).toContainText("Ferry at noon");
  const forgetful = await (await newBrowser()).newPage();
  await signIn(forgetful, ann);
  await askForReset(forgetful);
  await createBackup(forgetful);
  const code = await takeShownCode(forgetful);
  // Asks the server how many keys the current backup holds. The 0 after the reset shows that the
  // new backup starts empty, so the 1 at the end can only have come from the device that kept the
  // history.
  const backedUp = async () =>
    (await callApi(homeserver.url, "/room_keys/version", { method: "GET", token: ann.accessToken })).count;
  expect(await backedUp()).toBe(0);

  await openSettings(ann.page, "chat-history");
  await expect(ann.page.getByTestId("chat-history-status")).toContainText("may be only on this device");
  await ann.page.getByTestId("button-load-history-code").click();
  await openHistoryWith(ann.page, code);
  // Polled, since the upload goes on after the code has been accepted. Bo's single message makes
  // for a single key.
  await expect.poll(backedUp).toBe(1);
});

test("who is locked out is led from the chat to the page, and may give the old backup up", async ({
  person,
  room,
  newBrowser,
  front,
}) => {
  const ann = await person("ann");
  const roomId = await room([ann], { name: "Harbour" });
  await ann.page.getByTestId(`room-${roomId}`).click();
  await ann.page.getByPlaceholder("Enter to send").fill("Ferry at noon");
  await ann.page.keyboard.press("Enter");
  await ann.page.waitForResponse(/\/send\/m.room.encrypted/);
  // Asked before and after the reset: a new backup gets a new version, so an unchanged one would
  // mean the old backup was never given up.
  const version = async () =>
    (await callApi(front.origin, "/room_keys/version", { method: "GET", token: ann.accessToken })).version;
  const first = await version();

  const page = await (await newBrowser()).newPage();
  await signIn(page, ann);
  await page.getByTestId("button-enter-backup-code").click();
  await page.getByTestId("button-forgot-recovery").click();
  // Continuing loads the page afresh. Listening for the load from before the click keeps
  // expectChats from looking at the page that is about to go.
  await Promise.all([page.waitForEvent("load"), page.getByTestId("button-forgot-continue").click()]);
  await expectChats(page);
  await page.getByTestId(`room-${roomId}`).click();
  await page.getByTestId("button-load-chat-history").click();
  await page.getByTestId("button-load-history-code").click();
  await expect(page.getByTestId("secure-session-restore")).toBeVisible();

  await page.goto("/settings/chat-history");
  await page.getByTestId("button-forgot-recovery-settings").click();
  await expect(page.getByTestId("button-settings-reset-recovery")).toBeDisabled();
  await page.getByTestId("checkbox-settings-reset-recovery-understood").check();
  await page.getByTestId("button-settings-reset-recovery").click();
  // Deliberately not awaited yet. The setup can't finish until the account password is given in
  // the lines below, so waiting here would stop the test; the code it ends with is collected
  // afterwards.
  const shown = submitBackupPassword(page, "harbour lights");
  await page.getByTestId("input-uia-password").fill(ann.password);
  await page.getByTestId("button-uia-submit").click();
  const code = await shown;
  expect(await version()).not.toBe(first);
  await page.getByTestId("button-close-success").click();
  const remembered = page.getByTestId("button-forget-local-recovery");
  await expect(remembered).toBeChecked();
  // A click rather than uncheck(), which fails unless the box changes at once. Here a confirmation
  // stands between the click and the change.
  await remembered.click();
  await page.getByTestId("button-confirm-forget-local").click();
  await expect(remembered).not.toBeChecked();
  await closeSettings(page);

  // A browser that has stored nothing yet, so the history can open only through the code from the
  // reset.
  const third = await (await newBrowser()).newPage();
  await signIn(third, ann);
  await openHistoryWith(third, code);
});

test("an old code that couldn't be withdrawn is told, and goes after a reload", async ({
  person,
  front,
  homeserver,
}) => {
  const { page, userId, accessToken: token } = await person("ann");
  // Lists the ids of the keys that can open the backup's secret, one entry for each. It asks the
  // homeserver directly, past the front, so it still works while the front drops requests.
  const locks = async () => {
    const path = `/user/${userId}/account_data/m.megolm_backup.v1`;
    return Object.keys(
      (await callApi<{ encrypted: object }>(homeserver.url, path, { method: "GET", token })).encrypted,
    );
  };
  const [oldKey] = await locks();
  let switched = false;
  // The order of the two checks matters. The PUT that makes the new key the default sets
  // `switched` after the first check and so still goes through; account data requests after it are
  // dropped, reads included. That leaves the new key in force and the old one not withdrawn.
  const reconnect = front.intercept(({ method, path }) => {
    if (switched && path.includes("/account_data/")) return "drop";
    switched ||= method === "PUT" && path.endsWith("default_key");
    return undefined;
  });
  await openSettings(page, "chat-history");
  await page.getByTestId("button-setup-passphrase").click();
  await submitBackupPassword(page, "harbour lights");
  const notice = page.getByTestId("old-backup-code-notice");
  await expect(notice).toContainText("still work for now");
  // Loaded again while requests are still dropped: the notice has to outlive the page that first
  // showed it.
  await page.goto("/settings/chat-history");
  await expect(notice).toBeVisible();
  expect(await locks()).toContain(oldKey);

  reconnect();
  await page.goto("/settings/chat-history");
  // One entry exactly, and not the old one: the reload has finished the withdrawal without any
  // click.
  await expect.poll(locks).toEqual([expect.not.stringMatching(oldKey ?? "")]);
  // Checked ahead of the hidden notice, which would also pass on a page that hasn't drawn anything
  // yet.
  await expect(page.getByTestId("chat-history-status")).toBeVisible();
  await expect(notice).toBeHidden();
});

test("who closes the settings while the password changes still learns how it ended", async ({ person }) => {
  const { page } = await person("ann");
  await openSettings(page, "chat-history");
  await page.getByTestId("button-setup-passphrase").click();
  // Submits the password, catches the write of the new key before it is answered, closes the
  // settings and hands the open request back. The caller then decides how it ends, when the dialog
  // is already gone.
  async function changeAndLeave(): Promise<Route> {
    const held = Promise.withResolvers<Route>();
    // Taken once only, so that later writes pass freely and the second call can set up a catch of
    // its own.
    await page.route("**/account_data/m.secret_storage.key.*", (route) => held.resolve(route), { times: 1 });
    await page.getByTestId("input-passphrase").fill("harbour lights");
    await page.getByTestId("input-confirm-passphrase").fill("harbour lights");
    await page.getByTestId("button-confirm-setup").click();
    const request = await held.promise;
    await closeSettings(page);
    await expect(page.getByRole("dialog")).toBeHidden();
    return request;
  }

  // After this failure the second call fills in the form without opening the settings, so the
  // failure must have brought the form back along with its message.
  await (await changeAndLeave()).fulfill({ status: 400, body: "Bad request" });
  await expect(page.getByRole("alert")).toHaveText("We couldn't set up your backup. Try again.");
  await (await changeAndLeave()).continue();
  await expect(page.getByTestId("backup-code-step")).toContainText("If you ever forget your backup password");
});
