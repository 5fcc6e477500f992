/*
 * Checks the banner and the list of pinned messages against quick pins, edits, deletions and odd
 * entries. The first test pins through the page itself, the second writes the room's pin state
 * directly and buries the message, so that the page has to fetch it.
 */
import { expectAccessible } from "../harness/accessible.ts";
import { callApi } from "../harness/accounts.ts";
import { expect } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { choose, row, test } from "../sending/chatOfTwo.ts";
import { bury } from "./threadPane.ts";

test("two quick pins both hold, and the banner follows edits and deletions", async ({ chat, fault }) => {
  const { page, bo, roomId } = chat;
  const banner = page.getByTestId("pinned-banner");
  const id = await bo.say(roomId, "We sail at **two**");
  // The slow answers make the second pin start while the first is under way. Each write replaces
  // the whole list, so a second one built on the old list would lose the first pin.
  fault(({ path }) => (path.includes("m.room.pinned_events") ? { delayMs: 700 } : undefined));
  await choose(page, "Ahoy", "Pin");
  await choose(page, "We sail at", "Pin");
  // The text shows without its asterisks.
  await expect(banner).toHaveText(`Pinned message · ${bo.username}We sail at two1/2`);

  const edit = await bo.edit(roomId, id, "We sail at three");
  await expect(banner).toContainText("We sail at three");
  await bo.delete(roomId, edit);
  await expect(banner).toContainText("We sail at two");
  // Deleting a message doesn't unpin it: its entry stays, with a notice for its text.
  await bo.delete(roomId, id);
  await expect(banner).toContainText("This message was deleted");

  await banner.getByRole("button", { name: "View all 2 pinned messages" }).click();
  const entries = page.getByRole("dialog", { name: "Pinned messages" }).getByRole("listitem");
  await expect(entries).toHaveText([/This message was deleted/, /Ahoy/]);
  await expectAccessible(page);
  await entries.getByRole("button", { name: "Unpin" }).first().click();
  await expect(entries).toHaveText([/Ahoy/]);
  // So soon after the first, a click would count as the end of a double click.
  await entries.getByRole("button", { name: "Unpin" }).press("Enter");
  await expect(banner).toBeHidden();
});

test("an old pin shows its writer's last words and leads to them", async ({ account, person, peer, room, front }) => {
  const [bo, mal] = await Promise.all([peer("bo"), peer("mal")]);
  const roomId = await room([bo, account, mal], { name: "Harbour", encrypted: false });
  const id = await bo.say(roomId, "Berth 4");
  const edit = await bo.edit(roomId, id, "Berth 5");
  // An edit counts only from the message's own writer, so this one must never show.
  await mal.edit(roomId, id, "Berth 666");
  await bury(bo, roomId);
  // Four entries go in and two are shown: 7 is no string, and m1.2 lacks the $ that event ids
  // begin with.
  await callApi(front.origin, `${roomPath(roomId)}/state/m.room.pinned_events/`, {
    method: "PUT",
    token: bo.accessToken,
    body: { pinned: [7, "$gone", "m1.2", id] },
  });
  const { page } = await person(account);
  await page.getByTestId(`room-${roomId}`).click();
  await page.getByRole("button", { name: "View all 2 pinned messages" }).click();
  const entries = page.getByRole("dialog", { name: "Pinned messages" }).getByRole("listitem");
  // The last pinned comes first. $gone can't be found, so it stays at its offer to load.
  await expect(entries).toHaveText([/Berth 5/, /tap to load/]);
  // Comes after the entries are seen, as an empty list would have no such button either.
  await expect(entries.getByRole("button", { name: "Unpin" })).toHaveCount(0);
  await entries.getByText("Berth 5").click();
  await expect(row(page, "Berth 5")).toBeInViewport();

  // Without the writer's edit the first text returns, and still not the other person's.
  await bo.delete(roomId, edit);
  await expect(page.getByTestId("pinned-banner")).toContainText("Berth 4");
  await bo.delete(roomId, id);
  await expect(page.getByTestId("pinned-banner")).toContainText("This message was deleted");
});
