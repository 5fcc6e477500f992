/*
 * Plays one continuous story in three browsers: two people sign up, find each other, exchange
 * messages, and one of them signs in on a second computer and signs out of the first. Each step
 * builds on the state left by the one before, so none can be moved or left out alone. What one
 * browser sends is checked in another, which shows that it has arrived and can be read there.
 */
import { randomUUID } from "node:crypto";
import type { Page } from "@playwright/test";
import { expect, expectChats } from "../harness/journey.ts";
import { test } from "../harness/ownHomeserver.ts";

const PASSWORD = "correct horse battery";
const PHONE = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };

/**
 * Ends on the chats with the tour skipped, as the steps that follow expect nothing to lie over the
 * page.
 */
async function signUp(page: Page, username: string, name: string): Promise<void> {
  await page.goto("/");
  await page.locator('a[href="/register"]').click();
  await page.getByTestId("input-register-username").fill(username);
  await page.getByTestId("input-register-displayname").fill(name);
  await page.getByTestId("input-register-password").fill(PASSWORD);
  await page.getByTestId("button-register-submit").click();
  await expectChats(page);
  await page.getByTestId("button-tour-skip").click();
}

const bubble = (page: Page, text: string) => page.getByTestId("message-bubble").filter({ hasText: text });

test("two newcomers find each other and talk, each in their language, and one moves to another computer", async ({
  newBrowser,
}) => {
  // The same eight characters go into both people's names, so a search can't find newcomers of
  // another run.
  const id = randomUUID().slice(0, 8);
  const mara = await (await newBrowser()).newPage();
  // The locale decides the language of the app, which is why hang's buttons are looked up by their
  // Chinese names further down.
  const hang = await (await newBrowser({ ...PHONE, locale: "zh-CN" })).newPage();
  await Promise.all([signUp(mara, `mara-${id}`, `Mara ${id}`), signUp(hang, `hang-${id}`, `周航 ${id}`)]);

  await mara.getByTestId("icon-nav-contacts").click();
  await mara.getByRole("button", { name: "Find people", exact: true }).click();
  // The text goes to whatever has the focus, so this also requires that "Find people" puts the
  // cursor into the search field.
  await mara.keyboard.type(`周航 ${id}`);
  const found = mara.getByTestId(/^result-@hang/);
  await found.getByRole("button", { name: "Add" }).click();
  await hang.getByTestId("bottom-nav-contacts").tap();
  await hang.getByTestId("invitations-entry").tap();
  await hang.getByRole("button", { name: "接受" }).tap();
  await hang.getByRole("button", { name: "打开聊天" }).tap();

  await mara.getByTestId(/^contact-@hang/).click();
  await mara.getByRole("button", { name: "Message", exact: true }).click();
  await mara.getByTestId("input-message").fill("Hello 周航!");
  await mara.keyboard.press("Enter");
  // The second message is typed slowly while the first is being sent. The full text expected next
  // shows that sending neither takes the focus away nor empties the field again.
  await mara.keyboard.type("Have you seen the plan?", { delay: 100 });
  await expect(mara.getByTestId("input-message")).toHaveValue("Have you seen the plan?");
  await mara.keyboard.press("Enter");
  await expect(bubble(hang, "Hello 周航!")).toBeVisible();
  // A first message brings the offer to save the backup code once its writer pauses, unless they are in the middle of a
  // chat on a phone.
  await mara.getByTestId("button-backup-offer-later").click();
  await hang.getByTestId("input-message").fill("你好");
  await hang.getByTestId("button-send").tap();
  await expect(bubble(mara, "你好")).toBeVisible();

  const other = await (await newBrowser()).newPage();
  await other.goto("/login");
  await other.getByText("Sign in from another device").click();
  await other.getByText("Use my username instead").click();
  await other.getByTestId("input-phone-signin-user").fill(`mara-${id}`);
  await other.keyboard.press("Enter");
  // The number appears on the new computer and has to be picked on the old one. After that both
  // sides confirm that they see the same signs, and only then is the sign-in complete.
  const number = await other.getByTestId("text-signin-number").innerText();
  await mara.getByRole("button", { name: number, exact: true }).click();
  await mara.getByRole("button", { name: "They match", exact: true }).click();
  await other.getByTestId("button-approval-sas-match").click();
  await expectChats(other);
  await other.getByTestId("chat-list").getByText(`周航 ${id}`).click();
  // Both messages are older than this device, so it must have received what is needed to read
  // them, those from hang as well as mara's own.
  await expect(bubble(other, "Hello 周航!")).toBeVisible();
  await expect(bubble(other, "你好")).toBeVisible();

  // The first computer signs out before the last message is written, which shows that the second
  // doesn't depend on it.
  await mara.getByTestId("icon-nav-settings").click();
  await mara.getByTestId("settings-row-sign-out").click();
  await mara.getByTestId("button-confirm-sign-out").click();
  await expect(mara).toHaveURL(/\/login$/);
  await other.getByTestId("input-message").fill("On my other computer now");
  await other.keyboard.press("Enter");
  await expect(bubble(hang, "On my other computer now")).toBeVisible();
});
