/*
 * Runs two repair tools of the developer settings against rooms that are easily mistaken for
 * broken or direct ones, then reads from the server what they changed. Only one room may be left
 * and only one added to the direct chats. The rooms are filled before the person's browser opens,
 * as its first sync is what has to miss the members.
 */
import { expectAccessible } from "../harness/accessible.ts";
import { callApi, makeAccount, makeRoom } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { button } from "./steps.ts";

test("the developer tools touch no living group, though the client has loaded few of its members", async ({
  account,
  person,
  room,
  front,
}) => {
  const token = account.accessToken;
  const [bo, cy] = await Promise.all([makeAccount(front.origin, "bo"), makeAccount(front.origin, "cy")]);
  /** Pushes the others' joining out of what the first sync brings. */
  const talk = async (roomId: string, ...voices: string[]) => {
    // The voices take turns: with two of them, even counts go to the first and odd ones to the
    // second. The count also serves as the transaction id, which has to differ between one
    // sender's messages in a room.
    for (let count = 0; count < 40; count += 1) {
      const said = { method: "PUT", token: voices[count % voices.length], body: { msgtype: "m.text", body: "Hello" } };
      await callApi(front.origin, `${roomPath(roomId)}/send/m.room.message/${count}`, said);
    }
    return roomId;
  };
  const plain = { name: "Harbour", encrypted: false };
  // Seven rooms are made and six get a name. The last, "Broken", has nobody but its maker and is
  // the one the clean-up should leave.
  const [ofTwo, quietGroup, groupOfTwoVoices, unanswered, notes, oneHasAnswered] = await Promise.all([
    room([account, bo], plain).then((roomId) => talk(roomId, token)),
    room([account, bo, cy], plain).then((roomId) => talk(roomId, token)),
    room([account, bo, cy], plain).then((roomId) => talk(roomId, token, cy.accessToken)),
    makeRoom(front.origin, account, { invite: [bo.userId] }),
    makeRoom(front.origin, account),
    makeRoom(front.origin, account, { invite: [bo.userId, cy.userId] }),
    makeRoom(front.origin, account, { name: "Broken" }),
  ]);
  // Cy joins while Bo's invitation stays open, so this group has two joined members and must still
  // not pass for a direct chat.
  await callApi(front.origin, `${roomPath(oneHasAnswered)}/join`, { token: cy.accessToken });
  const direct = `/user/${account.userId}/account_data/m.direct`;
  // The second entry holds a number where a list of rooms belongs. The tool has to cope with it,
  // and it is gone from the result expected below.
  await callApi(front.origin, direct, { method: "PUT", token, body: { [account.userId]: [notes], "@x:y": 7 } });
  const get = <Reply>(path: string) => callApi<Reply>(front.origin, path, { method: "GET", token });

  const { page } = await person(account);
  await page.goto("/settings/devices?devtools");
  await expect(page).toHaveURL(/\/chats\?devtools$/);
  await expect(button(page, "Sign in a new device")).toBeVisible();
  await page.getByTestId("settings-row-developer").click();

  await button(page, "Clean Up Broken Rooms").click();
  await button(page, "Yes, clean up").click();
  await expect(page.getByText("• Left 1 room(s)")).toBeVisible();
  const { joined_rooms: joined } = await get<{ joined_rooms: string[] }>("/joined_rooms");
  expect(joined).toEqual(expect.arrayContaining([ofTwo, quietGroup, groupOfTwoVoices, unanswered, notes]));

  // The first run adds the room of two; the second finds nothing left to add, so repeating the
  // repair does no harm.
  for (const added of [1, 0]) {
    await button(page, "Fix DM Account Data").click();
    await expect(page.getByText(`• Added ${added} room(s)`)).toBeVisible();
  }
  // Compared as a whole, so a group or an unanswered invitation listed under Bo would fail here.
  expect(await get(direct)).toEqual({ [account.userId]: [notes], [bo.userId]: [ofTwo] });
  await expectAccessible(page);
});
