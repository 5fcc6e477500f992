/*
 * Takes a user through the states of membership in a room, and checks two things that opening a
 * chat or unblocking somebody writes to the server. The first journey has the peer invite and
 * remove the user while her page stays open, so each new state must arrive by itself. The second
 * reads the server's own state and account data through the API, because the screen alone wouldn't
 * show what was stored.
 */
import { callApi } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { row } from "../sending/chatOfTwo.ts";
import { openChat } from "../timeline/timeline.ts";

test("a room is not found, then invites, then opens, and at last says that the user was removed", async ({
  person,
  peer,
  room,
}) => {
  const [{ page, userId }, bo] = await Promise.all([person("ann"), peer("bo")]);
  const roomId = await room([bo], { name: "Harbour", encrypted: false });
  await bo.say(roomId, "Before Ann came");
  // Listening starts before the page loads, or a quick answer could slip past unnoticed.
  const answered = page.waitForResponse(/\/room_summary\//);
  await page.goto(`/chats/${encodeURIComponent(roomId)}`);
  await answered;
  // Without that answer, the page would wait for the room.
  await expect(page.getByText("Room not found")).toBeVisible({ timeout: 5000 });

  await bo.client.invite(roomId, userId);
  await expect(page.getByTestId("chat-title")).toHaveText("Harbour");
  await expect(page.getByTestId("input-message")).toBeHidden();
  await page.getByTestId("button-accept-invite").click();
  // Accepting leads back to the list, so the chat has to be opened anew.
  await expect(page).toHaveURL("/chats");
  await openChat(page, roomId);
  // A message from before the user joined is part of what she sees.
  await expect(row(page, "Before Ann came")).toBeVisible();

  await bo.client.kick(roomId, userId);
  await expect(page.getByTestId("room-exit")).toContainText("You were removed from this conversation");
  await page.getByTestId("button-room-exit-back").click();
  await expect(page).toHaveURL("/chats");
});

test("an admin's first look lets members pin, and unblocking one person leaves the others blocked", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const roomId = await room([ann, bo], { direct: true });
  // Calls the API as Ann. The type of the reply is only asserted by the caller, not checked.
  const call = <Reply>(method: string, path: string, body?: object) =>
    callApi<Reply>(front.origin, path, { method, token: ann.accessToken, body });
  await bo.say(roomId, "Ahoy");
  await openChat(ann.page, roomId);
  await expect(row(ann.page, "Ahoy")).toBeVisible();
  // Nothing in the journey sets this level; it appears after Ann, who may change it, has opened
  // the chat. Members have level 0 by default in Matrix, so 0 lets them pin.
  await expect
    .poll(() => call("GET", `${roomPath(roomId)}/state/m.room.power_levels/`))
    .toMatchObject({ events: { "m.room.pinned_events": 0 } });

  const blockList = `/user/${encodeURIComponent(ann.userId)}/account_data/m.ignored_user_list`;
  // The second entry is there to be kept: unblocking has to take one key out of the list, not
  // write an empty list.
  await call("PUT", blockList, { ignored_users: { [bo.userId]: {}, "@cy:localhost": {} } });
  await expect(ann.page.getByTestId("blocked-chat-bar")).toContainText(`You blocked ${bo.username}`);
  await expect(row(ann.page, "Ahoy")).toBeHidden();
  await ann.page.getByTestId("button-unblock-chat").click();
  await expect(ann.page.getByTestId("input-message")).toBeVisible();
  await expect(row(ann.page, "Ahoy")).toBeVisible();
  expect(await call("GET", blockList)).toEqual({ ignored_users: { "@cy:localhost": {} } });
});
