/*
 * Follows direct chats that one side has left, and checks that messages still reach the other side
 * or that the sender is told they don't. Some people act in a browser and others through the
 * server's interface alone, which brings about departures, invitations and second rooms. Room ids
 * are compared throughout, because the point is often which of two chats with the same person is
 * opened or kept. Waits for what the page shows stand between the steps, so that a client has
 * learnt of a change before the next one.
 */
import type { Page } from "@playwright/test";
import { callApi, makeAccount, makeRoom } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { chooseAction } from "../list/chatList.ts";
import { directChatFor, onServer, openChatWith, openRoomId } from "./steps.ts";

async function write(page: Page, text: string): Promise<void> {
  await page.getByTestId("input-message").fill(text);
  await page.getByTestId("input-message").press("Enter");
}

const bubble = (page: Page, text: string) => page.getByTestId("message-bubble").filter({ hasText: text });

/** Gives the chat that opens. */
async function acceptInvitation(page: Page): Promise<string> {
  // Leaves the page in the opened chat, reached from the contacts. It presses the one Accept
  // button there is, so it needs exactly one invitation on show.
  await page.getByTestId("icon-nav-contacts").click();
  await page.getByTestId("invitations-entry").click();
  await page.getByRole("button", { name: "Accept" }).click();
  await page.getByRole("button", { name: "Open chat" }).click();
  return await openRoomId(page);
}

test("a message calls back who has deleted the chat, and they read it", async ({ person }) => {
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const chat = await openChatWith(ann.page, bo);
  await write(ann.page, "Ahoy");
  expect(await acceptInvitation(bo.page)).toBe(chat);
  await expect(bubble(bo.page, "Ahoy")).toBeVisible();
  // Accepting went by way of the contacts, and the action is chosen from the list of chats.
  await bo.page.getByTestId("icon-nav-chats").click();
  await chooseAction(bo.page, chat, "Delete chat");
  const question = bo.page.getByRole("dialog", { name: "Delete chat" });
  await question.getByRole("button", { name: "Leave and delete" }).click();
  // Ann's client must know that Bo has gone before she writes; otherwise the message would be an
  // ordinary one.
  await expect(ann.page.getByTestId("chat-title")).toContainText("Empty room");

  await write(ann.page, "Are you still there?");
  await expect(bubble(ann.page, "Are you still there?").getByLabel("Sent")).toBeVisible();
  // The same id again: Bo is invited back into the old room, not into a new one.
  expect(await acceptInvitation(bo.page)).toBe(chat);
  await expect(bubble(bo.page, "Are you still there?")).toBeVisible();
});

test("a message to somebody who can't be called back says so, and waits", async ({ person, room, front }) => {
  const [ann, bo, cy, di] = await Promise.all([
    person("ann"),
    makeAccount(front.origin, "bo"),
    makeAccount(front.origin, "cy"),
    makeAccount(front.origin, "di"),
  ]);
  const { page } = ann;
  const nobodyThere = page.getByText("Not sent · Nobody is left here to read it");
  // Three ways to be left alone: Bo will leave by himself, Cy is removed by Ann, and Di's account
  // is closed.
  const [refused, removed, deleted] = [
    await room([ann, bo], { direct: true }),
    // In a chat of equals nobody can remove the other.
    await room([ann, cy], { direct: true, create: { preset: "private_chat" } }),
    await room([ann, di], { direct: true }),
  ];
  await onServer(front.origin, bo).act(refused, "leave");
  const anns = onServer(front.origin, ann);
  // Setting somebody else's membership to "leave" removes them, which takes more power than they
  // have.
  await anns.setState(removed, "m.room.member", cy.userId, { membership: "leave" });
  // The server closes an account only after its password has been given once more.
  const identifier = { type: "m.id.user", user: di.username };
  const auth = { type: "m.login.password", identifier, password: di.password };
  await callApi(front.origin, "/account/deactivate", { token: di.accessToken, body: { auth, erase: true } });

  async function writeTo(chat: string): Promise<void> {
    // The title in the list shows that the departure has reached the client.
    await expect(page.getByTestId(`room-${chat}`)).toContainText("Empty room");
    await page.getByTestId(`room-${chat}`).click();
    // The notice of the chat before must be gone, or the last check would be met by the old one.
    await expect(nobodyThere).toBeHidden();
    await write(page, "Anybody there?");
    await expect(nobodyThere).toBeVisible();
  }
  // These two fail without any help. Bo could be invited again, so his chat needs the interceptor
  // that refuses the invitation.
  await writeTo(removed);
  await writeTo(deleted);
  const allow = front.intercept(({ path }) => (path.endsWith("/invite") ? { status: 403 } : undefined));
  await writeTo(refused);
  allow();
  // With invitations allowed again, the same message goes out on a retry, and Bo's membership
  // turns from "leave" to "invite".
  await page.getByTestId("button-retry-send").click();
  await expect(bubble(page, "Anybody there?").getByLabel("Sent")).toBeVisible();
  expect(await anns.state(refused, "m.room.member", bo.userId)).toMatchObject({ membership: "invite" });
});

test("what is said in a second chat with somebody is read by who accepts it, and a silent one isn't kept", async ({
  person,
  room,
  front,
}) => {
  const [ann, bo, cy] = await Promise.all([person("ann"), person("bo"), makeAccount(front.origin, "cy")]);
  const withCy = await room([cy, bo], { direct: true });
  await expect(bo.page.getByTestId(`room-${withCy}`)).toBeVisible();
  // Cy makes a second chat and says nothing in it. Accepting it must lead Bo to the one they
  // already share.
  await makeRoom(front.origin, cy, directChatFor(bo));
  expect(await acceptInvitation(bo.page)).toBe(withCy);
  // Only the shared chat is left on the server, so the silent one has been given up as well.
  expect(await onServer(front.origin, bo).rooms()).toEqual([withCy]);

  const second = await openChatWith(ann.page, bo);
  await write(ann.page, "Ahoy");
  await expect(bubble(ann.page, "Ahoy").getByLabel("Sent")).toBeVisible();
  // Made after the other room, but Bo is in this one already. He still has to land in the room he
  // accepts, as Ann's message waits there.
  const first = await room([ann, bo], { direct: true });
  await expect(bo.page.getByTestId(`room-${first}`)).toBeVisible();
  expect(await acceptInvitation(bo.page)).toBe(second);
  await expect(bubble(bo.page, "Ahoy")).toBeVisible();
});

test("what waits in a second chat goes into the first one as soon as both are in that again", async ({
  person,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), makeAccount(front.origin, "bo")]);
  const { page } = ann;
  const [anns, bos] = [onServer(front.origin, ann), onServer(front.origin, bo)];
  const first = await room([ann, bo], { direct: true });
  await expect(page.getByTestId(`room-${first}`)).toBeVisible();
  // Ann leaves the shared chat, so that writing to Bo has to open another one.
  await anns.act(first, "leave");
  await expect(page.getByTestId(`room-${first}`)).toBeHidden();
  await openChatWith(page, bo);
  await write(page, "Ahoy");
  await expect(bubble(page, "Ahoy").getByLabel("Sent")).toBeVisible();
  // She waits on the page of invitations, where the one to the old chat will turn up.
  await page.getByTestId("icon-nav-contacts").click();
  await page.getByTestId("invitations-entry").click();

  await bos.act(first, "invite", { user_id: ann.userId });
  await expect(page.getByTestId("incoming-invite")).toBeVisible();
  // From another device.
  await anns.act(first, "join");
  // Once both are in the old chat, Ann's client leaves the second by itself, and the server lists
  // a single room.
  await expect.poll(anns.rooms).toEqual([first]);
  await page.getByTestId("icon-nav-chats").click();
  // The message must have moved over before its room was left.
  await expect(page.getByTestId(`room-${first}`)).toContainText("Ahoy");
});
