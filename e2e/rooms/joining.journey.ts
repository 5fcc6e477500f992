/*
 * Checks how an account gets into rooms that others invite it to. The first test sorts invitations
 * into those that the page joins by itself and those that wait for an answer, depending on who
 * sent them and whether the room was left before. The second lets a newcomer into an encrypted
 * group and makes the first downloads fail, so that older messages become readable only if the
 * page tries again.
 */
import { makeAccount, makeRoom } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { onServer, openSettings } from "./steps.ts";

test("only a contact's group is joined without asking, and not one that was left", async ({ person, room, front }) => {
  const [ann, bo, mo] = await Promise.all([
    person("ann"),
    makeAccount(front.origin, "bo"),
    makeAccount(front.origin, "mo"),
  ]);
  const anns = onServer(front.origin, ann);
  const chat = await room([bo, ann], { direct: true });
  const invite = (from: typeof bo, options: object) =>
    makeRoom(front.origin, from, { invite: [ann.userId], ...options });
  // Ann never accepts this one by hand. It is joined because the direct chat has made bo a
  // contact, and so she can open its settings and leave.
  const left = await invite(bo, { name: "Choir" });

  await (await openSettings(ann.page, left)).getByRole("button", { name: "Leave Room" }).click();
  await ann.page.getByRole("button", { name: "Leave", exact: true }).click();
  await expect(ann.page).toHaveURL(/\/chats$/);
  // The reload that follows clears the page's memory, so only this stored list can still tell that
  // the room was left.
  await expect.poll(() => anns.data("im.wyndlark.left_rooms")).toEqual({ rooms: [left] });
  await ann.page.reload();

  await onServer(front.origin, bo).act(left, "invite", { user_id: ann.userId });
  await invite(bo, { is_direct: true });
  const strangers = await invite(mo, { name: "Offers" });
  // These wait: the group that she left, bo's new direct chat, and the group from mo, who is no
  // contact yet.
  await expect(ann.page.getByTestId("badge-incoming-invites")).toHaveText("3");
  // Sent last on purpose. Once it has been joined, the page has dealt with the earlier three too,
  // and the badge must still say 3.
  const welcome = await invite(bo, { name: "Harbour" });
  await expect(ann.page.getByTestId(`room-${welcome}`)).toBeVisible();
  await expect(ann.page.getByTestId("badge-incoming-invites")).toHaveText("3");
  expect((await anns.rooms()).toSorted()).toEqual([chat, welcome].toSorted());

  // The direct chat turns mo into a contact, after which the group that was waiting is joined as
  // well.
  await room([mo, ann], { direct: true });
  await expect(ann.page.getByTestId(`room-${strangers}`)).toBeVisible();
});

test("a newcomer reads what was written before, also when the keys fail to come at first", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo, cy] = await Promise.all([person("ann"), peer("bo"), person("cy")]);
  await room([ann, cy], { direct: true });
  const roomId = await room([ann, bo], { name: "Harbour" });
  await ann.page.getByTestId(`room-${roomId}`).click();
  await ann.page.getByTestId("conversation").getByRole("textbox").fill("The tide turns at six");
  await ann.page.getByTestId("button-send").click();
  await bo.waitFor(roomId, "The tide turns at six");

  // Counts all downloads that cy's page asks for, despite its name: numbers 1 to 3 get a 404,
  // number 4 and later go through.
  let refused = 0;
  await cy.page.context().route("**/media/download/**", async (route) => {
    refused += 1;
    await (refused <= 3 ? route.fulfill({ status: 404, json: { errcode: "M_NOT_FOUND" } }) : route.continue());
  });
  const settings = await openSettings(ann.page, roomId);
  await settings.getByRole("button", { name: "Invite" }).click();
  // The first click opens the list of people, this one invites cy, who is there thanks to the
  // direct chat.
  await settings.getByRole("button", { name: "Invite" }).click();
  await expect(settings.getByRole("button", { name: "Joined" })).toBeDisabled();

  await cy.page.getByTestId(`room-${roomId}`).click();
  await expect(cy.page.getByTestId("timeline-scroll").getByText("The tide turns at six")).toBeVisible({
    timeout: 30_000,
  });
  // Proves that the failures happened and were got over. Without it the test would also pass if
  // the text had arrived some other way.
  expect(refused).toBeGreaterThan(3);
});
