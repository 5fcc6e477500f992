import type { Page } from "@playwright/test";
import { THREADS_READ } from "../../src/model/threads/unread/threadReadMarks.ts";
import { callApi } from "../harness/accounts.ts";
import { expect, expectChats, test } from "../harness/journey.ts";
import type { Peer } from "../harness/peer.ts";
import { replyMany } from "../threads/threadPane.ts";
import { accountData, badgeOf, chooseAction, rowOf } from "./chatList.ts";

test("a new name, an answer and a forwarded copy mark no chat as read, and a call that was taken doesn't count", async ({
  person,
  anotherDevice,
  peer,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const [laptop, elsewhere] = await Promise.all([anotherDevice(ann), peer(ann)]);
  const rooms = [await room([ann, bo]), await room([ann, bo], { encrypted: false })];
  for (const roomId of rooms) {
    await bo.say(roomId, "One");
    await bo.say(roomId, "Two", { "m.mentions": { user_ids: [ann.userId] } });
  }
  const expectUnread = async () => {
    for (const roomId of rooms) {
      for (const { page } of [ann, laptop]) {
        await expect(badgeOf(page, roomId)).toHaveText("3");
        await expect(rowOf(page, roomId).getByTestId("chat-mentions-you")).toBeVisible();
      }
    }
  };

  const profile = `/profile/${encodeURIComponent(ann.userId)}/displayname`;
  await callApi(front.origin, profile, { method: "PUT", token: ann.accessToken, body: { displayname: "Annabel" } });
  for (const roomId of rooms) {
    await elsewhere.say(roomId, "yes abcde", {
      "com.wyndlark.response": { v: 1, request_id: "abcde", answer: "allow" },
    });
    await elsewhere.say(roomId, "The tide table", { "com.wyndlark.forwarded": { sender: bo.userId } });
    const call = { call_id: `call-${roomId}`, version: "1", party_id: "one" };
    await bo.send(roomId, { ...call, lifetime: 1, offer: { type: "offer", sdp: "m=audio" } }, "m.call.invite");
    await elsewhere.send(roomId, { ...call, party_id: "two" }, "m.call.reject");
    // Both pages have heard of all that came before it.
    await bo.say(roomId, "Three");
  }
  await expectUnread();
  for (const { page } of [ann, laptop]) {
    await page.reload();
    await expectChats(page);
  }
  await expectUnread();

  await elsewhere.say(rooms[0]!, "I have read it all");
  for (const { page } of [ann, laptop]) await expect(badgeOf(page, rooms[0]!)).toBeHidden();
});

test("what a blocked person says in a group neither counts nor shows, and the group can be read", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo, mallory] = await Promise.all([person("ann"), peer("bo"), peer("mallory")]);
  const { page } = ann;
  const rooms = [await room([ann, bo, mallory]), await room([ann, bo, mallory], { encrypted: false })];
  for (const roomId of rooms) {
    await bo.say(roomId, "A fair wind");
    await mallory.say(roomId, "Buy my boats");
    await expect(badgeOf(page, roomId)).toHaveText("2");
    await expect(rowOf(page, roomId)).toContainText("Buy my boats");
  }

  const block = (...userIds: string[]) =>
    accountData(front.origin, ann, "m.ignored_user_list", {
      ignored_users: Object.fromEntries(userIds.map((userId) => [userId, {}])),
    });
  await block(mallory.userId);
  for (const roomId of rooms) {
    await expect(badgeOf(page, roomId)).toHaveText("1");
    await expect(rowOf(page, roomId)).toContainText("A fair wind");
    await chooseAction(page, roomId, "Mark as read");
    await expect(badgeOf(page, roomId)).toBeHidden();
  }
  await page.reload();
  await expectChats(page);
  for (const roomId of rooms) await expect(badgeOf(page, roomId)).toBeHidden();
  await block();
  for (const roomId of rooms) await expect(rowOf(page, roomId)).toContainText("Buy my boats");
});

test("a reply in one's own thread and a mention count, however much has come after them", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo, cy] = await Promise.all([person("ann"), peer("bo"), peer("cy")]);
  const { page } = ann;
  const elsewhere = await peer(ann);
  const secret = await room([ann, bo, cy]);
  const plain = await room([ann, bo, cy], { encrypted: false });
  const roots = new Map<string, string>();
  for (const roomId of [secret, plain]) {
    roots.set(roomId, await elsewhere.say(roomId, "Which quay?"));
    await lookInto(page, elsewhere, roomId);
  }

  await page.goto("about:blank");
  for (const [roomId, root] of roots) {
    await bo.sayInThread(roomId, root, "The north one");
    if (roomId === plain) await bo.say(roomId, "Have a look", { "m.mentions": { user_ids: [ann.userId] } });
    else await replyMany(bo, roomId, root, 60);
    for (let line = 0; line < 30; line += 1) await cy.say(roomId, `Line ${line}`);
  }
  await page.goto("/chats");
  await expectChats(page);
  await expect(badgeOf(page, secret)).toHaveText("91");
  await expect(badgeOf(page, plain)).toHaveText("32");
  await expect(rowOf(page, plain).getByTestId("chat-mentions-you")).toBeVisible();
});

test("what came into a muted chat counts and mentions once it is heard again, on a device that was away, too", async ({
  person,
  anotherDevice,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const [laptop, elsewhere] = await Promise.all([anotherDevice(ann), peer(ann)]);
  const roomId = await room([ann, bo]);
  const question = await bo.say(roomId, "Which quay?");
  await lookInto(ann.page, elsewhere, roomId);
  // On a busy machine the chat opens before the question is there, and what came before has a receipt of its own.
  const hasRead = () => {
    const group = bo.client.getRoom(roomId);
    const ids =
      group
        ?.getLiveTimeline()
        .getEvents()
        .map((event) => event.getId()) ?? [];
    return ids.indexOf(group?.getEventReadUpTo(ann.userId, true) ?? "") >= ids.indexOf(question);
  };
  await expect.poll(hasRead).toBe(true);
  await ann.page.goto("/chats");
  await expectChats(ann.page);
  await chooseAction(ann.page, roomId, "Mute");

  await laptop.page.goto("about:blank");
  await bo.say(roomId, "Ann?", { "m.mentions": { user_ids: [ann.userId] } });
  for (let line = 0; line < 60; line += 1) await bo.say(roomId, `Line ${line}`);
  await expect(rowOf(ann.page, roomId)).toContainText("Line 59");
  await chooseAction(ann.page, roomId, "Unmute");
  await expect(badgeOf(ann.page, roomId)).toHaveText("61");
  await ann.page.reload();
  await laptop.page.goto("/chats");
  // Both pages have heard of all that came before it.
  await bo.say(roomId, "Anybody?");
  for (const { page } of [ann, laptop]) {
    await expect(badgeOf(page, roomId)).toHaveText("62");
    await expect(rowOf(page, roomId).getByTestId("chat-mentions-you")).toBeVisible();
  }
});

test("a thread stays unread on every device while its chat is read", async ({ person, anotherDevice, peer, room }) => {
  const [ann, bo, cy] = await Promise.all([person("ann"), peer("bo"), peer("cy")]);
  const [laptop, elsewhere] = await Promise.all([anotherDevice(ann), peer(ann)]);
  const roomId = await room([ann, bo, cy]);
  const root = await elsewhere.say(roomId, "Which quay?");
  await lookInto(ann.page, elsewhere, roomId);

  await laptop.page.goto("about:blank");
  await bo.sayInThread(roomId, root, "The north one");
  await expect(badgeOf(ann.page, roomId)).toHaveText("1");
  for (let line = 0; line < 30; line += 1) await cy.say(roomId, `Line ${line}`);
  await expect
    .poll(() => cy.client.getRoom(roomId)?.getEventReadUpTo(ann.userId, true))
    .toBe((await cy.waitFor(roomId, "Line 29")).id);
  await laptop.page.goto("/chats");
  await expectChats(laptop.page);
  await expect(badgeOf(laptop.page, roomId)).toHaveText("1");

  await ann.page.getByTestId("thread-badge").click();
  for (const { page } of [ann, laptop]) await expect(badgeOf(page, roomId)).toBeHidden();
});

test("what was read while nothing could be sent stays read, and is told later; what has come since isn't", async ({
  person,
  anotherDevice,
  peer,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const laptop = await anotherDevice(ann);
  const [roomId, other] = [await room([ann, bo]), await room([ann, bo])];
  await bo.say(roomId, "Ahoy");
  for (const { page } of [ann, laptop]) await expect(badgeOf(page, roomId)).toHaveText("1");

  const mend = front.intercept(({ path }) => (path.includes("/receipt/") ? { status: 502 } : undefined));
  const refused = ann.page.waitForResponse(/\/receipt\/m\.read\//);
  await rowOf(ann.page, roomId).click();
  await refused;
  await rowOf(ann.page, other).click();
  await bo.say(roomId, "Are you there?");
  await expect(badgeOf(laptop.page, roomId)).toHaveText("2");
  await expect(badgeOf(ann.page, roomId)).toHaveText("1");
  await ann.page.reload();
  await expectChats(ann.page);
  await expect(badgeOf(ann.page, roomId)).toHaveText("1");

  mend();
  await expect(badgeOf(laptop.page, roomId)).toHaveText("1");
  await expect(badgeOf(ann.page, roomId)).toHaveText("1");
});

test("a thread that was read while nothing could be sent stays read over a restart, and is told later", async ({
  person,
  anotherDevice,
  peer,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const [laptop, elsewhere] = await Promise.all([anotherDevice(ann), peer(ann)]);
  const roomId = await room([ann, bo]);
  const root = await elsewhere.say(roomId, "Which quay?");
  await lookInto(ann.page, elsewhere, roomId);
  const reply = await bo.sayInThread(roomId, root, "The north one");
  for (const { page } of [ann, laptop]) await expect(badgeOf(page, roomId)).toHaveText("1");

  const mend = front.intercept(({ path }) => (/thread_read\.|\/receipt\//.test(path) ? { status: 502 } : undefined));
  await ann.page.getByTestId("thread-badge").click();
  await expect(badgeOf(ann.page, roomId)).toBeHidden();
  await ann.page.goto("/chats");
  await expectChats(ann.page);
  // Both pages have heard of all that came before it.
  await bo.say(roomId, "Are you there?");
  await expect(badgeOf(laptop.page, roomId)).toHaveText("2");
  await expect(badgeOf(ann.page, roomId)).toHaveText("1");

  mend();
  await expect(badgeOf(laptop.page, roomId)).toHaveText("1");
  await expect.poll(() => bo.client.getRoom(roomId)?.hasUserReadEvent(ann.userId, reply)).toBe(true);
});

/** The first look into a chat: from then on, its threads count. */
async function lookInto(page: Page, elsewhere: Peer, roomId: string): Promise<void> {
  await rowOf(page, roomId).click();
  await expect(page.getByTestId("timeline-scroll")).toContainText("Which quay?");
  await expect.poll(() => elsewhere.client.getRoom(roomId)?.getAccountData(THREADS_READ)).toBeTruthy();
}
