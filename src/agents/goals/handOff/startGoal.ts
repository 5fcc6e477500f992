import type { MatrixClient } from "matrix-js-sdk";
import { type EarlierTries, sendMessageOnce } from "../../../app/client/sending/sendMessageOnce.ts";
import { buildGoalRootContent } from "../../../model/goals/buildGoalContent.ts";
import { finishGoalHandoff } from "./finishGoalHandoff.ts";
import { addPendingHandoff } from "./pendingHandoffs.ts";
import { noteUnfinishedGoal } from "./unfinishedGoals.ts";

interface NewGoal {
  title: string;
  description: string;
  keeper: { userId: string; name?: string };
}

/**
 * Starts a goal and hands it to its keeper. Fails when the goal itself can't be sent, and then nothing is left of it. A
 * hand-off that fails is finished later, by any device of the user.
 */
export async function startGoal(
  client: MatrixClient,
  roomId: string,
  { title, description, keeper }: NewGoal,
  tries: EarlierTries,
): Promise<{ rootId: string; finished: boolean }> {
  const rootId = await sendMessageOnce(client, roomId, buildGoalRootContent(title, description), tries);
  const handoff = { roomId, rootId, keeper: keeper.userId, ...(keeper.name && { name: keeper.name }) };
  addPendingHandoff(client.getSafeUserId(), handoff);
  const room = client.getRoom(roomId);
  // This device remembers it in any case.
  if (room) noteUnfinishedGoal(client, room, handoff).catch(() => undefined);
  try {
    await finishGoalHandoff(client, roomId, rootId, keeper);
    return { rootId, finished: true };
  } catch (error) {
    console.warn("[goals] The keeper isn't named yet:", error);
    return { rootId, finished: false };
  }
}
