import type { Page } from "@playwright/test";
import { buildGoalKeeperContent, buildGoalRootContent } from "../../src/model/goals/buildGoalContent.ts";
import type { Peer } from "../harness/peer.ts";

/** Any message into a goal's thread; a change of the goal when the content has its marks. */
export function reply(peer: Peer, roomId: string, rootId: string, content: object): Promise<string> {
  return peer.send(roomId, { ...content, "m.relates_to": { rel_type: "m.thread", event_id: rootId } });
}

/** Starts a goal, and names its keeper if there is one. */
export async function startGoal(
  peer: Peer,
  roomId: string,
  { title, description, keeper }: { title: string; description?: string; keeper?: string },
): Promise<string> {
  const rootId = await peer.send(roomId, buildGoalRootContent(title, description));
  if (keeper) await reply(peer, roomId, rootId, buildGoalKeeperContent(keeper));
  return rootId;
}

/** Into the goal whose card stands in the chat. */
export async function openGoal(page: Page, title: string) {
  await page.getByTestId("message-bubble").filter({ hasText: title }).getByTestId("button-open-goal").click();
  return page.getByTestId("goal-page");
}

export const writeBrief = (keeper: Peer, roomId: string, rootId: string, body: string): Promise<string> =>
  reply(keeper, roomId, rootId, { msgtype: "m.notice", body, "com.wyndlark.goal.brief": {} });

export const permalink = (roomId: string, eventId: string): string =>
  `https://matrix.to/#/${encodeURIComponent(roomId)}/${encodeURIComponent(eventId)}`;

export const saved = (eventId: string, { label = "it", replaces }: { label?: string; replaces?: string } = {}) => ({
  msgtype: "m.notice",
  body: `Saved to the goal: ${label}`,
  "com.wyndlark.goal.saved": { event_id: eventId, replaces },
});
