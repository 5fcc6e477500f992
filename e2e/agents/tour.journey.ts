import type { Locator, Page } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { callApi, makeAccount, makeRoom } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";

const ONBOARDING = "com.wyndlark.onboarding";

async function edgesOf(place: Locator): Promise<number[]> {
  const { x, y, width, height } = (await place.boundingBox()) ?? { x: Number.NaN, y: 0, width: 0, height: 0 };
  return [x, y, x + width, y + height];
}

/** The lit part of the screen is where the target is: a little larger, but inside the screen. */
async function expectLit(page: Page, testId: string): Promise<void> {
  await expect(async () => {
    const [lit, target] = [await edgesOf(page.locator(".spotlight .lit")), await edgesOf(page.getByTestId(testId))];
    expect(Math.max(...lit.map((edge, side) => Math.abs(edge - (target[side] ?? Number.NaN))))).toBeLessThan(6.5);
  }).toPass({ timeout: 10_000 });
}

/** Opens a page on which a tip could show, and waits until the account has said what was seen. */
async function openNewAgentPage(page: Page): Promise<void> {
  const told = page.waitForResponse((response) => response.url().endsWith(`/account_data/${ONBOARDING}`));
  await page.goto("/agents/new");
  await (await told).finished();
  await expect(page.getByTestId("input-agent-name")).toBeVisible();
  // A tip looks for its target from frame to frame.
  for (let frame = 0; frame < 10; frame += 1) await page.evaluate(() => new Promise(requestAnimationFrame));
}

test("a newcomer is shown around once, in whichever browser", async ({ homeserver, person, anotherDevice }) => {
  const ann = await person(await makeAccount(homeserver.url, "ann", { newcomer: true }));
  const { page } = ann;
  await expect(page.getByTestId("button-tour-start")).toBeFocused();
  await page.keyboard.press("Tab");
  await expect(page.getByTestId("button-tour-skip")).toBeFocused();
  await expectAccessible(page);
  await page.getByTestId("button-tour-start").click();

  await expect(page.getByTestId("tour-agents")).toContainText("Agents are AI helpers");
  await expectLit(page, "icon-nav-agents");
  await expectAccessible(page);
  await page.setViewportSize({ width: 390, height: 700 });
  await expectLit(page, "bottom-nav-agents");
  await page.setViewportSize({ width: 1280, height: 800 });

  await page.getByTestId("icon-nav-settings").click();
  await expect(page.getByTestId("settings-row-tour")).toBeVisible();
  await expect(page.getByTestId("tour-agents")).toBeHidden();
  await page.keyboard.press("Escape");
  await expect(page.getByTestId("tour-agents")).toBeVisible();

  await page.getByTestId("icon-nav-agents").click();
  await expect(page.getByTestId("tour-new-agent")).toBeVisible();
  await expectLit(page, "button-add-agent");
  await page.getByTestId("button-add-agent").click();
  await expect(page).toHaveURL(/\/agents\/new$/);
  await expect(page.getByTestId("tip-name")).toContainText("Name it, then tap Create.");
  await expectLit(page, "field-agent-name");
  await page.getByTestId("button-tip-name").click();
  await expect(page.getByTestId("tip-name")).toBeHidden();

  const other = await anotherDevice(ann);
  await openNewAgentPage(other.page);
  await expect(other.page.locator("[data-tour]")).toHaveCount(0);

  // Started again there, the tips come back here at once, and the tour with the next start.
  await other.page.getByTestId("icon-nav-settings").click();
  await other.page.getByTestId("settings-row-tour").click();
  await expect(other.page.getByTestId("tour-welcome")).toBeVisible();
  await expect(page.getByTestId("tip-name")).toBeVisible();
  await page.reload();
  await expect(page.getByTestId("tour-welcome")).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(page.getByTestId("tour-welcome")).toBeHidden();
});

test("whoever has chats already is no newcomer", async ({ homeserver, person }) => {
  const ann = await makeAccount(homeserver.url, "ann", { newcomer: true });
  for (const name of ["One", "Two", "Three", "Four"]) await makeRoom(homeserver.url, ann, { name });
  const { page } = await person(ann);
  const path = `/user/${encodeURIComponent(ann.userId)}/account_data/${ONBOARDING}`;
  const read = () => callApi(homeserver.url, path, { method: "GET", token: ann.accessToken }).catch(() => undefined);
  await expect.poll(read).toEqual({ newcomer: false, tips: {} });
  await expect(page.locator("[data-tour]")).toHaveCount(0);
});
