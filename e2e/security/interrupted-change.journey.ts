/*
 * Breaks off changes to an account's keys halfway by refusing requests at the front server, then
 * signs in on a fresh browser to see whether the old messages can still be read there. The first
 * test changes the backup password four times on one account and carries the codes that may be in
 * force from turn to turn, so its turns build on each other. The second refuses the last request
 * of a reset and expects the code from before it to work. In both, the refusal is lifted before
 * the next device signs in.
 */
import type { Page } from "@playwright/test";
import type { LoggedRequest } from "../../deployment/front/requestLog.ts";
import { expectAccessible } from "../harness/accessible.ts";
import { countReadable, sendBackedUpMessages, test } from "../harness/appSources.ts";
import { expect, expectChats, signIn } from "../harness/journey.ts";
import { keptBackupCode } from "../harness/keptBackupCode.ts";
import { chooseBackupPassword } from "../settings/steps.ts";

// One worker: each would serve the sources anew.
test.describe.configure({ mode: "default" });

/**
 * Has to stay even: the tests send it as 2 times `MESSAGES / 2`, here 2 times 3.
 */
const MESSAGES = 6;

/**
 * Look-ups don't count, so how often a page asks for its keys doesn't shift the point where the
 * change breaks off.
 */
const changesKeys = ({ method, path }: LoggedRequest) =>
  method !== "GET" && /account_data|room_keys\/version|device_signing|signatures\/upload/.test(path);

/** Lets so many changes to the account's keys through, and none after them. */
function only(changes: number) {
  // The count belongs to one call of `only`, so each turn of the loop below starts from zero.
  let seen = 0;
  return (request: LoggedRequest) => {
    if (!changesKeys(request)) return undefined;
    seen += 1;
    // With `changes` at 3, requests one to three pass, and the fourth and later ones get the 403.
    return seen > changes ? { status: 403, body: { errcode: "M_UNKNOWN", error: "Cut off" } } : undefined;
  };
}

/** Types the codes one after the other until one opens the history. */
async function openWithAny(device: Page, codes: string[]): Promise<void> {
  await device.getByTestId("button-enter-backup-code").click();
  const error = device.getByTestId("secure-session-error");
  for (const code of codes) {
    await device.getByTestId("input-restore-passphrase").fill(code);
    await device.getByTestId("button-restore-messages").click();
    await expect(error.or(device.getByTestId("secure-session-ready"))).toBeVisible();
    // `isHidden` answers at once, which is why the line above first waits for either outcome. If
    // no code works, the loop just ends, and the caller's wait for the chats fails.
    if (await error.isHidden()) return;
  }
}

test("a change of the backup password that breaks off anywhere locks nobody out", async ({
  page,
  account,
  front,
  newBrowser,
}) => {
  await signIn(page, account);
  await expectChats(page);
  await sendBackedUpMessages(page, 2, MESSAGES / 2);
  let codes = [await keptBackupCode(page, account.userId)];

  // With some secrets moved; with all; with the new password in force; with the old one half withdrawn.
  for (const changes of [3, 6, 7, 9]) {
    const password = `harbour lights ${changes}`;
    const letAllThrough = front.intercept(only(changes));
    // Either outcome is allowed here. A rejection only means that the change didn't get through to
    // its end.
    const changed = await chooseBackupPassword(page, password).then(
      () => true,
      () => false,
    );
    letAllThrough();
    // After a failure the old code or the new one may be in force, so both are kept: a cut at 3
    // leaves two candidates, one more at 6 leaves three. A success makes the earlier ones
    // worthless.
    codes = changed ? [password] : [...codes, password];

    const device = await (await newBrowser()).newPage();
    await signIn(device, account);
    await openWithAny(device, codes);
    await expectChats(device);
    await expect.poll(() => countReadable(device), `cut off after ${changes}`).toBe(MESSAGES);
    await device.context().close();
  }
});

test("a reset that breaks off at the last moment leaves the old backup open", async ({
  page,
  account,
  front,
  newBrowser,
}) => {
  await signIn(page, account);
  await expectChats(page);
  await sendBackedUpMessages(page, 2, MESSAGES / 2);
  const code = await keptBackupCode(page, account.userId);

  const forgetful = await (await newBrowser()).newPage();
  await signIn(forgetful, account);
  await forgetful.getByTestId("button-enter-backup-code").click();
  await expectAccessible(forgetful);
  await forgetful.getByTestId("button-forgot-recovery").click();
  await expectAccessible(forgetful);
  await forgetful.getByTestId("button-reset-recovery").click();
  await forgetful.getByTestId("button-confirm-reset").click();
  await forgetful.getByTestId("input-new-passphrase").fill("harbour lights");
  await forgetful.getByTestId("input-confirm-new-passphrase").fill("harbour lights");
  await expectAccessible(forgetful);
  // Set just before the last click, so that the steps up to here run undisturbed. A GET of the
  // same path still passes.
  const letAllThrough = front.intercept(({ method, path }) =>
    method === "POST" && path.endsWith("/room_keys/version") ? { status: 403 } : undefined,
  );
  await forgetful.getByTestId("button-create-backup").click();
  await expect(forgetful.getByTestId("secure-session-error")).toBeVisible();
  letAllThrough();

  const device = await (await newBrowser()).newPage();
  await signIn(device, account);
  await openWithAny(device, [code]);
  await expectChats(device);
  await expect.poll(() => countReadable(device)).toBe(MESSAGES);
  // The device that made the backup must not have lost anything either.
  expect(await countReadable(page)).toBe(MESSAGES);
});
