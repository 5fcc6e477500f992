import type { Page } from "@playwright/test";
import { makeAccount } from "../harness/accounts.ts";
import { findChromium } from "../harness/findChromium.ts";
import { expect, test } from "../harness/journey.ts";

// The headless shell has no notifications.
test.use({ launchOptions: { executablePath: findChromium() } });

interface Shown {
  title: string;
  body: string;
}

/** What the service worker has on the screen. */
function shown(page: Page): Promise<Shown[]> {
  return page.evaluate(async () => {
    const worker = await navigator.serviceWorker.ready;
    return (await worker.getNotifications()).map(({ title, body }) => ({ title, body }));
  });
}

test("asks once for alerts, shows what concerns the user, and opens the chat from there", async ({
  homeserver,
  person,
  peer,
  room,
}) => {
  const newcomer = await makeAccount(homeserver.url, "ann", { newcomer: true });
  const [ann, bo] = await Promise.all([person(newcomer), peer("bo")]);
  const { page } = ann;
  const chat = await room([ann, bo], { direct: true });
  const group = await room([bo, ann, await peer("cy")], { name: "Harbour" });
  // The tour comes first.
  await page.getByTestId("button-tour-skip").click();
  await expect(page.getByTestId("notification-prompt")).toBeVisible();
  await page.context().grantPermissions(["notifications"]);
  await page.getByTestId("button-notification-prompt-enable").click();
  await expect(page.getByTestId("notification-prompt")).toBeHidden();

  await page.goto("about:blank");
  for (const text of ["While", "you", "were", "away"]) await bo.say(chat, text);
  await page.goto("/chats");
  await page.getByTestId(`room-${chat}`).click();
  await bo.say(chat, "You are looking at this");
  await expect(page.getByText("You are looking at this").last()).toBeVisible();
  await bo.say(group, "**Low** water at noon");
  await expect.poll(() => shown(page)).toEqual([{ title: "Harbour", body: `${bo.username}: Low water at noon` }]);
  const eventId = await bo.say(group, "No, at one");
  await expect.poll(() => shown(page)).toEqual([{ title: "Harbour", body: `${bo.username}: No, at one` }]);

  await page.evaluate((data) => navigator.serviceWorker.dispatchEvent(new MessageEvent("message", { data })), {
    type: "notification-click",
    roomId: group,
    eventId,
  });
  await expect(page.getByTestId("conversation").getByText("No, at one")).toBeInViewport();

  await page.getByTestId("icon-nav-settings").click();
  await page.getByTestId("switch-notification-text").click();
  await page.keyboard.press("Escape");
  await page.getByTestId(`room-${group}`).click();
  await bo.say(chat, "The code is 1234");
  await expect.poll(() => shown(page)).toContainEqual({ title: bo.username, body: "New message" });
});
