/*
 * Drives the app in a browser to make groups, pick their people and run them, and to see what is
 * left after a broken line. A test first sets up accounts and rooms, then clicks through the
 * pages, and where the outcome is stored on the server it is read back through onServer or
 * callApi, so that the page and the server are checked apart. The steps of a test depend on their
 * order: open dialogs, unsaved drafts and settings panels carry over from one step to the next.
 */
import { expectAccessible } from "../harness/accessible.ts";
import { callApi, makeAccount } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { repeatNext } from "../harness/repeatNext.ts";
import { roomPath } from "../harness/room.ts";
import { onServer, openRoomId, openSettings } from "./steps.ts";

const PHOTO = {
  name: "dot.png",
  mimeType: "image/png",
  buffer: Buffer.from(
    "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==",
    "base64",
  ),
};

test("the new-chat dialog opens a contact's chat, or makes an encrypted group", async ({ person, room, front }) => {
  const [ann, bo] = await Promise.all([person("ann"), makeAccount(front.origin, "bo")]);
  const { page } = ann;
  const anns = onServer(front.origin, ann);
  // The last part of the test must lead back to this very room instead of making another.
  const chat = await room([ann, bo], { direct: true });
  const press = (name: string) => page.getByRole("dialog").getByRole("button", { name }).click();
  // Ends at the step after Next, with bo picked. It starts from the button on the page, so no
  // dialog may be open when it is called. The focus check runs at each call, which means that a
  // reopened dialog has to put the cursor into the search field again.
  async function pickBo(): Promise<void> {
    await page.getByTestId("button-new-chat").click();
    await page.getByTestId("menu-new-chat").click();
    await expect(page.getByRole("textbox", { name: "Search contacts" })).toBeFocused();
    await page.getByTestId(`select-person-${bo.userId}`).click();
    await press("Next");
  }

  await page.getByTestId("button-new-chat").click();
  await page.getByTestId("menu-new-chat").click();
  // Closing with the keyboard has to give the focus back to the button that started it, or a
  // keyboard user would lose their place.
  await page.getByRole("textbox", { name: "Search contacts" }).press("Escape");
  await expect(page.getByTestId("button-new-chat")).toBeFocused();

  await pickBo();
  await press("Create a group instead");
  // Three spaces don't count as a name. The next name has a space on either side and is stored as
  // "Harbour", as the m.room.name check below shows.
  await page.getByLabel("Group name").fill("   ");
  await expect(page.getByRole("button", { name: "Create group" })).toBeDisabled();
  await page.getByLabel("Group name").fill(" Harbour ");
  await page.getByLabel("Description").fill("Boats");
  await page.getByRole("dialog").locator("input[type=file]").setInputFiles(PHOTO);
  // An image that fails to load has a natural width of 0, so 1 shows that the browser could really
  // decode the picked file.
  await expect(page.getByAltText("Group photo")).toHaveJSProperty("naturalWidth", 1);
  await expectAccessible(page);
  await press("Create group");
  // Nothing clicks the new group: the page has to open it by itself once it is made.
  const group = await openRoomId(page);
  expect(await anns.state(group, "m.room.name")).toEqual({ name: "Harbour" });
  expect(await anns.state(group, "m.room.topic")).toMatchObject({ topic: "Boats" });
  expect(await anns.state(group, "m.room.avatar")).toEqual({ url: expect.stringMatching(/^mxc:/) });
  expect(await anns.state(group, "m.room.encryption")).toBeDefined();
  // The account bo has no page here that could accept, so the membership stays at "invite".
  expect(await anns.state(group, "m.room.member", bo.userId)).toMatchObject({ membership: "invite" });

  await pickBo();
  await press("Create a group instead");
  await page.getByLabel("Group name").fill("Not used");
  // Skipping drops the name that was typed just before. The title is then put together from the
  // people in the room.
  await press("Skip for now");
  await expect(page.getByTestId("chat-title")).toHaveText(`${bo.username}, You`);

  await pickBo();
  await press("Go to chat with");
  // Right after the click the page may still have the unnamed group open, so a single read could
  // give that id. Polling waits for the move to the older chat.
  await expect.poll(() => openRoomId(page)).toBe(chat);
});

test("whoever is picked for a group stays in their place while others write", async ({ person, peer, room, front }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const group = await room([ann], { name: "Harbour" });
  const chat = await room([ann, bo], { direct: true });
  // Made one after another, so that bo's chat is the oldest of the direct ones and bo doesn't
  // stand on top of the list.
  for (const name of ["cy", "dan", "eva", "finn"])
    await room([ann, await makeAccount(front.origin, name)], { direct: true });
  const people = page.getByRole("dialog").locator(".person-row");
  // Notes the order, lets bo write, and compares only when the message shows in the chat list.
  // Without that wait the comparison could run before the page has heard of the message, and would
  // pass for no reason. If bo were first already, a move to the top would change nothing, hence
  // the check on order[0].
  async function expectStill(greeting: string): Promise<void> {
    await expect(people.first()).toBeVisible();
    const order = await people.allTextContents();
    expect(order[0]).not.toContain(bo.username);
    await bo.say(chat, greeting);
    await expect(page.getByTestId(`room-${chat}`)).toContainText(greeting);
    expect(await people.allTextContents()).toEqual(order);
  }

  await page.getByTestId("button-new-chat").click();
  await page.getByTestId("menu-new-chat").click();
  await expectStill("Ahoy");
  await page.keyboard.press("Escape");
  // The latest contact is on top by now, and comes last after this one.
  await room([ann, await makeAccount(front.origin, "gus")], { direct: true });
  // The list for inviting into an existing group is held to the same rule as the one for a new
  // chat.
  const settings = await openSettings(page, group);
  await settings.getByRole("button", { name: "Invite" }).click();
  await expectStill("Ahoy again");
});

test("an admin runs a group; a plain member can't, and an equal admin can't be removed", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo, cy] = await Promise.all([person("ann"), peer("bo"), person("cy")]);
  const anns = onServer(front.origin, ann);
  const roomId = await room([bo, ann, cy], { name: "Harbour" });
  await expect.poll(() => bo.client.getRoom(roomId)?.getJoinedMemberCount()).toBe(3);
  // Matrix lets nobody grant more power than they hold, so bo has at least 100 as well. The
  // account cy is given none here and plays the plain member.
  await bo.client.setPowerLevel(roomId, ann.userId, 100);

  const members = await openSettings(cy.page, roomId);
  await expect(members.getByText("Members (3)")).toBeVisible();
  await expect(members.getByRole("button", { name: /^Edit/ })).toHaveCount(0);
  await members.getByRole("button", { name: "Admin settings" }).click();
  await expect(members.getByRole("switch")).toBeDisabled();
  // This panel stays open in cy's page until the rules are saved further down, where it has to
  // show the new text without being opened again.
  await members.getByRole("button", { name: "Rules for agents" }).click();

  const admins = await openSettings(ann.page, roomId);
  const press = (name: string) => admins.getByRole("button", { name }).click();
  await press("Edit room");
  await admins.getByLabel("Description").fill("Boats");
  // Ann has a draft of the description only. A new name from bo therefore just applies, while a
  // new description collides with the draft and blocks Save until she chooses. That the name is
  // still "Marina" after her save shows that the form doesn't write back the old one.
  await bo.client.setRoomName(roomId, "Marina");
  await expect(ann.page.getByTestId("chat-title")).toHaveText("Marina");
  await bo.client.setRoomTopic(roomId, "Ships");
  await expect(admins.getByTestId("saved-meanwhile")).toContainText("Ships");
  await expect(admins.getByRole("button", { name: "Save" })).toBeDisabled();
  await press("Keep mine");
  // The answer gets lost. What she has saved herself is no news to her.
  await ann.page.route(
    "**/state/m.room.topic**",
    async (route) => {
      // The request does reach the server, so the description is stored although the page is told
      // 502. With times set to 1, the second save gets its real answer.
      await route.fetch();
      await route.fulfill({ status: 502 });
    },
    { times: 1 },
  );
  await press("Save");
  await expect(admins.getByRole("alert")).toBeVisible();
  // This line in the chat shows that her own change has come back to the page. If it were taken
  // for somebody else's, Save would be blocked again in the next steps.
  await expect(ann.page.getByText("You changed the group description")).toBeVisible();
  await admins.getByLabel("Description").fill("Boats and ships");
  await press("Save");
  await expect(admins.getByText("Boats and ships")).toBeVisible();
  expect(await anns.state(roomId, "m.room.name")).toEqual({ name: "Marina" });
  await expectAccessible(ann.page);

  await press("Admin settings");
  await admins.getByRole("switch").click();
  await expect(admins.getByRole("switch")).not.toBeChecked();
  // With "joined", members can read only what was sent since they came in. The value is read once,
  // without polling, so it has to be stored by the time the switch shows as off.
  expect(await anns.state(roomId, "m.room.history_visibility")).toEqual({ history_visibility: "joined" });
  await press("Rules for agents");
  // A text of 4001 characters is too long to be saved.
  await admins.getByRole("textbox").fill("x".repeat(4001));
  await expect(admins.getByRole("button", { name: "Save" })).toBeDisabled();
  await admins.getByRole("textbox").fill("Be quick.");
  // Written with bo's token while ann has an unsaved draft, which brings about the same collision
  // as with the description. This time she takes the other text in place of her own.
  await callApi(front.origin, `${roomPath(roomId)}/state/com.wyndlark.room_rules/`, {
    method: "PUT",
    token: bo.accessToken,
    body: { version: 1, text: "Be kind." },
  });
  await expect(admins.getByTestId("saved-meanwhile")).toContainText("Be kind.");
  await expect(admins.getByRole("button", { name: "Save" })).toBeDisabled();
  await press("Use this text");
  await expect(admins.getByRole("textbox")).toHaveValue("Be kind.");
  // The spaces at both ends are trimmed, and the blank line between the two sentences becomes a
  // dot in the one-line summary.
  await admins.getByRole("textbox").fill(" Be brief.\n\nBe kind. ");
  await press("Save");
  await expect(admins.getByText("Be brief. · Be kind.")).toBeVisible();
  await expect(members.getByText("Be kind.")).toBeVisible();
  await expect(members.getByRole("textbox")).toHaveCount(0);
  await ann.page.keyboard.press("Escape");

  await press("Notifications");
  await admins.getByRole("radio", { name: "All messages" }).click();
  await expect(admins.getByRole("button", { name: "Notifications" })).toContainText("All messages");
  expect(await anns.data("im.wyndlark.all_chats")).toEqual({ rooms: [roomId] });

  // A right click opens the actions for a member. Bo's power equals hers, so removing isn't
  // offered; cy's is lower, so it is.
  await admins.getByTestId(`member-item-${bo.userId}`).click({ button: "right" });
  await expect(ann.page.getByRole("button", { name: "Remove from group" })).toBeHidden();
  await admins.getByTestId(`member-item-${cy.userId}`).click({ button: "right" });
  await ann.page.getByRole("button", { name: "Remove from group" }).click();
  // Names match by substring unless exact is set, and "Remove" is also part of "Remove from
  // group".
  await ann.page.getByRole("button", { name: "Remove", exact: true }).click();
  await expect(admins.getByText("Members (2)")).toBeVisible();
  await expect(cy.page.getByText("You were removed from this conversation")).toBeVisible();

  await bo.say(roomId, "Buy now");
  await expect(ann.page.getByTestId("conversation")).toContainText("Buy now");
  await press("Report group");
  await expect(ann.page.getByText("The last 10 messages of this chat go with your report")).toBeVisible();
  await ann.page.getByRole("radio", { name: "Something else" }).check();
  // Has to be set up before the click, or the request could be gone by the time anyone waits for
  // it.
  const report = ann.page.waitForRequest(/\/report$/);
  await ann.page.getByRole("button", { name: "Report", exact: true }).click();
  // The reason holds the chosen label, a blank line and then the messages. As the dot doesn't
  // match a line break and the pattern ends after "Buy now", that must be the only message line:
  // the renames and the removal don't count as messages.
  expect((await report).postDataJSON().reason).toMatch(/^Something else\n\nRecent messages:\n.+: Buy now$/);
  await expect(admins.getByRole("status")).toHaveText("Reported.");
});

test("a line that breaks while a group is made leaves no second one", async ({ person, room, front }) => {
  const [ann, bo] = await Promise.all([person("ann"), makeAccount(front.origin, "bo")]);
  const { page } = ann;
  const chat = await room([ann, bo], { direct: true });
  await page.getByTestId("button-new-chat").click();
  await page.getByTestId("menu-new-chat").click();
  await page.getByTestId(`select-person-${bo.userId}`).click();
  await page.getByRole("button", { name: "Next" }).click();
  await page.getByRole("button", { name: "Create a group instead" }).click();
  await page.getByLabel("Group name").fill("Harbour");

  // Counts what has passed through the front so far. The number from before the click is taken off
  // below, because setting up may have made rooms this way too.
  const makings = () => front.requests.filter(({ method, path }) => method === "POST" && path.endsWith("/createRoom"));
  const earlier = makings().length;
  await repeatNext(page, "**/createRoom");
  await page.getByRole("button", { name: "Create group" }).click();
  const group = await openRoomId(page);
  // One click led to two requests, so the server was really asked twice. The room list below then
  // tells whether the second made another group.
  expect(makings()).toHaveLength(earlier + 2);
  const joined = async () => (await onServer(front.origin, ann).rooms()).toSorted();
  // Both sides are sorted, since the order in which the server lists rooms doesn't matter here.
  await expect.poll(joined).toEqual([chat, group].toSorted());
  const { rooms } = await callApi<{ rooms: { invite: object } }>(front.origin, "/sync", {
    method: "GET",
    token: bo.accessToken,
  });
  // A sync without a starting point gives every open invitation, so a second group would show up
  // here for bo even if ann's page hid it.
  expect(Object.keys(rooms.invite)).toEqual([group]);
});
