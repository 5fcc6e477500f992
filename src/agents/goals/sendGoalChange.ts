import { requireClient } from "../../app/client/requireClient.ts";
import { type EarlierTries, sendMessageOnce } from "../../app/client/sending/sendMessageOnce.ts";
import type { GoalMessageContent } from "../../model/goals/buildGoalContent.ts";
import { threadContent } from "../../model/messages/content/textContent.ts";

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
  await sendMessageOnce(requireClient(), roomId, threadContent({ ...content }, rootId), tries);
}
