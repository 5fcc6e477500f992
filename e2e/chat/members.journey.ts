/*
 * Checks what a page makes of people whose membership it hasn't loaded or whose name has just
 * changed. To set up a past for a device that doesn't exist yet, the helpers write to the server's
 * API with the account's token, and enough messages follow to push the others out of the first
 * sync. The requests for members are then held or dropped while the page draws the chat. The last
 * journey changes a name around an outage and a reload instead.
 */
import { EventType } from "matrix-js-sdk";
import { type Account, callApi } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { row } from "../sending/chatOfTwo.ts";
import { gate, openChat } from "../timeline/timeline.ts";

async function say(
  origin: string,
  { accessToken: token }: Account,
  roomId: string,
  text: string,
  more: object = {},
): Promise<string> {
  // The text doubles as the transaction id. The server takes a second request with the same id and
  // token for a retry and creates no new event, so each text may be used once per account and
  // room.
  const path = `${roomPath(roomId)}/send/m.room.message/${encodeURIComponent(text)}`;
  const reply = await callApi(origin, path, { method: "PUT", token, body: { msgtype: "m.text", body: text, ...more } });
  return String(reply.event_id);
}

/** As many messages as push everybody else's out of what a new device gets first. */
async function talkOn(origin: string, account: Account, roomId: string): Promise<void> {
  // Sent one at a time, which keeps Note 0 to Note 24 in order.
  for (let index = 0; index < 25; index += 1) await say(origin, account, roomId, `Note ${index}`);
}

test("a new device knows those who haven't written lately", async ({ account, person, peer, room, front }) => {
  const [bo, cy] = await Promise.all([peer("bo"), peer("cy")]);
  await bo.client.setDisplayName("Bob Baker");
  // Not encrypted, because the helper above sends its texts to the server as they are.
  const roomId = await room([cy, account, bo], { name: "Harbour", encrypted: false });
  const first = await bo.say(roomId, "I'll ask");
  await cy.client.sendStateEvent(roomId, EventType.RoomPinnedEvents, { pinned: [first] });
  await talkOn(front.origin, account, roomId);
  await cy.say(roomId, "Well, @Bob Baker?", { "m.relates_to": { "m.in_reply_to": { event_id: first } } });
  const last = await say(front.origin, account, roomId, "Anybody there?");
  await callApi(front.origin, `${roomPath(roomId)}/receipt/m.read/${last}`, { token: bo.accessToken });

  // The rows are there first.
  const members = gate();
  // The request for the members waits until the gate opens, while the rest of the chat loads.
  const undo = front.intercept(({ path }) => (path.includes("/members") ? members.opened : undefined));
  const { page } = await person(account);
  await openChat(page, roomId);
  // The user id stands in for the name as long as the members are unknown, which shows that the
  // rows were drawn without them.
  await expect(page.getByTestId("pinned-banner")).toContainText(bo.userId);
  // Undone before the gate opens, so that later requests for members pass freely. The held one
  // still goes by the gate.
  undo();
  members.open();
  await expect(row(page, "Well").getByRole("link", { name: "@Bob Baker" })).toBeVisible();
  await expect(row(page, "Well").getByTestId("reply-preview")).toContainText("Bob Baker");
  await expect(page.getByTestId("pinned-banner")).toContainText("Bob Baker");
  await expect(row(page, "Anybody there?").locator(".meta").getByRole("img")).toHaveAccessibleName("Read");
  await bo.client.sendTyping(roomId, true, 30_000);
  await expect(page.getByTestId("typing-indicator").getByRole("img")).toHaveAccessibleName("Bob Baker");
});

test("a new device keeps a blocked person's chat closed, even before it knows its members", async ({
  account,
  person,
  peer,
  room,
  front,
}) => {
  const bo = await peer("bo");
  const roomId = await room([account, bo], { name: "Plans", direct: true, encrypted: false });
  await talkOn(front.origin, account, roomId);
  const rootId = await say(front.origin, account, roomId, "And this");
  const inThread = { "m.relates_to": { rel_type: "m.thread", event_id: rootId } };
  await say(front.origin, account, roomId, "Also", inThread);
  const blockList = `/user/${encodeURIComponent(account.userId)}/account_data/m.ignored_user_list`;
  const body = { ignored_users: { [bo.userId]: {} } };
  // The block is on the server before the device first starts, so the page has never seen this
  // chat open.
  await callApi(front.origin, blockList, { method: "PUT", token: account.accessToken, body });
  // Dropped for the whole journey, so the page must tell whose chat this is without the list of
  // members.
  const undo = front.intercept(({ path }) => (path.includes("/members") ? "drop" : undefined));

  const { page } = await person(account);
  await openChat(page, roomId);
  await expect(page.getByTestId("blocked-chat-bar")).toContainText("You blocked bo");
  await row(page, "And this").getByText("1 reply").click();
  await expect(page.getByTestId("thread-root-message")).toBeVisible();
  // One bar stands in the chat and one in the thread, and neither offers a field to write in.
  await expect(page.getByTestId("blocked-chat-bar")).toHaveCount(2);
  await expect(page.getByTestId("input-message")).toHaveCount(0);
  undo();
});

test("a new name stays, though its owner writes at the same moment, and through an outage and a reload", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour", encrypted: false });
  await openChat(page, roomId);
  await bo.say(roomId, "Ahoy");
  const name = row(page, "Ahoy").locator(".sender");
  await expect(name).toContainText("bo");

  // While the page is offline, the new name and the next message gather on the server, so both
  // reach the page when it comes back.
  await page.context().setOffline(true);
  await bo.client.setDisplayName("Bob Baker");
  await bo.say(roomId, "Still there?");
  await page.context().setOffline(false);
  await expect(row(page, "Still there?")).toBeVisible();
  // This is the row of the older message, so a new name also has to reach what is already drawn.
  await expect(name).toHaveText("Bob Baker");

  // Before the page has kept it.
  await bo.client.setDisplayName("Bob Butcher");
  await expect(name).toHaveText("Bob Butcher");
  await page.reload();
  await bo.say(roomId, "Back?");
  // Once this message is there, the page has synced again, and the name below is judged after that
  // and not just from what was stored.
  await expect(row(page, "Back?")).toBeVisible();
  await expect(name).toHaveText("Bob Butcher");
});
