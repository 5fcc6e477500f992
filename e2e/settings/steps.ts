import { expect, type Page } from "@playwright/test";
import type { SettingsPageId } from "../../src/app/links/settingsPages.ts";

export const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name, exact: true });

/** Opens the dialog of a wide window on one of the pages in its side list. */
export async function openSettings(page: Page, id: SettingsPageId): Promise<void> {
  await page.getByTestId("icon-nav-settings").click();
  await page.getByTestId(`settings-row-${id}`).click();
}

export const closeSettings = (page: Page) => page.getByTestId("button-close-settings-dialog").click();

/** Fills in the form of the chat-history page and gives the code that it then shows. */
export async function submitBackupPassword(page: Page, password: string): Promise<string> {
  await page.getByTestId("input-passphrase").fill(password);
  await page.getByTestId("input-confirm-passphrase").fill(password);
  await page.getByTestId("button-confirm-setup").click();
  const code = page.getByTestId("backup-code-step").getByTestId("backup-code-grid");
  const failure = page.getByTestId("account-recovery-settings").getByRole("alert");
  await expect(code.or(failure)).toBeVisible({ timeout: 60_000 });
  if (await failure.isVisible()) throw new Error(await failure.innerText());
  return (await code.innerText()).replaceAll(/\s+/g, " ");
}

/** From the chats and back to them. */
export async function chooseBackupPassword(page: Page, password: string): Promise<void> {
  const later = page.getByTestId("button-backup-offer-later");
  await page.addLocatorHandler(later, () => later.click());
  await openSettings(page, "chat-history");
  await page.getByTestId("button-setup-passphrase").click();
  await submitBackupPassword(page, password).finally(() => closeSettings(page));
  await page.removeLocatorHandler(later);
}
