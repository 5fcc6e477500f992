/*
 * Checks how a newcomer is shown around: a welcome, a tour that lights up one control after
 * another, and tips on single pages. What was seen is kept in the account's data, so it must hold
 * in other browsers, over reloads, and while the server is slow or refuses it. The tests change
 * that record through pages and through direct calls, then look at what a page makes of it. As a
 * missing tip looks just like a late one, the helpers wait for answers and frames before absence
 * is checked.
 */
import type { Locator, Page } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { type Account, callApi, makeAccount, makeRoom } from "../harness/accounts.ts";
import { makeAgent } from "../harness/directory.ts";
import { expect, test } from "../harness/journey.ts";

const ONBOARDING = "com.wyndlark.onboarding";

const pathOf = ({ userId }: Account) => `/user/${encodeURIComponent(userId)}/account_data/${ONBOARDING}`;

/** What the account remembers; nothing while it has nothing. */
const remembered = (origin: string, account: Account) =>
  callApi(origin, pathOf(account), { method: "GET", token: account.accessToken }).catch(() => undefined);

async function edgesOf(place: Locator): Promise<number[]> {
  // A place that isn't drawn has no box. The NaN then runs through the maximum in `expectLit` and
  // fails its comparison, so a missing element never counts as a match.
  const { x, y, width, height } = (await place.boundingBox()) ?? { x: Number.NaN, y: 0, width: 0, height: 0 };
  return [x, y, x + width, y + height];
}

/** The lit part of the screen is where the target is: a little larger, but inside the screen. */
async function expectLit(page: Page, testId: string): Promise<void> {
  // Both boxes are measured anew in each try, as they may still be moving. The edges are left,
  // top, right and bottom: with a target at 100, a lit edge at 94 passes and one at 93 doesn't.
  await expect(async () => {
    const [lit, target] = [await edgesOf(page.locator(".spotlight .lit")), await edgesOf(page.getByTestId(testId))];
    expect(Math.max(...lit.map((edge, side) => Math.abs(edge - (target[side] ?? Number.NaN))))).toBeLessThan(6.5);
  }).toPass({ timeout: 10_000 });
}

/** Opens a page on which a tip could show, and waits until the account has said what was seen. */
async function openNewAgentPage(page: Page): Promise<void> {
  // An answer that is still on its way to the page before would be cut off, and never end.
  await page.goto("about:blank");
  // The wait begins before the page is opened, or a quick answer could be missed.
  const told = page.waitForResponse((response) => response.url().endsWith(`/account_data/${ONBOARDING}`));
  await page.goto("/agents/new");
  await (await told).finished();
  await expect(page.getByTestId("input-agent-name")).toBeVisible();
  await letTipsCome(page);
}

/** A tip looks for its target from frame to frame. */
async function letTipsCome(page: Page): Promise<void> {
  // Each call ends with the browser's next frame, so this gives a tip ten chances to appear,
  // however slow the machine is.
  for (let frame = 0; frame < 10; frame += 1) await page.evaluate(() => new Promise(requestAnimationFrame));
}

/** The account's records as the next page will find them. */
function keptAccountData(page: Page): Promise<string> {
  return page.evaluate(async () => {
    // The listener is added in the same turn as the request, before success can be reported. The
    // connection is closed at the end because an open one would block a later upgrade or deletion
    // of the database.
    const opening = indexedDB.open("matrix-js-sdk:wyndlark-rooms");
    await new Promise((resolve) => opening.addEventListener("success", resolve));
    const reading = opening.result.transaction("accountData").objectStore("accountData").getAll();
    await new Promise((resolve) => reading.addEventListener("success", resolve));
    opening.result.close();
    return JSON.stringify(reading.result);
  });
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
  // On a narrow screen the same step has to light another element, the one in the bottom bar. The
  // wide size comes back afterwards because the next steps use the side icons.
  await page.setViewportSize({ width: 390, height: 700 });
  await expectLit(page, "bottom-nav-agents");
  await page.setViewportSize({ width: 1280, height: 800 });

  // Opening the settings only covers the step; it returns when they are closed and doesn't count
  // as seen.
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
  // The tip was closed in the first browser, so the second must have learned that from the
  // account.
  await expect(other.page.locator("[data-tour]")).toHaveCount(0);

  // Started again there, the tips come back here at once, and the tour with the next start.
  await other.page.getByTestId("icon-nav-settings").click();
  await other.page.getByTestId("settings-row-tour").click();
  await expect(other.page.getByTestId("tour-welcome")).toBeVisible();
  // This page wasn't reloaded: the tip that was closed here returns through news from the other
  // browser.
  await expect(page.getByTestId("tip-name")).toBeVisible();
  await page.reload();
  await expect(page.getByTestId("tour-welcome")).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(page.getByTestId("tour-welcome")).toBeHidden();
});

test("whoever has chats already is no newcomer", async ({ homeserver, person }) => {
  const ann = await makeAccount(homeserver.url, "ann", { newcomer: true });
  // The rooms exist before the app first opens, so it finds the account with chats although
  // nothing is recorded about it yet.
  for (const name of ["One", "Two", "Three", "Four"]) await makeRoom(homeserver.url, ann, { name });
  const { page } = await person(ann);
  await expect.poll(() => remembered(homeserver.url, ann)).toEqual({ newcomer: false, tips: {} });
  await expect(page.locator("[data-tour]")).toHaveCount(0);
});

test("on a slow line, no tip comes back that was seen in another browser", async ({ homeserver, person }) => {
  const ann = await makeAccount(homeserver.url, "ann", { newcomer: true });
  const { page } = await person(ann);
  await page.getByTestId("button-tour-skip").click();
  await expect.poll(() => remembered(homeserver.url, ann)).toMatchObject({ tour: "done" });
  // The device keeps what it knows when there is news of a room.
  await makeRoom(homeserver.url, ann, { name: "Harbour" });
  // The next steps need the browser's own copy to know of the skipped tour, so the test waits
  // until it has been written.
  await expect.poll(() => keptAccountData(page)).toContain('"tour":"done"');
  // This address has the same origin but doesn't run the app. The change below therefore reaches
  // the server and not the browser's copy, which still lacks the seen tip.
  await page.goto("/manifest.json");
  const body = { newcomer: true, tour: "done", tips: { name: true } };
  await callApi(homeserver.url, pathOf(ann), { method: "PUT", token: ann.accessToken, body });

  const line = Promise.withResolvers<void>();
  // Sync and account data are both held up, so the page has only its outdated copy to go by. It
  // must keep the tip back and not show it on that ground.
  await page.route(/\/v3\/(?:sync\?|.*account_data\/)/, (route) => line.promise.then(() => route.continue()));
  const asks = page.waitForRequest(/\/v3\/sync\?/);
  await page.goto("/agents/new");
  await asks;
  await letTipsCome(page);
  await expect(page.locator("[data-tour]")).toHaveCount(0);
  // Released at the end, so that no held request is left hanging.
  line.resolve();
});

test("whoever has skipped the tour isn't asked again, though the server took none of it down", async ({
  homeserver,
  front,
  person,
}) => {
  const ann = await makeAccount(homeserver.url, "ann", { newcomer: true });
  // Only writes of this one record fail; for anything else the function returns undefined and
  // steps aside.
  const undo = front.intercept(({ path, method }) =>
    method === "PUT" && path.endsWith(ONBOARDING) ? { status: 500 } : undefined,
  );
  const { page } = await person(ann);
  await page.getByTestId("button-tour-skip").click();
  await expect(page.getByTestId("tour-welcome")).toBeHidden();
  undo();
  await page.reload();
  // The server had refused the record, so what it holds now must come from what the browser kept
  // over the reload and sent again.
  await expect.poll(() => remembered(homeserver.url, ann)).toEqual({ newcomer: true, tour: "done", tips: {} });
  await expect(page.locator("[data-tour]")).toHaveCount(0);
});

test("a tip comes before the question for alerts, and lets its page be scrolled", async ({
  homeserver,
  front,
  person,
}) => {
  const ann = await makeAccount(homeserver.url, "ann", { newcomer: true });
  const { page } = await person(ann, { phone: true, alertsQuestion: true });
  await page.getByTestId("button-tour-skip").click();
  const { userId } = await makeAgent(front.origin, ann, "Scout");
  // The script runs before the page's own on the next load. It makes the permission look
  // undecided, so that the question for alerts has a reason to come.
  await page.addInitScript(() => Object.defineProperty(Notification, "permission", { value: "default" }));
  await page.goto(`/agents/${encodeURIComponent(userId)}`);
  const tip = page.getByTestId("tip-copy");
  await expect(tip).toBeVisible();
  await expect(page.getByTestId("button-copy-setup-command")).toBeInViewport();

  const head = page.getByRole("heading", { name: "Scout" });
  // The wheel acts on whatever is under the mouse, so the pointer is first put over the page.
  await page.mouse.move(195, 300);
  await page.mouse.wheel(0, -3000);
  await expect(tip).toBeHidden();
  await expect(head).toBeInViewport();
  // Scrolling its target away only hides the tip; scrolling back brings it up again. It takes the
  // button to end it, and then the question for alerts gets its turn.
  await page.mouse.wheel(0, 400);
  await expect(tip).toBeVisible();
  await page.getByTestId("button-tip-copy").click();
  await expect(page.getByTestId("notification-prompt")).toBeVisible();
});
