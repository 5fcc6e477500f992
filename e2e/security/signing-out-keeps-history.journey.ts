/*
 * Takes an account through a sign-out, or through a session that the server ends, and checks what
 * becomes of the old messages and of the backup code. The first test carries the code over by the
 * clipboard and types it in again. The second never sees a code and gets the history back by
 * pressing a button. The last makes the look-up of the backup fail, and then replaces the backup,
 * to tell "not known" from "known to be of no use".
 */
import { randomBytes } from "node:crypto";
import type { Page } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { callApi } from "../harness/accounts.ts";
import { countReadable, sendBackedUpMessages, sendMessages, test } from "../harness/appSources.ts";
import { findChromium } from "../harness/findChromium.ts";
import { askToSignOut, expect, expectChats, signIn } from "../harness/journey.ts";

// Only a whole browser has a password manager.
test.use({
  launchOptions: ({ launchOptions }, provide) => provide({ ...launchOptions, executablePath: findChromium() }),
});

async function backUpBeforeSignOut(page: Page): Promise<void> {
  await askToSignOut(page);
  await page.getByTestId("button-back-up-first").click();
}

test("whoever signs out takes the backup code along, and reads the old messages with it later", async ({
  page,
  account,
}) => {
  // The page copies the code, and the test reads it back from the clipboard further down. Both
  // need the permission.
  await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  await signIn(page, account);
  await expectChats(page);
  const offer = page.getByTestId("backup-offer");
  // With no messages there is nothing to lose yet. The offer comes once three have been sent.
  await expect(offer).toBeHidden();
  await sendBackedUpMessages(page, 1, 3);
  await expect(offer).toBeVisible();
  await expectAccessible(page);
  await page.getByTestId("button-backup-offer-later").click();
  await page.reload();
  await expectChats(page);
  await expect.poll(() => countReadable(page)).toBe(3);
  // The offer must stay away after "Later" even past a reload. As a hidden one passes at once, it
  // first gets a second to appear.
  await page.waitForTimeout(1000);
  await expect(offer).toBeHidden();

  await backUpBeforeSignOut(page);
  const dialog = page.getByTestId("dialog-sign-out-code");
  const confirm = dialog.getByTestId("button-confirm-sign-out");
  await expectAccessible(page);
  // A browser that was asked to keep the code may not have done so.
  await dialog.getByTestId("button-backup-offer-save").click();
  await expect(dialog.getByTestId("text-backup-offer-note")).toContainText("browser was asked");
  await expect(confirm).toHaveText("Sign out anyway");
  await dialog.getByTestId("button-backup-offer-copy").click();
  await expect(confirm).toHaveText("Sign out");
  await expect(dialog.getByTestId("text-backed-up")).toBeVisible();
  const code = await page.evaluate(() => navigator.clipboard.readText());
  // Sent after the code was copied and just before the sign-out. It makes the four messages read
  // at the end out of three, so it has to be in the backup too.
  await sendMessages(page, 1, 1);
  await confirm.click();
  await page.waitForURL("**/login");

  await signIn(page, account);
  await page.getByTestId("button-enter-backup-code").click();
  await page.getByTestId("input-restore-passphrase").fill(code);
  await page.getByTestId("button-restore-messages").click();
  await expectChats(page);
  await expect.poll(() => countReadable(page)).toBe(4);
});

test("whose session the server ended reads everything again, though nobody ever saw the backup code", async ({
  page,
  account,
  front,
}) => {
  await signIn(page, account);
  await expectChats(page);
  await sendBackedUpMessages(page, 1, 3);
  // The account's name and password, by which the server lets the password be changed.
  // `logout_devices` then ends the session of the page.
  const changed = { auth: { type: "m.login.password", user: account.username, password: account.password } };
  const body = { ...changed, new_password: "another horse battery", logout_devices: true };
  // The page to sign in on shows at once, and loads anew when the old session is cleared away.
  const cleared = page.waitForEvent("load");
  await callApi(front.origin, "/account/password", { token: account.accessToken, body });
  await cleared;
  await page.waitForURL("**/login");

  // The backup itself is found, but fetching the keys in it fails, so the sign-in ends in an error
  // that can be tried again.
  const answerAgain = front.intercept(({ path }) => (path.includes("/room_keys/keys") ? { status: 502 } : undefined));
  await signIn(page, { ...account, password: body.new_password });
  await expect(page.getByTestId("secure-session-error")).toBeVisible({ timeout: 45_000 });
  answerAgain();
  // No code is typed before this, so the page must still have what opens the backup.
  await page.getByTestId("button-restore-messages").click();
  await expectChats(page);
  await expect.poll(() => countReadable(page)).toBe(3);
});

test("only a code that is known to open nothing any more is let go", async ({ page, front, account }) => {
  await signIn(page, account);
  await expectChats(page);

  const restore = front.intercept(({ path }) => (path.includes("/room_keys/version") ? { status: 503 } : undefined));
  await backUpBeforeSignOut(page);
  // A look-up that fails with 503 says nothing about the backup, so the code is still offered.
  await expect(page.getByTestId("backup-code-grid")).toBeVisible();
  restore();
  await page.keyboard.press("Escape");
  await page.keyboard.press("Escape");

  // Another device has replaced the backup.
  const authData = { public_key: randomBytes(32).toString("base64").replace("=", ""), signatures: {} };
  await callApi(front.origin, "/room_keys/version", {
    token: account.accessToken,
    body: { algorithm: "m.megolm_backup.v1.curve25519-aes-sha2", auth_data: authData },
  });
  await askToSignOut(page);
  // Now the look-up succeeds and names another backup, so the kept code is no longer offered.
  await expect(page.getByTestId("dialog-sign-out")).toContainText("this device doesn't have your backup code");
});
