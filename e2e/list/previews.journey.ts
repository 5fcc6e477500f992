import { callApi } from "../harness/accounts.ts";
import { expect, expectChats, test } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { badgeOf, chooseAction, keptList, rowOf } from "./chatList.ts";

for (const encrypted of [true, false]) {
  test(`a row follows the last message of ${encrypted ? "an encrypted" : "a plain"} chat`, async ({
    person,
    peer,
    room,
  }) => {
    const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
    const roomId = await room([ann, bo], { name: "Harbour", encrypted });
    const [row, badge] = [rowOf(ann.page, roomId), badgeOf(ann.page, roomId)];
    await expect(row).toContainText("No messages yet");

    await bo.say(roomId, "The **ferry** is late");
    await expect(row).toContainText(`${bo.username}: The ferry is late`);
    await expect(badge).toHaveText("1");
    await expect(ann.page).toHaveTitle("(1) Wyndlark");
    const second = await bo.say(roomId, `${ann.userId} bring ropes`, { "m.mentions": { user_ids: [ann.userId] } });
    await expect(row).toContainText(`@${ann.username} bring ropes`);
    await expect(row.getByTestId("chat-mentions-you")).toBeVisible();

    await bo.react(roomId, second, "👍");
    await bo.edit(roomId, second, "Bring fenders");
    await expect(row).toContainText("Bring fenders");
    await expect(badge).toHaveText("2");

    await bo.delete(roomId, second);
    await expect(row).toContainText("The ferry is late");
    await expect(row.getByTestId("chat-mentions-you")).toBeHidden();
    await expect.poll(() => keptList(ann)).toContain('"mentionsMe":false');
    await expect.poll(() => keptList(ann)).toContain(encrypted ? '"sealed"' : "The ferry is late");
    expect(await keptList(ann)).not.toMatch(encrypted ? /ferry|fenders|ropes/ : /fenders|ropes/);
  });
}

test("what the user writes on another device is never unread", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const laptop = await peer(ann);
  const roomId = await room([ann, bo], { direct: true });
  await bo.say(roomId, "Lunch?");
  await expect(badgeOf(ann.page, roomId)).toHaveText("1");
  await laptop.sendInClear(roomId, { msgtype: "m.text", body: "At one" });
  await expect(rowOf(ann.page, roomId)).toContainText("You: At one");
  await expect(badgeOf(ann.page, roomId)).toBeHidden();
});

test("the kept list shows previews and counts while neither server nor client is there", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann", { serviceWorkers: "block" }), peer("bo")]);
  const roomId = await room([ann, bo], { name: "Harbour" });
  await bo.say(roomId, "The code is 4711");
  await expect.poll(() => keptList(ann)).toMatch(/"unreadCount":1.*"sealed"/);

  await ann.page.route(/\/_matrix\/|\.wasm$/, (route) => route.abort());
  await ann.page.reload();
  await expect(rowOf(ann.page, roomId)).toContainText(`${bo.username}: The code is 4711`);
  await expect(badgeOf(ann.page, roomId)).toHaveText("1");
  await expect(ann.page.getByTestId("chat-list")).toHaveAttribute("aria-busy", "true");

  await callApi(bo.client.baseUrl, `${roomPath(roomId)}/leave`, { token: ann.accessToken });
  await ann.page.unrouteAll();
  await ann.page.reload();
  await expect(ann.page.getByTestId("messaging-empty-state").first()).toBeVisible();
  await expect(rowOf(ann.page, roomId)).toBeHidden();
});

test("after a sign-in, messages are found behind many changes and many edits", async ({
  account,
  person,
  peer,
  room,
}) => {
  const bo = await peer("bo");
  const changed = await room([bo, account], { name: "Changed", encrypted: false });
  const edited = await room([bo, account], { name: "Edited", encrypted: false });
  await bo.say(changed, "Before all that");
  const draft = await bo.say(edited, "Draft");
  await bo.say(edited, "Said after the draft");
  for (let step = 1; step <= 40; step += 1) {
    await Promise.all([
      bo.client.setRoomTopic(changed, `Topic ${step}`),
      step <= 25 && bo.edit(edited, draft, `Draft ${step}`),
    ]);
  }

  const { page } = await person(account);
  await expect(rowOf(page, changed)).toContainText("Before all that");
  await expect(rowOf(page, edited)).toContainText("Said after the draft");
});

test("an encrypted chat counts all that came while the app was closed, and no edits", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const [long, edited] = [await room([ann, bo], { name: "Long" }), await room([ann, bo], { name: "Edited" })];
  for (const roomId of [long, edited]) {
    await bo.say(roomId, "Read");
    // A chat that opens before the message is there has a receipt for what came before.
    await expect(badgeOf(page, roomId)).toHaveText("1");
    await rowOf(page, roomId).click();
    await expect(page.getByTestId("message-bubble").filter({ hasText: "Read" })).toBeVisible();
    await expect.poll(() => bo.client.getRoom(roomId)?.getEventReadUpTo(ann.userId, true)).toBeTruthy();
  }

  await page.goto("about:blank");
  for (let said = 1; said <= 30; said += 1) await bo.say(long, `Message ${said}`);
  const first = await bo.say(edited, "Draft");
  await bo.say(edited, "Another");
  for (let edit = 1; edit <= 25; edit += 1) await bo.edit(edited, first, `Draft ${edit}`);
  await page.goto("/chats");
  await expect(badgeOf(page, long)).toHaveText("30");
  await expect(badgeOf(page, edited)).toHaveText("2");
  await expect(page).toHaveTitle("(32) Wyndlark");
  await bo.say(long, "Message 31");
  await expect(badgeOf(page, long)).toHaveText("31");
  await page.reload();
  await expectChats(page);
  await expect(badgeOf(page, long)).toHaveText("31");

  await chooseAction(page, long, "Mark as read");
  await expect(badgeOf(page, long)).toBeHidden();
  await bo.say(long, "One more");
  await expect(badgeOf(page, long)).toHaveText("1");
});

test("a new device shows edited messages as they read by then", async ({ person, anotherDevice, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const [harbour, yard] = [await room([ann, bo], { name: "Harbour" }), await room([ann, bo], { name: "Yard" })];
  for (const roomId of [harbour, yard]) {
    const eventId = await bo.say(roomId, "Thinking");
    for (let step = 1; step <= 15; step += 1) await bo.edit(roomId, eventId, `Thinking ${step}`);
    await bo.edit(roomId, eventId, "Low water at noon");
    if (roomId === yard)
      await bo.say(roomId, "Really?", { "m.relates_to": { "m.in_reply_to": { event_id: eventId } } });
  }
  const { page } = await anotherDevice(ann);
  await expect(rowOf(page, harbour)).toContainText("Low water at noon");
  await rowOf(page, yard).click();
  await expect(page.getByTestId("reply-preview")).toContainText("Low water at noon");
});
