import { clientFor } from "../../app/client/sending/clientFor.ts";
import { type EarlierTries, sendMessageOnce } from "../../app/client/sending/sendMessageOnce.ts";
import type { GoalMessageContent } from "../../model/goals/buildGoalContent.ts";
import { threadContent } from "../../model/messages/content/textContent.ts";
import { heldThread } from "../threads/heldThreads.ts";
import { loadGoal } from "./reading/loadGoal.ts";

/**
 * Sends a change into a goal's thread. One that fails has not happened, and won't by itself: the user is told, and may
 * try again. Whatever lets them do so holds the tries.
 */
export async function sendGoalChange(
  roomId: string,
  rootId: string,
  content: GoalMessageContent,
  tries: EarlierTries = new Map(),
): Promise<void> {
  const client = await clientFor(roomId);
  const eventId = await sendMessageOnce(client, roomId, threadContent({ ...content }, rootId), tries);
  const room = client.getRoom(roomId);
  const known = room ? heldThread(client, room, rootId).listReplies() : [];
  if (!room || known.some(({ id }) => id === eventId)) return;
  // An earlier try had arrived. The sync may take its time, and whoever edits again must find what they have saved.
  await loadGoal(client, room, rootId, eventId);
}
