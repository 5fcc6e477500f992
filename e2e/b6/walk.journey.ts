/*
 * Walks a newcomer from sign-up through the tour to a first agent, once in a wide window and once
 * as a dark phone, and takes numbered screenshots on the way. The steps build on each other: a
 * click needs the page that the one before it opened. Fixed pauses let the page settle before a
 * picture, while a missing button or welcome makes the run fail by running out of time.
 */
import { randomUUID } from "node:crypto";
import type { Page } from "@playwright/test";
import { test } from "../harness/agents.ts";
import { expect } from "../harness/journey.ts";

const shot = (page: Page, name: string) => page.screenshot({ path: `/tmp/j/b6p/${name}.png` });

async function signUp(page: Page, name: string) {
  await page.goto("/");
  await shot(page, `${name}-00-first`);
  await page.getByText("Create an account").first().click();
  await page.waitForTimeout(500);
  await shot(page, `${name}-01-register`);
  for (const [id, value] of Object.entries({
    "input-register-username": `nora-${randomUUID().slice(0, 6)}`,
    "input-register-displayname": "Nora Lind",
    "input-register-password": "correct horse battery",
  })) {
    const field = page.getByTestId(id);
    // count() doesn't wait, so a field that the form lacks is passed over instead of failing the
    // run. The 500 ms above give the form time to appear.
    if (await field.count()) await field.fill(value);
  }
  await shot(page, `${name}-02-filled`);
  await page.getByTestId("button-register-submit").click();
}

for (const phone of [false, true]) {
  test(`newcomer ${phone ? "phone" : "wide"}`, async ({ newBrowser, connect }) => {
    test.setTimeout(240_000);
    // Starts the names of the shots, so that the two runs don't overwrite each other's in the
    // shared folder.
    const n = phone ? "p" : "w";
    const context = await newBrowser(
      phone ? { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true, colorScheme: "dark" } : {},
    );
    const page = await context.newPage();
    const logs: string[] = [];
    page.on("console", (m) => ["error", "warning"].includes(m.type()) && logs.push(m.text().slice(0, 300)));
    await signUp(page, n);
    // Up to 16 shots, at least 400 ms apart, show what lies between submit and welcome. If the
    // welcome isn't there by then, the expectation below gives it 30 s more.
    for (let i = 0; i < 16; i += 1) {
      await page.waitForTimeout(400);
      await shot(page, `${n}-03-after${String(i).padStart(2, "0")}`);
      if (await page.getByTestId("tour-welcome").isVisible()) break;
    }
    console.log(page.url());
    await expect(page.getByTestId("tour-welcome")).toBeVisible({ timeout: 30_000 });
    await page.waitForTimeout(400);
    await shot(page, `${n}-04-welcome`);
    await page.getByTestId("button-tour-start").click();
    await page.waitForTimeout(500);
    await shot(page, `${n}-05-agents`);
    await page.getByTestId("button-tour-next").click();
    await page.waitForTimeout(700);
    await shot(page, `${n}-06-new-agent`);
    await page.getByTestId("button-tour-no-tool").click();
    await page.waitForTimeout(900);
    await shot(page, `${n}-07-no-tool`);
    await page.waitForTimeout(6500);
    await shot(page, `${n}-08-no-tool-later`);
    await page.getByTestId("button-tour-end").click();
    await page.waitForTimeout(2500);
    await shot(page, `${n}-09-after-tour`);
    await page.getByTestId(phone ? "bottom-nav-agents" : "icon-nav-agents").click();
    await page.waitForTimeout(800);
    await shot(page, `${n}-10-agents`);
    await page.getByTestId("button-add-agent").click();
    await page.waitForTimeout(1200);
    await shot(page, `${n}-11-new`);
    await page.getByTestId("input-agent-name").fill("Scout");
    await page.waitForTimeout(800);
    await shot(page, `${n}-12-named`);
    await page.getByTestId("button-create-agent").click();
    await page.waitForTimeout(2500);
    await shot(page, `${n}-13-agent`);
    console.log(page.url(), logs.join("\n"));
  });
}
