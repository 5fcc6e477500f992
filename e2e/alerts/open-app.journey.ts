import type { Page } from "@playwright/test";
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
  person,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann", { alertsQuestion: true }), peer("bo")]);
  const { page } = ann;
  const chat = await room([ann, bo], { direct: true });
  const group = await room([bo, ann, await peer("cy")], { name: "Harbour" });
  const quiet = [await room([bo, ann], { name: "Pier" }), await room([bo, ann], { name: "Quay" })];
  await expect(page.getByTestId("notification-prompt")).toBeVisible();
  await page.context().grantPermissions(["notifications"]);
  await page.getByTestId("button-notification-prompt-enable").click();
  await expect(page.getByTestId("notification-prompt")).toBeHidden();

  await page.goto("about:blank");
  for (const text of ["While", "you", "were", "away"]) for (const roomId of quiet) await bo.say(roomId, text);
  await page.goto("/chats");
  // What comes with the first sync is no news.
  for (const roomId of quiet) await expect(page.getByTestId(`room-${roomId}`)).toContainText("away");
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
