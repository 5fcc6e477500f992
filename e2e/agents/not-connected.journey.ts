/*
 * Checks the line that a chat shows while its agent has no session yet. Ann owns the agent and
 * sees the line with a link to connect it; Bo doesn't, and sees it without one, and not at all in
 * the group. The two locators are bound to the pages and not to a room, so what they find depends
 * on which chat was opened last.
 */
import { callApi } from "../harness/accounts.ts";
import { test } from "../harness/agents.ts";
import { makeAgent } from "../harness/directory.ts";
import { expect } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { openChat } from "../timeline/timeline.ts";
import { allow } from "./steps.ts";

test("a chat with an agent says that it can't read along until it's connected, and a group tells only its owner", async ({
  account,
  person,
  room,
  connect,
  front,
}) => {
  const agent = await makeAgent(front.origin, account, "Scout");
  await callApi(front.origin, `${roomPath(agent.roomId)}/join`, { token: account.accessToken });
  const [ann, bo] = await Promise.all([person(account), person("bo")]);
  const [team, pair] = [await room([ann, bo], { name: "Harbour" }), await room([bo], { name: "Scout's desk" })];
  // Each room is paired with the token of somebody in it, as only a member can invite.
  for (const [roomId, { accessToken: token }] of [[team, ann] as const, [pair, bo] as const]) {
    await callApi(front.origin, `${roomPath(roomId)}/invite`, { token, body: { user_id: agent.userId } });
  }
  await openChat(ann.page, team);
  await openChat(bo.page, pair);
  const lines = [ann, bo].map(({ page }) => page.getByTestId("unconnected-agent"));
  for (const line of lines) await expect(line).toContainText("Scout can't read what is written here");
  await expect(lines[1]!.getByRole("link")).toBeHidden();

  await openChat(bo.page, team);
  // A hidden line also passes while a chat is still loading, so a message first travels from Bo's
  // page to Ann's.
  await bo.page.getByTestId("input-message").fill("Who keeps the boats?");
  await bo.page.getByTestId("input-message").press("Enter");
  await expect(ann.page.getByTestId("message-body")).toBeVisible();
  await expect(lines[1]!).toBeHidden();
  await openChat(bo.page, pair);

  await lines[0]!.getByRole("link", { name: "Connect it" }).click();
  await expect(ann.page.getByTestId("card-sign-in")).toBeVisible();
  await ann.page.goBack();
  await expect(lines[0]!).toBeVisible();

  const signin = await connect(agent.userId);
  await allow(front.origin, ann, signin);
  await signin.running();
  for (const line of lines) await expect(line).toBeHidden();
});
