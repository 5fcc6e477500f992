/*
 * Checks the marks a chat can carry (pinned, muted, archived, unread) across devices, reloads and
 * failing requests. A mark is set through the chat's menu or straight at the server, then looked
 * for on a second page, in the server's own count, or in what another person's client has
 * received. Some journeys have the server's front refuse certain requests, or take the line away,
 * to see that a mark is neither lost nor wrongly shown as done.
 */
import type { Page } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { callApi } from "../harness/accounts.ts";
import { expect, expectChats, test } from "../harness/journey.ts";
import { badgeOf, chooseAction, keptList, rowOf } from "./chatList.ts";

/**
 * Section headings and chat names in the order of the page, so one list of texts checks both
 * grouping and sorting. Room IDs begin with "!", which keeps the "Notes to self" entry out.
 */
const names = (page: Page) => page.getByTestId("chat-list").locator('h3, [data-testid^="room-!"] .name');

test("pins, mutes and the archive are the same on a second device", async ({ person, anotherDevice, room }) => {
  const ann = await person("ann");
  // Made one after the other, as the order by last activity depends on it.
  const [oldest, middle, newest] = [
    await room([ann], { name: "Oldest" }),
    await room([ann], { name: "Middle" }),
    await room([ann], { name: "Newest" }),
  ];
  const laptop = await anotherDevice(ann);
  await expect(names(ann.page)).toHaveText(["Newest", "Middle", "Oldest"]);

  await chooseAction(ann.page, oldest, "Pin");
  await chooseAction(ann.page, oldest, "Mark as unread");
  await chooseAction(ann.page, middle, "Mute");
  await chooseAction(ann.page, newest, "Mark as unread");
  await chooseAction(ann.page, newest, "Archive");
  for (const { page } of [ann, laptop]) {
    // Two chats are marked as unread, but the archived one doesn't count, which leaves 1.
    await expect(page).toHaveTitle("(1) Wyndlark");
    await expect(names(page)).toHaveText(["Pinned", "Oldest", "All chats", "Middle"]);
    await expect(badgeOf(page, oldest)).toBeVisible();
    await expect(rowOf(page, middle).getByRole("img", { name: "Muted" })).toBeVisible();
  }
  await expectAccessible(ann.page);

  await laptop.page.getByRole("button", { name: "Archived chats (1)" }).click();
  await chooseAction(laptop.page, newest, "Unarchive");
  await expect(laptop.page.getByText("No archived chats")).toBeVisible();
  await rowOf(ann.page, oldest).click();
  await expect(rowOf(ann.page, oldest)).toHaveAttribute("aria-current", "page");
  // Opening the pinned chat took its mark away, and the one unarchived on the laptop is back in
  // its place by activity, above "Middle".
  await expect(names(ann.page)).toHaveText(["Pinned", "Oldest", "All chats", "Newest", "Middle"]);
  await expect(badgeOf(ann.page, oldest)).toBeHidden();
});

test("a chat that another app has muted has its bell, and is heard again here and on the phone", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann", { bridge: "android" }), peer("bo")]);
  const byOverride = await room([ann, bo], { name: "Harbour" });
  const byRoomRule = await room([ann, bo], { name: "Weather" });
  // Writes a push rule without actions, which is how Matrix says "don't notify". The rule's ID is
  // the room's; a rule of kind "room" needs no more, while an override names its room in a
  // condition.
  const silence = (kind: string, roomId: string, more = {}) =>
    callApi(bo.client.baseUrl, `/pushrules/global/${kind}/${encodeURIComponent(roomId)}`, {
      method: "PUT",
      token: ann.accessToken,
      body: { actions: [], ...more },
    });
  await silence("override", byOverride, { conditions: [{ kind: "event_match", key: "room_id", pattern: byOverride }] });
  await silence("room", byRoomRule);

  const muted = rowOf(ann.page, byRoomRule).getByRole("img", { name: "Muted" });
  await expect(muted).toBeVisible();
  // Switches the rule off but leaves it there, so the app's own "Mute" then meets a rule that
  // exists and is disabled.
  await callApi(bo.client.baseUrl, `/pushrules/global/room/${encodeURIComponent(byRoomRule)}/enabled`, {
    method: "PUT",
    token: ann.accessToken,
    body: { enabled: false },
  });
  await expect(muted).toBeHidden();
  await chooseAction(ann.page, byRoomRule, "Mute");

  for (const roomId of [byOverride, byRoomRule]) {
    const bell = rowOf(ann.page, roomId).getByRole("img", { name: "Muted" });
    await expect(bell).toBeVisible();
    await bo.say(roomId, "Low water at noon");
    await expect(rowOf(ann.page, roomId)).toContainText("Low water at noon");
    // The text has already arrived in the row, so a badge would have had its chance to show.
    await expect(badgeOf(ann.page, roomId)).toBeHidden();
    await chooseAction(ann.page, roomId, "Unmute");
    await expect(bell).toBeHidden();
    const heard = await bo.say(roomId, "Wind from the north");
    // The message sent while the chat was muted counts again once it is unmuted: that one and the
    // new one make 2.
    await expect(badgeOf(ann.page, roomId)).toHaveText("2");
    // The badge shows just what the page counts; the push proves that the server's rules let the
    // chat through again.
    await expect.poll(() => front.pushes.map(({ event_id }) => event_id)).toContain(heard);
  }
});

test("marking as read reaches the other device and the threads, and not the sender", async ({
  person,
  anotherDevice,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  // Here "elsewhere" is a further client of Ann's own account, so the question it posts is hers
  // and not unread.
  const [laptop, elsewhere] = await Promise.all([anotherDevice(ann), peer(ann)]);
  const plain = await room([ann, bo], { name: "Plain", encrypted: false });
  const secret = await room([ann, bo], { name: "Secret" });
  const root = await elsewhere.say(plain, "A question");
  await bo.say(plain, "One");
  await bo.sayInThread(plain, root, "A reply");
  await bo.say(secret, "One");
  await bo.say(secret, "Two");

  for (const roomId of [plain, secret]) {
    // "Plain" has one message and one reply in a thread, "Secret" two messages, so both read 2.
    for (const { page } of [ann, laptop]) await expect(badgeOf(page, roomId)).toHaveText("2");
    await chooseAction(ann.page, roomId, "Mark as read");
    for (const { page } of [ann, laptop]) await expect(badgeOf(page, roomId)).toBeHidden();
    await bo.say(roomId, "And one more");
    // A fresh count of 1 shows that the mark covered all before it, the thread included; a
    // leftover would make it more.
    for (const { page } of [ann, laptop]) await expect(badgeOf(page, roomId)).toHaveText("1");
    // Sent after the mark, so a receipt meant for others would have had its time to reach Bo by
    // now.
    await bo.waitFor(roomId, "And one more");
    // With true, the SDK leaves out the receipts it makes up itself from a user's own messages,
    // such as Ann's question.
    expect(bo.client.getRoom(roomId)?.getEventReadUpTo(ann.userId, true)).toBeNull();
  }
});

test("a mark made without a line reaches the other device later", async ({ person, anotherDevice, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const laptop = await anotherDevice(ann);
  const roomId = await room([ann, bo], { encrypted: false });
  await bo.say(roomId, "Ahoy");
  for (const { page } of [ann, laptop]) await expect(badgeOf(page, roomId)).toHaveText("1");

  await ann.page.context().setOffline(true);
  await rowOf(ann.page, roomId).click({ button: "right" });
  await ann.page.getByRole("button", { name: "Mark as read" }).click();
  await expect(ann.page.getByRole("dialog").getByRole("alert")).toBeVisible();
  // The laptop still has its line, so its badge shows what the server knows: nothing of the mark
  // yet.
  await expect(badgeOf(laptop.page, roomId)).toHaveText("1");
  await ann.page.context().setOffline(false);
  // Nobody presses again: the app has to send the mark by itself once the line is back.
  await expect(badgeOf(laptop.page, roomId)).toBeHidden();
});

for (const bridge of [undefined, "android"] as const) {
  test(`a mark that didn't get through is told, holds over a reload and is sent then: ${bridge ?? "browser"}`, async ({
    person,
    peer,
    room,
    front,
  }) => {
    const [ann, bo] = await Promise.all([person("ann", { bridge }), peer("bo")]);
    const roomId = await room([ann, bo], { name: "Harbour", encrypted: false });
    await bo.say(roomId, "Unread so far");
    // The unread state must be in the kept list before the reload, or a missing badge there would
    // prove nothing.
    await expect.poll(() => keptList(ann)).toContain('"unreadCount":1');
    let asked = 0;
    const countAtServer = async () => {
      // The server answers the same question from its cache.
      asked += 1;
      // The limit goes 1, 2, 3 with each call, so no two filters are alike and each answer is
      // fresh.
      const filter = encodeURIComponent(JSON.stringify({ room: { timeline: { limit: asked } } }));
      const { rooms } = await callApi<{ rooms: { join: Record<string, { unread_notifications: object }> } }>(
        bo.client.baseUrl,
        `/sync?filter=${filter}`,
        { method: "GET", token: ann.accessToken },
      );
      return rooms.join[roomId]?.unread_notifications;
    };

    // Refuses receipts until allowReceipts is called, while the rest still goes through.
    const allowReceipts = front.intercept(({ path }) => (path.includes("/receipt/") ? { status: 500 } : undefined));
    await rowOf(ann.page, roomId).click({ button: "right" });
    await ann.page.getByRole("button", { name: "Mark as read" }).click();
    await expect(ann.page.getByRole("dialog").getByRole("alert")).toBeVisible();
    // A phone that ends the app can lose the last writes to local storage.
    if (bridge) await ann.page.evaluate((key) => localStorage.removeItem(key), `wyndlark.pending_read.${ann.userId}`);
    await ann.page.reload();
    await expect(rowOf(ann.page, roomId)).toBeVisible();
    // Counts once, without the retries of expect: a badge that shows for a moment and then goes
    // would be missed by a waiting check. The same is asked again after the first sync.
    expect(await badgeOf(ann.page, roomId).count()).toBe(0);
    await expectChats(ann.page);
    expect(await badgeOf(ann.page, roomId).count()).toBe(0);
    // The server still counts 1, so the missing badge comes from the app's own memory of the mark.
    expect(await countAtServer()).toMatchObject({ notification_count: 1 });

    allowReceipts();
    await ann.page.reload();
    // Again without a click: the start sends what was left over.
    await expect.poll(countAtServer).toMatchObject({ notification_count: 0 });
  });
}

test("notes to self are made with a click, and deleted after a question", async ({ person, front }) => {
  const { page } = await person("ann");
  await page.getByTestId("room-notes-to-self").click();
  // Waits for a room ID in the address, as that is where the next line takes it from.
  await page.waitForURL("**/chats/!*");
  const roomId = decodeURIComponent(page.url().split("/").at(-1) ?? "");
  await expect(rowOf(page, roomId)).toContainText("Notes to self");
  await expect(page.getByTestId("room-notes-to-self")).toBeHidden();

  await chooseAction(page, roomId, "Delete chat");
  const question = page.getByRole("dialog", { name: "Delete chat" });
  await expect(question).toContainText(/Everything saved in .*Notes to self/);
  const allowLeaving = front.intercept(({ path }) => (path.endsWith("/leave") ? { status: 500 } : undefined));
  await question.getByRole("button", { name: "Delete", exact: true }).click();
  // The question stays open when leaving fails, so the same button can try again.
  await expect(question.getByRole("alert")).toContainText("Couldn’t delete");
  allowLeaving();
  await question.getByRole("button", { name: "Delete", exact: true }).click();
  await expect(page).toHaveURL(/\/chats$/);
  await expect(rowOf(page, roomId)).toBeHidden();
  await expect(page.getByTestId("room-notes-to-self")).toBeVisible();
});
