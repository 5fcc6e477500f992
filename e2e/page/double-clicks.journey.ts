import { setTimeout as sleep } from "node:timers/promises";
import type { Locator } from "@playwright/test";
import { callApi } from "../harness/accounts.ts";
import { clickPast } from "../harness/clickPast.ts";
import { expect, test } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { accountData } from "../list/chatList.ts";
import { attach, row, textFile } from "../sending/chatOfTwo.ts";

async function expectOneToGo(buttons: Locator, count: number, pressed = buttons.first()): Promise<void> {
  await expect(buttons).toHaveCount(count);
  await clickPast(pressed, async () => (await buttons.count()) < count);
  // An answer takes its way to the server and back.
  await sleep(1000);
  expect.soft(await buttons.count(), String(buttons)).toBe(count - 1);
}

test("a double click answers one row, and not the one that moves into its place", async ({
  person,
  peer,
  room,
  front,
}) => {
  test.slow();
  const [ann, bo, cy] = await Promise.all([person("ann"), peer("bo"), peer("cy")]);
  const { page } = ann;
  const buttons = (name: string | RegExp) => page.getByRole("button", { name });

  for (const name of ["Harbour", "Choir", "Ferry"]) await bo.client.createRoom({ name, invite: [ann.userId] });
  await page.goto("/contacts/invitations");
  await expectOneToGo(buttons("Decline"), 3);

  await accountData(front.origin, ann, "m.ignored_user_list", {
    ignored_users: { "@mallory:hs": {}, "@trudy:hs": {} },
  });
  await page.goto("/settings/blocked");
  await expectOneToGo(buttons("Unblock"), 2);

  await page.goto("/agents/teams/new");
  await page.getByLabel("Goal").fill("Paint the hull");
  await page.getByLabel("Team name").fill("Painters");
  await buttons("Next").click();
  await expectOneToGo(buttons(/^Remove /), 2);

  for (const friend of [bo, cy]) await room([ann, friend], { direct: true, encrypted: false });
  await page.goto("/chats");
  await page.getByTestId("button-new-chat").click();
  await page.getByTestId("menu-new-chat").click();
  for (const { userId } of [bo, cy]) await page.getByTestId(`select-person-${userId}`).click();
  await expectOneToGo(buttons(/^Remove /), 2);

  const roomId = await room([ann, bo], { name: "Berths", encrypted: false });
  const pinned = [await bo.say(roomId, "One"), await bo.say(roomId, "Two"), await bo.say(roomId, "Three")];
  await callApi(front.origin, `${roomPath(roomId)}/state/m.room.pinned_events/`, {
    method: "PUT",
    token: ann.accessToken,
    body: { pinned },
  });
  await page.goto(`/chats/${encodeURIComponent(roomId)}`);
  await expect(row(page, "Three")).toBeVisible();
  await attach(page, textFile("notes.txt"), textFile("notes.txt"), textFile("notes.txt"));
  await expectOneToGo(buttons("Remove notes.txt"), 3);
  // A phone's sheet shrinks from its top.
  await page.setViewportSize({ width: 390, height: 844 });
  await buttons("View all 3 pinned messages").click();
  await expectOneToGo(buttons("Unpin"), 3, buttons("Unpin").last());
});
