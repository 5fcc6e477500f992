/*
 * Checks what becomes of an answer or an edit when the message it refers to is deleted in the
 * meantime. Deleted words must be gone from the banner, from what is sent and, where a test looks
 * there, from local storage. The writer's own new words must survive: they go out as a message or
 * come back into the box they were written in. The cases differ in when the deletion is heard: at
 * once, after a reload, or after a time offline.
 */
import type { HomeserverAccess } from "../../deployment/homeserver/callHomeserver.ts";
import { type Account, callApi } from "../harness/accounts.ts";
import { expect } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { choose, deleteRow, isSend, row, test, unsentCount, write } from "../sending/chatOfTwo.ts";

const DELETED = "This message was deleted";

/**
 * Deletes with the owner's token straight at the server, so the page hears of it as of any
 * deletion made elsewhere. The event ID also serves as the transaction ID, which is enough because
 * each message is deleted once.
 */
async function deleteOnOtherDevice({ url }: HomeserverAccess, owner: Account, roomId: string, eventId: string) {
  const path = `${roomPath(roomId)}/redact/${encodeURIComponent(eventId)}/${encodeURIComponent(eventId)}`;
  await callApi(url, path, { method: "PUT", token: owner.accessToken });
}

test("an answer carries nothing of a message that is deleted by then, also across a reload", async ({ chat }) => {
  const { page, bo, roomId } = chat;
  const banner = page.locator(".composer .banner");
  // Both secrets contain "samphire", so the one look into local storage after the loop covers both
  // rounds.
  for (const [secret, answer, reload] of [
    ["The word is samphire", "Thanks", false],
    ["No, it is samphires", "Thanks again", true],
  ] as const) {
    const secretId = await bo.say(roomId, secret);
    await choose(page, secret, "Reply");
    await expect(banner).toContainText(secret);
    // Leaves the app before the deletion, so it isn't running when that happens and has to find
    // out after its return.
    if (reload) await page.goto("about:blank");
    await bo.delete(roomId, secretId);
    if (reload) {
      // Forty newer lines push the message and its deletion away from the end of the chat, so they
      // needn't be among the first events that the returning page gets.
      for (let line = 1; line <= 40; line += 1) await bo.say(roomId, `Line ${line}`);
      await page.goBack();
    }
    await expect(banner).toContainText(DELETED);
    await expect(banner).not.toContainText(secret);
    await write(page, answer);
    // Matching the end of the body also finds an answer with a quote in front of it. The checks
    // below then fail on the leaked words, instead of this wait running out.
    const { content } = await bo.waitFor(roomId, ({ content }) => content.body?.endsWith(answer));
    // The pointer to the deleted message stays; only its words may not be repeated.
    expect(content["m.relates_to"]).toEqual({ "m.in_reply_to": { event_id: secretId } });
    expect(JSON.stringify(content)).not.toContain(secret);
  }
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain("samphire");
});

test("an answer keeps nothing of an edit that is deleted by then, and quotes nothing that was deleted unheard", async ({
  chat: { page, bo, roomId },
}) => {
  const banner = page.locator(".composer .banner");
  const planId = await bo.say(roomId, "The plan");
  const editId = await bo.edit(roomId, planId, "The word is samphire");
  await choose(page, "samphire", "Reply");
  await expect(banner).toContainText("samphire");
  // Deletes the edit and not the message, so the banner returns to the original words and doesn't
  // call the message deleted.
  await bo.delete(roomId, editId);
  await expect(banner).toContainText("The plan");
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain("samphire");

  // Offline, the page can't hear of the deletion that follows, so Ann answers a message that still
  // looks intact to her.
  await page.context().setOffline(true);
  await expect(page.getByTestId("network-status")).toBeVisible();
  await bo.delete(roomId, planId);
  await write(page, "Thanks");
  await page.context().setOffline(false);
  const { content } = await bo.waitFor(roomId, ({ content }) => content.body?.endsWith("Thanks"));
  // The whole content is compared, so a quote in the body or an additional formatted body would
  // fail.
  expect(content).toEqual({
    msgtype: "m.text",
    body: "Thanks",
    "m.relates_to": { "m.in_reply_to": { event_id: planId } },
  });
});

test("new words for a message that was deleted elsewhere stay, and can go out as a message of their own", async ({
  person,
  peer,
  room,
  homeserver,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const box = page.getByTestId("input-message");
  const roomId = await room([ann, bo], { name: "Harbour" });
  await page.getByTestId(`room-${roomId}`).click();
  await write(page, "At nine");
  const deleteElsewhere = async (text: string) =>
    deleteOnOtherDevice(homeserver, ann, roomId, (await bo.waitFor(roomId, text)).id);
  // A draft that the edit pushes out of the box. It must be back once the edit has been dealt
  // with.
  await box.fill("half-written");
  await choose(page, "At nine", "Edit");
  await box.fill("At ten");
  await deleteElsewhere("At nine");
  await expect(page.locator(".composer .banner")).toContainText(DELETED);
  await expect(box).toHaveValue("At ten");
  await box.press("Enter");
  await expect(row(page, "At ten")).toBeVisible();
  // With its target gone, the text must go out without a relation; as a replacement it would refer
  // to a deleted message.
  expect((await bo.waitFor(roomId, "At ten")).content).not.toHaveProperty("m.relates_to");
  await expect(box).toHaveValue("half-written");

  // Without a line, they are on their way already.
  await page.context().setOffline(true);
  await expect(page.getByTestId("network-status")).toBeVisible();
  for (const text of ["At eleven", "At noon"]) {
    // "At " fits the one message in both rounds, which reads "At ten" at first and "At eleven"
    // after the first edit. Two edits of the same message are thus waiting.
    await choose(page, "At ", "Edit");
    await write(page, text);
  }
  await deleteElsewhere("At ten");
  await page.context().setOffline(false);
  // Only the newest words come back, since "At noon" replaced "At eleven". They go on a line below
  // the draft, because overwriting it would lose what Ann had written.
  await expect(box).toHaveValue("half-written\nAt noon");
  await expect(page.locator(".composer .banner")).toContainText(DELETED);
  await expect(row(page, "At ")).toBeHidden();
  // Both messages are deleted and neither edit has gone out, so Bo has no text left. The check
  // after it makes sure that nothing waits to be sent either.
  expect(await bo.texts(roomId)).toEqual([]);
  expect(await unsentCount(page)).toBe(0);
});

test("late words for a deleted reply come back to its thread; an edit on a good line waits for no question", async ({
  person,
  peer,
  room,
  front,
  homeserver,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  await page.getByTestId(`room-${roomId}`).click();
  await bo.say(roomId, "Ahoy");
  // Locators are resolved on each use. Until the thread is open, both mean the same box, so the
  // test waits for two boxes before it writes.
  const [chatBox, threadBox] = [page.getByTestId("input-message").first(), page.getByTestId("input-message").last()];
  await choose(page, "Ahoy", "Reply in thread");
  await expect(page.getByTestId("input-message")).toHaveCount(2);
  await write(page, "At nine");
  const { id } = await bo.waitFor(roomId, "At nine");
  await choose(page, "At nine", "Edit");
  await write(page, "At ten");
  await bo.waitFor(roomId, "* At ten");
  // While the connection is good, the edit must go out without first asking the server whether the
  // message still exists.
  expect(front.requests.filter(({ path }) => path.includes(`/event/${encodeURIComponent(id)}`))).toEqual([]);

  await page.context().setOffline(true);
  await expect(page.getByTestId("network-status")).toBeVisible();
  await choose(page, "At ten", "Edit");
  await write(page, "At noon");
  await expect(row(page, "At noon")).toContainText("(edit not sent yet)");
  // Fills and focuses the other box, so that the checks below notice if the returning words land
  // in the chat or take the focus away.
  await chatBox.fill("Meanwhile here");
  await deleteOnOtherDevice(homeserver, ann, roomId, id);
  await page.context().setOffline(false);
  await expect(threadBox).toHaveValue("At noon");
  await expect(page.locator(".threads .banner")).toContainText(DELETED);
  await expect(chatBox).toHaveValue("Meanwhile here");
  await expect(chatBox).toBeFocused();
  await threadBox.press("Enter");
  // Sent again, the words are a new message in the thread; the relation is that of a thread and
  // not of an edit.
  expect((await bo.waitFor(roomId, "At noon")).content["m.relates_to"]).toMatchObject({ rel_type: "m.thread" });
  await expect(page.locator(".banner")).toHaveCount(0);
});

test("an answer to a message that was deleted before it went out says nothing of it", async ({ chat, fault }) => {
  const { page, bo, roomId } = chat;
  // All sends are dropped, so the message and the answer to it both wait in Ann's client when she
  // deletes the first.
  const mend = fault((request) => (isSend(request) ? "drop" : undefined));
  await write(page, "The word is samphire");
  await choose(page, "samphire", "Reply");
  await write(page, "No, wait");
  await expect(row(page, "No, wait")).toBeVisible();
  await deleteRow(page, "samphire");
  mend();
  const { content } = await bo.waitFor(roomId, ({ content }) => content.body?.endsWith("No, wait"));
  expect(JSON.stringify(content)).not.toContain("samphire");
  // The deleted message never reached the room, so there is no event to point to. An answer to a
  // message that was deleted after sending keeps its pointer instead.
  expect(content).not.toHaveProperty("m.relates_to");
});
