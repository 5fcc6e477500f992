import { expectAccessible } from "../harness/accessible.ts";
import { type Account, callApi, makeAccount } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { openChat, scroller } from "./timeline.ts";

test("what happens to a group is told in few lines, and a call in one tile", async ({ person, peer, room, front }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const roomId = await room([bo, ann], { name: "Harbour", create: { preset: "public_chat" } });
  await openChat(ann.page, roomId);
  const guest = (name: string) => makeAccount(front.origin, name);
  const [cy, di, ed, flo] = await Promise.all([guest("cy"), guest("di"), guest("ed"), guest("flo")]);
  const step = (who: Account, what: string) =>
    callApi(front.origin, `${roomPath(roomId)}/${what}`, { token: who.accessToken });

  await bo.say(roomId, "Welcome");
  for (const who of [cy, flo, di, ed]) await step(who, "join");
  await step(flo, "leave");
  await bo.client.setRoomName(roomId, "Quay");
  await bo.client.setRoomName(roomId, "Pier");
  const call = { call_id: "one", version: "1", party_id: "bo" };
  await bo.send(roomId, { ...call, lifetime: 1, offer: { type: "offer", sdp: "m=audio" } }, "m.call.invite");
  await bo.send(roomId, { ...call, reason: "invite_timeout" }, "m.call.hangup");

  await expect(ann.page.getByTestId(/^call-event-/)).toHaveText(["Missed voice call"]);
  await expect(ann.page.getByTestId("system-line")).toHaveText([
    `${bo.username} created this group`,
    `${bo.username} changed the group name to Harbour`,
    `${bo.username} added you`,
    `${cy.username}, ${di.username} and ${ed.username} joined`,
    `${bo.username} changed the group name to Pier`,
  ]);
  await expect(scroller(ann.page).getByText("Today")).toHaveCount(1);
  await expectAccessible(ann.page);
});
