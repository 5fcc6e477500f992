/*
 * Drives a browser through what a user meets when a Matrix room gives way to another, and checks
 * that drafts, waiting messages, folders and membership follow. The replacing is done over the
 * HTTP API, either by `replace` or by hand with a predecessor and an `m.room.tombstone`, so the
 * page learns of it only from the server. Most journeys then cross over with `goOn` and use
 * `onServer` to see which rooms the account is really in. The last journey replaces nothing: it
 * looks at which rooms are listed and who may write.
 */
import type { Page } from "@playwright/test";
import { type Account, callApi, makeAccount, makeRoom } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { choose, row, write } from "../sending/chatOfTwo.ts";
import { directChatFor, onServer, openChatWith, openSettings } from "./steps.ts";

/** As administrators do it, and as other apps do. Gives the new room's ID. */
async function replace(origin: string, { accessToken: token }: Account, roomId: string): Promise<string> {
  const body = { new_version: "11" };
  // The upgrade makes the new room and closes the old one with a tombstone. It brings no other
  // members along, so journeys that need them there invite them separately.
  const reply = await callApi<{ replacement_room: string }>(origin, `${roomPath(roomId)}/upgrade`, { token, body });
  return reply.replacement_room;
}

/**
 * Finds the entry in the chat list. The open conversation is found by `data-room-id` instead, so a
 * journey can tell a listed room from an opened one.
 */
const listed = (page: Page, roomId: string) => page.getByTestId(`room-${roomId}`);
/** On a phone, Enter begins a new line. */
async function send(page: Page, text: string): Promise<void> {
  // `fill` overwrites what the box holds, so a draft that was carried over isn't sent along with
  // the text.
  await page.getByTestId("input-message").fill(text);
  await page.getByTestId("button-send").click();
  // Holds the journey until the row is marked, so that a next step such as replacing the room
  // doesn't overtake a message still under way.
  await expect(row(page, text).getByLabel("Sent")).toBeVisible();
}
/**
 * The click waits for the button to appear, so this may be called right after the replacement,
 * before the page has heard of it.
 */
const goOn = (page: Page) => page.getByTestId("button-open-replacement").click();

test("a direct chat that was replaced goes on in the new one, with what waited for it and what was said before", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const before = await room([bo, ann], { direct: true });
  await listed(page, before).click();
  // Listening starts before the message is sent, or a quick receipt could pass unnoticed and the
  // wait below would never end.
  const read = page.waitForResponse(/\/(receipt|read_markers)/);
  await bo.say(before, "Before");
  await read;
  await expect(row(page, "Before")).toBeVisible();

  // Only the browser loses its connection: `callApi` runs in the test's own process and still
  // reaches the server. The page thus queues a message for a room that is replaced meanwhile, and
  // learns of both the replacement and the invitation when it comes back.
  await page.context().setOffline(true);
  await write(page, "From the tunnel");
  await page.getByTestId("input-message").fill("Half a thought");
  const now = await replace(front.origin, bo, before);
  await onServer(front.origin, bo).act(now, "invite", { user_id: ann.userId });
  await page.context().setOffline(false);
  await expect(page.getByTestId("replaced-chat-bar")).toContainText("This chat goes on in a new one.");
  await expect(page.getByTestId("input-message")).toBeHidden();
  await expect(page.getByTestId("button-voice-call")).toBeHidden();
  await goOn(page);
  await expect(page.locator(`[data-room-id="${now}"]`)).toBeVisible();
  await expect(listed(page, now)).toBeVisible();
  await expect(listed(page, before)).toBeHidden();
  await expect(page.getByTestId("input-message")).toHaveValue("Half a thought");
  // The queued message has to arrive in the new room, and the old one must hold nothing but
  // "Before", so it was neither lost nor sent twice.
  await bo.waitFor(now, "From the tunnel");
  expect(await bo.texts(before)).toEqual(["Before"]);

  await page.getByTestId("button-earlier-chat").click();
  await expect(row(page, "Before")).toBeVisible();
  // The search for the person must lead to the new room too. A further chat made here would also
  // break the count of two below, which stands for the old room and the new one.
  expect(await openChatWith(page, bo)).toBe(now);
  await expect(page.getByTestId("button-voice-call")).toBeVisible();
  expect(await onServer(front.origin, ann).rooms()).toHaveLength(2);
});

test("who wasn't invited into a group's new room is told so, and gets there once they are", async ({
  person,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann", { phone: true }), makeAccount(front.origin, "bo")]);
  const { page } = ann;
  const before = await room([bo, ann], { name: "Harbour" });
  const other = await room([bo, ann], { name: "Choir" });
  const anns = onServer(front.origin, ann);
  // The folder names the old room only. Its tab must later show the new room, and neither the old
  // one nor "Choir".
  await anns.setData("com.wyndlark.folders", { folders: [{ id: "work", name: "Work", rooms: [before] }] });
  await listed(page, before).click();
  await send(page, "Ahoy");
  await choose(page, "Ahoy", "Reply in thread");
  const thread = page.getByRole("region", { name: "Thread" });
  await thread.getByTestId("input-message").fill("Half a thought");
  await thread.getByTestId("button-thread-back").click();

  const now = await replace(front.origin, bo, before);
  // Nobody has invited ann yet, so this press has to end in an alert, with the old chat still open
  // for the steps that follow.
  await goOn(page);
  await expect(page.getByRole("alert")).toContainText(`Ask ${bo.username} to invite you.`);
  await choose(page, "Ahoy", "Forward");
  const chats = page.getByRole("dialog", { name: "Forward" });
  // Waiting for "Choir" first proves that the dialog has its list; otherwise the check that
  // "Harbour" is hidden could pass on an empty one.
  await expect(chats.getByRole("button", { name: "Choir" })).toBeVisible();
  await expect(chats.getByRole("button", { name: "Harbour" })).toBeHidden();
  await page.keyboard.press("Escape");

  await onServer(front.origin, bo).act(now, "invite", { user_id: ann.userId });
  await goOn(page);
  await expect(page.locator(`[data-room-id="${now}"]`)).toBeVisible();
  // The draft was written in a thread whose first message belongs to the old room, so it turns up
  // in the main box of the new one.
  await expect(page.getByTestId("input-message")).toHaveValue("Half a thought");
  await send(page, "Here we are");
  await page.getByTestId("button-back").click();
  await page.getByRole("tab", { name: "Work" }).click();
  await expect(listed(page, now)).toBeVisible();
  await expect(listed(page, before)).toBeHidden();
  await expect(listed(page, other)).toBeHidden();

  await (await openSettings(page, now)).getByRole("button", { name: "Leave Room" }).click();
  // Without `exact`, the name would also match "Leave Room", as names are matched by substring.
  await page.getByRole("button", { name: "Leave", exact: true }).click();
  // Leaving the new room must take the account out of the old one as well. That may take a moment,
  // hence the poll.
  await expect.poll(anns.rooms).toEqual([other]);
});

test("the first word in a chat that the user's other app has replaced invites the other side into it", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const before = await room([ann, bo], { direct: true });
  await expect(listed(ann.page, before)).toBeVisible();
  const now = await replace(front.origin, ann, before);
  await listed(ann.page, now).click();
  await expect(listed(ann.page, before)).toBeHidden();
  await send(ann.page, "Come over");
  // Nothing in this journey invites bo, so the invitation has to come from ann's page when it
  // sends the first message.
  await bo.join(now);
  await bo.waitFor(now, "Come over");
});

test("one press leads through all rooms that have replaced a chat, and who leaves the last elsewhere is out of them all", async ({
  person,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), makeAccount(front.origin, "bo")]);
  const first = await room([bo, ann], { name: "Harbour" });
  await listed(ann.page, first).click();
  let last = first;
  // Each round replaces the room made by the one before: first → second → third. The single press
  // below has to end in the third, and one entry must remain in the list for all three.
  for (const _ of [1, 2]) {
    last = await replace(front.origin, bo, last);
    await onServer(front.origin, bo).act(last, "invite", { user_id: ann.userId });
  }
  await goOn(ann.page);
  await expect(ann.page.locator(`[data-room-id="${last}"]`)).toBeVisible();
  await send(ann.page, "Here we are");
  await expect(ann.page.getByTestId(/^room-!/)).toHaveCount(1);

  const anns = onServer(front.origin, ann);
  // Left through the API, as from another device. The page has to notice and leave the two earlier
  // rooms itself.
  await anns.act(last, "leave");
  await expect.poll(anns.rooms).toEqual([]);
});

test("what is half written for an encrypted chat waits in sight when it goes on in clear, and goes along when told to", async ({
  person,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), makeAccount(front.origin, "bo")]);
  const { page } = ann;
  const before = await room([bo, ann], { name: "Harbour" });
  await listed(page, before).click();
  await page.getByTestId("input-message").fill("Half a thought");
  // Made by hand because `replace` has no say in the new room's encryption. The predecessor here
  // and the tombstone below link the two rooms in both directions; the tombstone comes second, as
  // it needs the new room's ID.
  const now = await room([bo, ann], {
    name: "Harbour",
    encrypted: false,
    create: { creation_content: { predecessor: { room_id: before } } },
  });
  await onServer(front.origin, bo).setState(before, "m.room.tombstone", "", { replacement_room: now });
  await expect(page.getByTestId("left-in-box")).toContainText("Half a thought");
  await goOn(page);
  // The draft was meant for an encrypted room, so it must not slip into an unencrypted one
  // unasked. Until it is taken along, the old chat stays listed.
  await expect(page.getByTestId("input-message")).toHaveValue("");
  await listed(page, before).click();
  await page.getByTestId("button-take-along").click();
  await expect(page.getByTestId("input-message")).toHaveValue("Half a thought");
  await expect(listed(page, before)).toBeHidden();
});

test("who has another chat with the same person still gets into the new one, and keeps what was said before", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const before = await room([bo, ann], { direct: true });
  await bo.say(before, "Ahoy");
  const other = await room([bo, ann], { direct: true });
  await listed(ann.page, before).click();
  const creation_content = { predecessor: { room_id: before } };
  // The spread is shallow: this `creation_content` takes the place of the whole one from
  // `directChatFor`, including its `tamsel_pending_invitee`.
  const now = await makeRoom(front.origin, bo, { ...directChatFor(ann), creation_content });
  await onServer(front.origin, bo).setState(before, "m.room.tombstone", "", { replacement_room: now });
  await goOn(ann.page);
  await expect(ann.page.locator(`[data-room-id="${now}"]`)).toBeVisible();
  await ann.page.getByTestId("button-earlier-chat").click();
  await expect(row(ann.page, "Ahoy")).toBeVisible();
  expect((await onServer(front.origin, ann).rooms()).toSorted()).toEqual([before, other, now].toSorted());
});

test("a space is no chat, and where only some may write, a line stands in place of the box", async ({
  person,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), makeAccount(front.origin, "bo")]);
  const { page } = ann;
  const space = await makeRoom(front.origin, ann, { name: "Port", creation_content: { type: "m.space" } });
  // Members have power level 0 unless told otherwise, so a default of 50 for sending events shuts
  // ann out.
  const news = await room([bo, ann], {
    name: "News",
    create: { power_level_content_override: { events_default: 50 } },
  });
  await listed(page, news).click();
  await expect(page.getByTestId("closed-chat-bar")).toHaveText("Only some members can write here.");
  await expect(page.getByTestId("input-message")).toBeHidden();
  await expect(listed(page, space)).toBeHidden();
  const levels = await onServer(front.origin, bo).state(news, "m.room.power_levels");
  // Setting state replaces the whole content, so the present levels are read and spread first.
  // With `events_default` alone, bo's own level would be gone.
  await onServer(front.origin, bo).setState(news, "m.room.power_levels", "", { ...levels, events_default: 0 });
  await send(page, "Now I may");
});
