import { expect, type Page } from "@playwright/test";
import { expectChats } from "../harness/signIn.ts";

export async function openHistoryWith(page: Page, codeOrPassword: string): Promise<void> {
  await page.getByTestId("button-enter-backup-code").click();
  await page.getByTestId("input-restore-passphrase").fill(codeOrPassword);
  await page.getByTestId("button-restore-messages").click();
  await expectChats(page);
}

export async function createBackup(page: Page, password = "harbour lights"): Promise<void> {
  await page.getByTestId("input-new-passphrase").fill(password);
  await page.getByTestId("input-confirm-new-passphrase").fill(password);
  await page.getByTestId("button-create-backup").click();
}

/** From the first screen of a new device to the form of a reset. */
export async function askForReset(page: Page): Promise<void> {
  await page.getByTestId("button-enter-backup-code").click();
  await page.getByTestId("button-forgot-recovery").click();
  await page.getByTestId("button-reset-recovery").click();
  await page.getByTestId("button-confirm-reset").click();
}

/** Gives up the device that has the account's identity, where the account has no backup yet. */
export async function goOnWithoutOthers(page: Page): Promise<void> {
  await page.getByTestId("button-other-device-gone").click();
  await page.getByTestId("button-confirm-gone").click();
}

/** Notes the code that a new backup shows, and goes on to the chats. */
export async function takeShownCode(page: Page): Promise<string> {
  const code = await page.getByTestId("backup-code-grid").innerText();
  await page.getByTestId("checkbox-saved-recovery-key").check();
  await page.getByTestId("button-save-continue").click();
  await expectChats(page);
  return code.replaceAll(/\s+/g, " ");
}

export async function confirmSigns(asking: Page, asked: Page): Promise<void> {
  await asking.getByTestId("button-approval-sas-match").click();
  await asked.getByTestId("button-device-approval-match").click();
  await expect(asking).toHaveURL(/\/chats/);
}
