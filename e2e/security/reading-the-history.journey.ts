/*
 * Signs in on a new device by each of four ways and expects it to read the whole history. One page
 * sends the messages and stays signed in, because it has to approve another device and later
 * change the password. `openHistory` holds what the ways have in common, and takes the step that
 * differs as a function. The password comes last, since the code kept at the start no longer works
 * after it.
 */
import type { Page } from "@playwright/test";
import { countReadable, sendBackedUpMessages, test } from "../harness/appSources.ts";
import { expect, expectChats, signIn } from "../harness/journey.ts";
import { keptBackupCode } from "../harness/keptBackupCode.ts";
import { pressAsItComesUp } from "../harness/pressAsItComesUp.ts";
import { chooseBackupPassword } from "../settings/steps.ts";

const ROOMS = 10;
/**
 * Over ten rooms this makes the 200 messages that a device has to be able to read.
 */
const MESSAGES_EACH = 20;

async function typeCode(page: Page, code: string): Promise<void> {
  await page.getByTestId("button-enter-backup-code").click();
  await page.getByTestId("input-restore-passphrase").fill(code);
  await page.getByTestId("button-restore-messages").click();
}

/** The browser's own window for picking a password can't be reached from a page. */
async function pickSavedCode(page: Page, code: string): Promise<void> {
  // The replacement lives in the loaded document, so a reload before the click below would bring
  // the browser's own function back.
  await page.evaluate((password) => {
    const credential = { id: "Wyndlark chat backup", type: "password", password };
    navigator.credentials.get = () => Promise.resolve(credential);
  }, code);
  await page.getByTestId("button-use-saved-code").click();
}

async function approveOn(other: Page, page: Page): Promise<void> {
  await page.getByTestId("button-request-device-approval").click();
  // A double click on "Approve" confirms no signs that nobody has seen.
  const pressed = pressAsItComesUp(other, "button-device-approval-match");
  await other.getByTestId("button-device-approval-approve").click();
  await pressed;
  const signs = page.getByTestId("secure-session-approval").getByRole("listitem");
  // `allTextContents` reads the list once without waiting, so all seven signs have to be there
  // first.
  await expect(signs).toHaveCount(7);
  const dialog = other.getByTestId("incoming-device-approval");
  await expect(dialog.getByRole("listitem")).toHaveText(await signs.allTextContents());
  await page.getByTestId("button-approval-sas-match").click();
  await other.getByTestId("button-device-approval-match").click();
}

test("every way in opens every old message", async ({ page, account, newBrowser }) => {
  await signIn(page, account);
  await expectChats(page);
  await sendBackedUpMessages(page, ROOMS, MESSAGES_EACH);
  const appCode = await keptBackupCode(page, account.userId);

  async function openHistory(open: (device: Page) => Promise<void>): Promise<Page> {
    const device = await (await newBrowser()).newPage();
    await signIn(device, account);
    // The new device must ask for a way in before `open` presses anything.
    await expect(device.getByTestId("secure-session-restore")).toBeVisible();
    await open(device);
    await expectChats(device);
    await expect.poll(() => countReadable(device)).toBe(ROOMS * MESSAGES_EACH);
    return device;
  }

  await test.step("approved on another device", () => openHistory((device) => approveOn(page, device)));
  // Tabs in place of the spaces, as a copied code may have them, must not matter.
  await test.step("with the typed code", () => openHistory((device) => typeCode(device, appCode.replace(/ /g, "\t"))));
  await test.step("with the saved code", () => openHistory((device) => pickSavedCode(device, appCode)));

  await chooseBackupPassword(page, "harbour lights");
  await test.step("with the backup password, and no longer with the old code", () =>
    openHistory(async (device) => {
      // The old code has to fail first. The password is then typed into the same form, which is
      // still open after the error.
      await typeCode(device, appCode);
      await expect(device.getByTestId("secure-session-error")).toContainText("did not unlock your chat history");
      await device.getByTestId("input-restore-passphrase").fill("harbour lights");
      await device.getByTestId("button-restore-messages").click();
    }));
});
