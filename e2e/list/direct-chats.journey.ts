/*
 * Checks how a direct chat gets its row and its entry in "m.direct", and how an invitation is kept
 * over a reload. Other people act straight at the server, partly while Ann's page is closed, so
 * the app has to catch up by itself when it starts. Each journey first waits for a sign that the
 * app has seen the step before.
 */
import { callApi, makeAccount, makeRoom } from "../harness/accounts.ts";
import { expect, expectChats, test } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { accountData, keptList, rowOf } from "./chatList.ts";

/**
 * Names the invited user in the room's creation content, which can't be changed later, not even
 * once they have joined.
 */
const madeFor = (userId: string) => ({
  is_direct: true,
  invite: [userId],
  creation_content: { tamsel_pending_invitee: userId },
});

test("direct chats get their row when the other side comes, and are filed without losing an entry", async ({
  person,
  room,
  homeserver: { url },
}) => {
  const [ann, bo, cy] = await Promise.all([person("ann"), makeAccount(url, "bo"), makeAccount(url, "cy")]);
  const withBo = await makeRoom(url, ann, madeFor(bo.userId));
  // This room is made after the one with Bo, so once it shows, the missing row isn't just late.
  await expect(rowOf(ann.page, await room([ann], { name: "Made later" }))).toBeVisible();
  await expect(rowOf(ann.page, withBo)).toBeHidden();

  // Two repairs fall due while this device is away, and another device adds an entry of its own.
  await ann.page.goto("about:blank");
  const withCy = await makeRoom(url, cy, madeFor(ann.userId));
  await callApi(url, `${roomPath(withCy)}/join`, { token: ann.accessToken });
  await callApi(url, `${roomPath(withBo)}/join`, { token: bo.accessToken });
  // Replaces the whole record, so the entry for Dee is all it holds when the app returns.
  await accountData(url, ann, "m.direct", { "@dee:localhost": ["!elsewhere"] });
  await ann.page.goto("/chats");
  await expectChats(ann.page);

  await expect(rowOf(ann.page, withBo)).toContainText(bo.username);
  await expect(rowOf(ann.page, withCy)).toContainText(cy.username);
  await expect(rowOf(ann.page, withCy).getByTestId("group-mark")).toBeHidden();
  // The app must merge its two entries into what the other device wrote, not write over it.
  await expect
    .poll(() => accountData(url, ann, "m.direct"))
    .toEqual({ "@dee:localhost": ["!elsewhere"], [bo.userId]: [withBo], [cy.userId]: [withCy] });
});

test("an invitation into a room that the user had left outlasts a reload", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  // Reads roomId when it is called, which is after the next line has set it.
  const answer = (how: string) => callApi(bo.client.baseUrl, `${roomPath(roomId)}/${how}`, { token: ann.accessToken });
  const roomId = await room([bo, ann], { name: "Harbour" });
  await page.goto("/invitations");
  const invitation = page.getByTestId("incoming-invite");
  await expect.poll(() => keptList(ann)).toContain(roomId);
  await answer("leave");
  // The app must have taken in the leaving first, or the new invitation would not meet a room that
  // it knows as left.
  await expect.poll(() => keptList(ann)).not.toContain(roomId);
  await bo.client.invite(roomId, ann.userId);
  await expect(invitation).toBeVisible();
  // A later change of the list says that the client has had the time to keep the invitation too.
  await room([ann], { name: "Made later" });
  await expect.poll(() => keptList(ann)).toContain("Made later");

  await page.reload();
  await expect(invitation).toBeVisible();
  await answer("join");
  await expect(invitation).toBeHidden();
  await page.getByTestId("icon-nav-chats").click();
  await expect(rowOf(page, roomId)).toContainText("Harbour");
});
