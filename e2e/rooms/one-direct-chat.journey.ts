/*
 * Checks that two people end up in one direct chat, whatever crosses on the way: repeated clicks,
 * invitations in both directions, a lost connection, a second device. It also covers the rooms
 * that must not be taken for that chat, such as groups, rooms of strangers and chats in clear. The
 * helpers open, write and accept through the page, and hold requests of two pages back so that
 * they truly overlap. What an account has joined and which rooms its m.direct lists are then read
 * from the server.
 */
import type { Page } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { callApi, makeAccount, makeRoom } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import type { Person } from "../harness/person.ts";
import { roomPath } from "../harness/room.ts";
import { chooseAction } from "../list/chatList.ts";
import { attach, textFile } from "../sending/chatOfTwo.ts";
import { directChatFor, onServer, openChatWith, openRoomId, search } from "./steps.ts";

/** Lets a request of each page go only when all of them have sent it, and the answers only when all are through. */
async function meetAt(pages: Page[], address: string): Promise<void> {
  // The first gathering keeps any request from reaching the server before all pages have sent
  // theirs, so that no page can react to what another has done. The second keeps the answers back
  // until the server has handled all of them. Each page has to send one matching request: a second
  // one from the same page would be counted as another page's.
  const [sent, through] = [gathering(pages.length), gathering(pages.length)];
  for (const page of pages) {
    await page.route(address, async (route) => {
      await sent();
      const response = await route.fetch();
      await through();
      await route.fulfill({ response });
    });
  }
}

/** Each call waits for the last of so many. */
function gathering(size: number): () => Promise<void> {
  // With a size of 2, the first call leaves 1 and waits, the second reaches 0 and releases both.
  // Later calls go below 0 and get the promise that is already resolved, so nothing is held up any
  // more.
  let missing = size;
  const { promise: complete, resolve } = Promise.withResolvers<void>();
  return () => {
    missing -= 1;
    if (missing === 0) resolve();
    return complete;
  };
}

/**
 * Matrix room ids begin with an exclamation mark, which keeps other test ids that start with
 * "room-" out of the count.
 */
const chatsOf = (page: Page) => page.getByTestId("chat-list").locator('[data-testid^="room-!"]');

/**
 * Waits only until the message shows, not until it is sent. That is why it also works while the
 * page is offline.
 */
async function say(page: Page, text: string): Promise<void> {
  await page.getByTestId("input-message").fill(text);
  await page.getByTestId("input-message").press("Enter");
  await expect(page.getByTestId("message-bubble").filter({ hasText: text })).toBeVisible();
}

/** Accepts the one invitation that waits, and gives the chat that it leads to. */
async function acceptOnly(page: Page): Promise<string> {
  await page.getByTestId("icon-nav-contacts").click();
  await page.getByTestId("invitations-entry").click();
  // Playwright refuses to click when several elements match, so this fails if more than one
  // invitation can be accepted.
  await page.getByRole("button", { name: "Accept" }).click();
  await page.getByRole("button", { name: "Open chat" }).click();
  return await openRoomId(page);
}

test("two people have one direct chat, however often they open it, and both accounts list it", async ({
  person,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), person("bo", { phone: true })]);
  const [anns, bos] = [onServer(front.origin, ann), onServer(front.origin, bo)];

  // The first attempt has to fail, so that the next steps can check that it leaves neither a
  // contact nor an invitation behind.
  const undo = front.intercept(({ path }) => (path.endsWith("/createRoom") ? { status: 500 } : undefined));
  try {
    await (await search(ann.page, bo.userId)).getByRole("button").click();
    await expect(ann.page.getByRole("alert")).toContainText("Couldn’t open this conversation");
  } finally {
    undo();
  }
  await ann.page.getByTestId("icon-nav-contacts").click();
  await expect(ann.page.getByText("Add your first contact")).toBeVisible();
  await expect(ann.page.getByTestId("invitations-entry")).toBeHidden();
  await ann.page.getByTestId("icon-nav-chats").click();

  const roomId = await openChatWith(ann.page, bo);
  // Bo hasn't answered yet, but opening the chat a second time already leads to the same room.
  expect(await openChatWith(ann.page, bo)).toBe(roomId);
  await expect(ann.page.getByTestId("conversation")).toContainText(`Say hello to ${bo.username}.`);
  await expect(ann.page.getByTestId("chat-member-count")).toBeHidden();
  expect(await anns.state(roomId, "m.room.encryption")).toBeDefined();
  await ann.page.getByTestId("icon-nav-contacts").click();
  await ann.page.getByTestId("invitations-entry").click();
  await expect(ann.page.getByText("Sent · 1")).toBeVisible();

  await expect(bo.page.getByTestId("badge-contacts-invites")).toHaveText("1");
  // This page was opened as a phone, hence the bar at the bottom where ann's page has its icons.
  await bo.page.getByTestId("bottom-nav-contacts").click();
  await bo.page.getByTestId("invitations-entry").click();
  await expect(bo.page.getByText(`Wants to chat · @${ann.username}`)).toBeVisible();
  await expectAccessible(bo.page);
  await bo.page.getByRole("button", { name: "Accept" }).click();
  await bo.page.getByRole("button", { name: "Open chat" }).click();
  expect(await openRoomId(bo.page)).toBe(roomId);

  await expect(ann.page.getByText("No invitations")).toBeVisible();
  // Account data belongs to one account alone, so each side has to file the room under the other's
  // id. Ann's entry is checked as well as bo's, for a chat known to one side only would be made
  // anew by the other.
  await expect.poll(() => anns.data("m.direct")).toEqual({ [bo.userId]: [roomId] });
  expect(await bos.data("m.direct")).toEqual({ [ann.userId]: [roomId] });

  // With bo gone, the room is empty but still ann's chat with him. Opening it must invite him
  // again instead of making a second room, which the membership and the room list below confirm.
  await bos.act(roomId, "leave");
  await ann.page.getByTestId("icon-nav-chats").click();
  await expect(ann.page.getByTestId(`room-${roomId}`)).toContainText("Empty room");
  expect(await openChatWith(ann.page, bo)).toBe(roomId);
  expect(await anns.state(roomId, "m.room.member", bo.userId)).toMatchObject({ membership: "invite" });
  expect(await anns.rooms()).toEqual([roomId]);
});

test("a stranger's room and a group of two don't pass as the chat with somebody", async ({ person, room, front }) => {
  const [ann, bo, mo] = await Promise.all([
    person("ann"),
    makeAccount(front.origin, "bo"),
    makeAccount(front.origin, "mo"),
  ]);
  const anns = onServer(front.origin, ann);
  // Has the right two people in it, but nothing marks it as direct.
  const group = await room([ann, bo]);
  // Uses the options of a direct chat and names bo too, although it was made by mo and isn't
  // flagged as direct. Ann joins it herself, so that it stands among her rooms when she looks for
  // bo.
  const trap = await makeRoom(front.origin, mo, { ...directChatFor(ann, bo), is_direct: false });
  await anns.act(trap, "join");
  await expect(ann.page.getByTestId(`room-${trap}`)).toBeVisible();

  const chat = await openChatWith(ann.page, bo);
  expect([group, trap]).not.toContain(chat);

  // A contact's group is joined in the same pass that tidies duplicates away.
  const contactsChat = await room([mo, ann], { direct: true });
  // With the page closed, the invitation can't be handled on its own. It comes with the first sync
  // after loading, together with all the rooms that are already there.
  await ann.page.goto("about:blank");
  const sign = await makeRoom(front.origin, mo, { name: "Sign", invite: [ann.userId] });
  await ann.page.goto("/chats");
  await expect(ann.page.getByTestId(`room-${sign}`)).toBeVisible();
  // All five are still joined, so none was left as a supposed duplicate of another.
  expect((await anns.rooms()).toSorted()).toEqual([group, trap, chat, contactsChat, sign].toSorted());
});

test("before the first sync, an existing chat is waited for instead of made again", async ({ person, room, front }) => {
  const [ann, bo] = await Promise.all([person("ann"), makeAccount(front.origin, "bo")]);
  // The room is made while no page is open, and the syncs are held back afterwards, so the new
  // page has no way to know about it.
  await ann.page.goto("about:blank");
  const roomId = await room([ann, bo], { direct: true });
  const { promise: released, resolve: release } = Promise.withResolvers<void>();
  await ann.page.route("**/sync?*", (route) => released.then(() => route.continue()));
  await ann.page.goto("/chats");

  const found = (await search(ann.page, bo.userId)).getByRole("button");
  await found.click();
  // The disabled button shows that the click is waiting for the sync. If a room were made at this
  // point, the id below would be a different one.
  await expect(found).toBeDisabled();
  release();
  expect(await openRoomId(ann.page)).toBe(roomId);
});

test("invitations answered at once are all filed, and what was written in an own chat that crossed one goes along", async ({
  person,
  front,
}) => {
  const [ann, bo, cy, di] = await Promise.all([
    person("ann"),
    makeAccount(front.origin, "bo"),
    makeAccount(front.origin, "cy"),
    makeAccount(front.origin, "di"),
  ]);
  const anns = onServer(front.origin, ann);
  await openChatWith(ann.page, bo);
  // Three kinds of things to carry over: a message already in the chat, an unsent draft and an
  // attachment that still waits.
  await say(ann.page, "Are you there?");
  await ann.page.getByTestId("input-message").fill("I'm at the pier");
  await attach(ann.page, textFile("pier.txt"));
  // The third room, from di, needs no name here, as its invitation is declined.
  const [withBo, withCy] = await Promise.all(
    [bo, cy, di].map((from) => makeRoom(front.origin, from, directChatFor(ann))),
  );
  await ann.page.goto("/invitations");
  await expect(ann.page.getByTestId("badge-incoming-invites")).toHaveText("3");
  const from = ({ username }: typeof bo) => ann.page.getByTestId("incoming-invite").filter({ hasText: username });
  await from(di).getByRole("button", { name: "Decline" }).click();
  // Clicks inside the page in one go, because separate Playwright clicks would leave time for the
  // first answer to come in. Di's invitation is skipped by its user name, since it may still be on
  // the page while the decline is under way.
  await ann.page.getByRole("button", { name: "Accept", disabled: false }).evaluateAll((buttons: HTMLElement[]) => {
    for (const button of buttons.filter((button) => !button.parentElement?.textContent.includes("@di-")))
      button.click();
  });

  await expect(ann.page.getByRole("button", { name: "Open chat" })).toHaveCount(2);
  await expect(ann.page.getByText("For you · 0")).toBeVisible();
  await expect(ann.page.getByText("Sent ·")).toBeHidden();
  // Both answers change the same m.direct entry. If each wrote it from what it had read before,
  // one would be lost. Ann's own room with bo is gone from it, replaced by the one from his
  // invitation.
  expect(await anns.data("m.direct")).toEqual({ [bo.userId]: [withBo], [cy.userId]: [withCy] });
  // Ann's own chat with bo has been left, now that its contents have moved.
  expect((await anns.rooms()).toSorted()).toEqual([withBo, withCy].toSorted());
  await ann.page.getByRole("button", { name: "Open chat" }).first().click();
  await ann.page.getByTestId(`room-${withBo}`).click();
  await expect(ann.page.getByTestId("message-bubble")).toContainText("Are you there?");
  await expect(ann.page.getByTestId("input-message")).toHaveValue("I'm at the pier");
  await expect(ann.page.getByTestId("waiting-attachment")).toHaveAttribute("data-name", "pier.txt");
});

test("what was written without a line for a chat that another device has left goes into the one that took its place", async ({
  person,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), makeAccount(front.origin, "bo")]);
  const anns = onServer(front.origin, ann);
  const own = await openChatWith(ann.page, bo);
  // From here on the message can't leave the page, and the page hears nothing of what happens on
  // the server.
  await ann.page.context().setOffline(true);
  await say(ann.page, "From the tunnel");
  const bos = await makeRoom(front.origin, bo, directChatFor(ann));
  // These two calls play the other device: they use ann's account past the offline page, taking
  // bo's room and leaving her own.
  await anns.act(bos, "join");
  await anns.act(own, "leave");
  await ann.page.context().setOffline(false);
  await expect(ann.page.getByTestId(`room-${bos}`)).toContainText("From the tunnel");
  await ann.page.getByTestId(`room-${bos}`).click();
  // The label shows that the message was really sent in the new room, and not just listed there.
  await expect(ann.page.getByTestId("message-bubble").getByLabel("Sent")).toBeVisible();
});

test("what was written into an encrypted chat doesn't go on in one in clear", async ({ person, front }) => {
  const [ann, bo] = await Promise.all([person("ann"), makeAccount(front.origin, "bo")]);
  const anns = onServer(front.origin, ann);
  const own = await openChatWith(ann.page, bo);
  await say(ann.page, "The code is 4711");
  // The empty initial_state replaces the one from directChatFor, so this room starts without
  // encryption.
  const clear = await makeRoom(front.origin, bo, { ...directChatFor(ann), initial_state: [] });
  expect(await acceptOnly(ann.page)).toBe(clear);
  // The message stays where it was written. Sending it again in the other room would put an
  // encrypted text in clear.
  await expect(ann.page.getByTestId(`room-${own}`)).toContainText("The code is 4711");
  await expect(ann.page.getByTestId(`room-${clear}`)).toContainText("No messages yet");
  // Both rooms are kept, for leaving the encrypted one would lose the message.
  expect((await anns.rooms()).toSorted()).toEqual([own, clear].toSorted());
});

test("somebody who also has a chat in clear with the user is written to in the encrypted one", async ({
  person,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), makeAccount(front.origin, "bo")]);
  const own = await openChatWith(ann.page, bo);
  // Unlike in the test before, bo is in the encrypted chat as well, so it is a working chat for
  // both of them.
  await onServer(front.origin, bo).act(own, "join");
  const clear = await makeRoom(front.origin, bo, { ...directChatFor(ann), initial_state: [] });
  await callApi(front.origin, `${roomPath(clear)}/send/m.room.message/1`, {
    method: "PUT",
    token: bo.accessToken,
    body: { msgtype: "m.text", body: "Let's go on here" },
  });
  // The accepted room is the one in clear, but the page leads to the encrypted one. Bo's message
  // in clear stays readable in its own room.
  expect(await acceptOnly(ann.page)).toBe(own);
  await expect(ann.page.getByTestId(`room-${clear}`)).toContainText("Let's go on here");
  expect(await openChatWith(ann.page, bo)).toBe(own);
});

test("what was written for one person isn't sent on to a chat of several", async ({ person, front }) => {
  const [ann, bo, carl] = await Promise.all([
    person("ann"),
    makeAccount(front.origin, "bo"),
    makeAccount(front.origin, "carl"),
  ]);
  const own = await openChatWith(ann.page, bo);
  await say(ann.page, "Carl gets on my nerves");
  // As another app makes it.
  const invite = [ann.userId, carl.userId];
  // The later keys win over those from directChatFor: carl is invited too, and the creation
  // content is emptied.
  const group = await makeRoom(front.origin, bo, { ...directChatFor(ann), invite, creation_content: {} });
  // Accepting leads to the room of three itself, but what ann wrote about carl must not follow her
  // there.
  expect(await acceptOnly(ann.page)).toBe(group);
  await expect(ann.page.getByTestId(`room-${group}`)).toContainText("No messages yet");
  // The room of three hasn't taken the place of the chat with bo, which still opens with its
  // message.
  expect(await openChatWith(ann.page, bo)).toBe(own);
  await expect(ann.page.getByTestId("message-bubble")).toContainText("Carl gets on my nerves");
});

test("a chat of several that another app calls direct is joined, and is nobody's own chat", async ({
  person,
  front,
  room,
}) => {
  const [ann, bo, carl, di] = await Promise.all([
    person("ann"),
    makeAccount(front.origin, "bo"),
    makeAccount(front.origin, "carl"),
    makeAccount(front.origin, "di"),
  ]);
  const groupOf = (creator: typeof bo) =>
    makeRoom(front.origin, creator, {
      ...directChatFor(ann),
      invite: [ann.userId, carl.userId],
      creation_content: {},
    });
  const withBo = await room([ann, bo], { direct: true });
  // The page has to know the real chat with bo before the group arrives, or there would be nothing
  // to confuse it with.
  await expect(ann.page.getByTestId(`room-${withBo}`)).toBeVisible();
  const bos = await groupOf(bo);
  // Leads to the group and not to the existing chat, although bo made both the invitation and that
  // chat's other half.
  expect(await acceptOnly(ann.page)).toBe(bos);

  const dis = await groupOf(di);
  await ann.page.goto("/invitations");
  await expect(ann.page.getByTestId("incoming-invite")).toContainText(di.username);
  await ann.page.getByTestId("icon-nav-chats").click();
  // The invitation to di's group is still open here. It mustn't count as a chat with di, so a new
  // room is made.
  const withDi = await openChatWith(ann.page, di);
  // No step accepts di's group, yet it is among the joined rooms: with the new chat di is a
  // contact, and a contact's group is joined without asking.
  expect((await onServer(front.origin, ann).rooms()).toSorted()).toEqual([withBo, bos, dis, withDi].toSorted());
  expect([bos, dis]).not.toContain(withDi);
});

/** Each opens a chat for the other in the same moment. */
async function openEachOther(ann: Person, bo: Person): Promise<void> {
  await meetAt([ann.page, bo.page], "**/createRoom");
  const made = await Promise.all([openChatWith(ann.page, bo), openChatWith(bo.page, ann)]);
  // Two different ids prove that the requests really crossed. With a single room the tests that
  // build on this would have nothing to sort out.
  expect(new Set(made).size).toBe(2);
}

/** Gives the chat that both are led to. */
async function acceptEachOther(pages: Page[]): Promise<string | undefined> {
  // Both joins are under way before either page learns of the other's, so each has to settle on a
  // room by itself, and both must settle on the same one.
  await meetAt(pages, "**/join/*");
  const [chat, same] = await Promise.all(pages.map(acceptOnly));
  expect(same).toBe(chat);
  return chat;
}

test("two who have written to each other before they accept at the same moment go on in one chat", async ({
  person,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  await openEachOther(ann, bo);
  // Each writes into the room that they made, so now both rooms hold something that must not get
  // lost.
  for (const { page, username } of [ann, bo]) await say(page, `Ahoy from ${username}`);
  const chat = await acceptEachOther([ann.page, bo.page]);
  for (const [one, other] of [
    [ann, bo],
    [bo, ann],
  ] as const) {
    // Both rooms stay filed, since both contain messages. The path is an array because a user id
    // can contain dots, at which a string path would be split.
    await expect.poll(() => onServer(front.origin, one).data("m.direct")).toHaveProperty([other.userId, "length"], 2);
    expect(await openChatWith(one.page, other)).toBe(chat);
    for (const { username } of [ann, bo]) {
      // Only one room is used from now on, but the text in the other can still be found in the
      // list.
      await expect(chatsOf(one.page).filter({ hasText: `Ahoy from ${username}` })).toBeVisible();
    }
  }
});

test("two who open each other and accept at the same moment come into the same chat", async ({ person, front }) => {
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const pages = [ann.page, bo.page];
  await openEachOther(ann, bo);
  const chat = await acceptEachOther(pages);
  // Written only after accepting, so unlike in the test before, one of the two rooms stays without
  // a word.
  for (const { page, username } of [ann, bo]) await say(page, `Ahoy from ${username}`);
  for (const page of pages) {
    for (const { username } of [ann, bo]) {
      await expect(page.getByTestId("message-bubble").filter({ hasText: `Ahoy from ${username}` })).toBeVisible();
    }
    // The silent room isn't listed, as there is nothing in it to read.
    await expect(chatsOf(page)).toHaveCount(1);
  }

  // The other one, in which nobody has said a word, doesn't come up in its place.
  await chooseAction(ann.page, chat ?? "", "Delete chat");
  const question = ann.page.getByRole("dialog", { name: "Delete chat" });
  await question.getByRole("button", { name: "Leave and delete" }).click();
  await expect(question).toBeHidden();
  await expect(chatsOf(ann.page)).toHaveCount(0);
  // An empty list on the server shows that the silent room has been left too, and isn't merely
  // hidden from the page.
  expect(await onServer(front.origin, ann).rooms()).toEqual([]);
});

test("a 404 means that an invitation is gone only when the join didn't go through", async ({ person, front }) => {
  const [ann, bo] = await Promise.all([person("ann"), makeAccount(front.origin, "bo")]);
  const gone = await makeRoom(front.origin, bo, { name: "Gone", invite: [ann.userId] });
  const there = await makeRoom(front.origin, bo, { name: "There", invite: [ann.userId] });
  await ann.page.route("**/v3/join/*", async (route) => {
    // Both joins get the same 404, but only the one for "There" is passed on first and takes
    // effect. The address is decoded because a room id contains characters that may be escaped in
    // it.
    if (!decodeURIComponent(route.request().url()).includes(gone)) await route.fetch();
    await route.fulfill({ status: 404, json: { errcode: "M_NOT_FOUND", error: "Not found" } });
  });
  await ann.page.getByTestId("icon-nav-contacts").click();
  await ann.page.getByTestId("invitations-entry").click();
  // So soon after the first, a click in its place would count as the end of a double click.
  const join = (name: string) =>
    ann.page
      .getByTestId("incoming-invite")
      .filter({ hasText: name })
      .getByRole("button", { name: "Join" })
      .press("Enter");

  await join("Gone");
  await expect(ann.page.getByRole("alert")).toHaveText("This invitation is no longer available.");
  await join("There");
  // The answer was no different from the one for "Gone", so the page has to find out for itself
  // that ann is in the room by now.
  await expect(ann.page.getByRole("button", { name: "Open chat" })).toBeVisible();
  await expect(ann.page.getByTestId("incoming-invite")).toHaveCount(0);
  expect(await onServer(front.origin, ann).rooms()).toEqual([there]);
});
