/*
 * Checks which existing room the app takes for a direct chat when its maker has left again. Rooms
 * are set up through the API, most of them before ann's page opens, so that the page has to judge
 * them from what the server then tells it. `openChatWith` shows whether such a room is reused or a
 * new one made.
 */
import { ENCRYPTION_STATE } from "../../src/model/rooms/encryptionState.ts";
import { type Account, callApi, makeAccount, makeRoom } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";

import { onServer, openChatWith } from "./steps.ts";

/** More than a first sync brings: whoever left before is nowhere to be seen. */
async function talk(origin: string, roomId: string, { accessToken: token }: Account): Promise<void> {
  for (let count = 0; count < 40; count += 1) {
    const body = { msgtype: "m.text", body: "Hello" };
    // The count is also the transaction ID, which must differ from message to message: a server
    // takes a repeated one for a retry and stores nothing new.
    await callApi(origin, `${roomPath(roomId)}/send/m.room.message/${count}`, { method: "PUT", token, body });
  }
}

test("private words don't go into a room that a stranger has made for two others, and left", async ({
  account: ann,
  person,
  front: { origin },
}) => {
  const [bo, mo] = await Promise.all([makeAccount(origin, "bo"), makeAccount(origin, "mo")]);
  const anns = onServer(origin, ann);
  // The order matters: both join, then mo leaves, and only then does bo talk, so that 40 messages
  // lie between mo's leaving and the end of the history.
  const leaveToBoth = async (creation_content: object) => {
    const roomId = await makeRoom(origin, mo, { invite: [ann.userId, bo.userId], is_direct: true, creation_content });
    for (const one of [ann, bo]) await onServer(origin, one).act(roomId, "join");
    await onServer(origin, mo).act(roomId, "leave");
    await talk(origin, roomId, bo);
    return roomId;
  };
  // Four rooms that each pass for a direct chat in another way: by a flag in the creation content,
  // by a mark for ann, by ann's own list under mo, and by a mark for bo together with that list.
  const [byItsWord, byItsMark, listed, misfiled] = await Promise.all([
    leaveToBoth({ is_direct: true }),
    leaveToBoth({ tamsel_pending_invitee: ann.userId }),
    leaveToBoth({}),
    leaveToBoth({ tamsel_pending_invitee: bo.userId }),
  ]);
  // As other apps file an invitation, and as this one once filed what was marked for others.
  await anns.setData("m.direct", { [mo.userId]: [listed], [bo.userId]: [misfiled] });

  const { page } = await person(ann);
  const rooms = [byItsWord, byItsMark, listed, misfiled];
  // Neither person may lead into one of the four. The room that opens has to be another one, and
  // encrypted; `state` gives `undefined` where there is no such event.
  for (const other of [bo, mo]) {
    const chat = await openChatWith(page, other);
    expect(rooms).not.toContain(chat);
    expect(await anns.state(chat, "m.room.encryption")).toBeDefined();
  }
  for (const roomId of rooms) {
    const row = page.getByTestId(`room-${roomId}`);
    await expect(row).toContainText(`Group with ${bo.username}`);
    await expect(row.getByTestId("group-mark")).toBeVisible();
  }
  expect(await anns.state(listed, "m.room.member", mo.userId)).toMatchObject({ membership: "leave" });
});

test("a chat that somebody else has made for the user and a colleague goes on where the account lists it", async ({
  account: ann,
  person,
  front: { origin },
}) => {
  const [bo, admin] = await Promise.all([makeAccount(origin, "bo"), makeAccount(origin, "admin")]);
  const anns = onServer(origin, ann);
  const chat = await makeRoom(origin, admin, { invite: [ann.userId, bo.userId] });
  for (const one of [ann, bo]) await onServer(origin, one).act(chat, "join");
  await onServer(origin, admin).act(chat, "leave");
  // `misfiled` above is listed under bo as well, but its creation content carries a mark. This
  // room has none, so here the list decides.
  await anns.setData("m.direct", { [bo.userId]: [chat] });

  const { page } = await person(ann);
  await expect(page.getByTestId(`room-${chat}`).getByTestId("group-mark")).toBeHidden();
  expect(await openChatWith(page, bo)).toBe(chat);
});

test("who was invited by somebody who has left again can still write to them", async ({
  person,
  front: { origin },
}) => {
  const [ann, bo] = await Promise.all([person("ann"), makeAccount(origin, "bo")]);
  const left = await makeRoom(origin, bo, {
    is_direct: true,
    invite: [ann.userId],
    preset: "trusted_private_chat",
    initial_state: [ENCRYPTION_STATE],
  });
  // The invitation must have reached the page before bo leaves, or the badge's absence at the end
  // would prove nothing.
  await expect(ann.page.getByTestId("badge-incoming-invites")).toHaveText("1");
  await onServer(origin, bo).act(left, "leave");
  const chat = await openChatWith(ann.page, bo);
  // The room that bo left would have nobody to read the message, so a new one is due, and the old
  // invitation must no longer be counted.
  expect(chat).not.toBe(left);
  await expect(ann.page.getByTestId("badge-incoming-invites")).toBeHidden();
});
