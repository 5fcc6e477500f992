import { KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
import { pause } from "../../../app/waiting/pause.ts";
import { useGoalsStore } from "../../../model/goals/goalsStore.ts";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import { loadGoal } from "../reading/loadGoal.ts";
import { finishGoalHandoff, forgetHandoff } from "./finishGoalHandoff.ts";
import { type PendingGoalHandoff, readPendingHandoffs } from "./pendingHandoffs.ts";
import { noteUnfinishedGoal, readUnfinishedGoals } from "./unfinishedGoals.ts";

/** So long the device on which a goal was started may be handing it over itself. */
const OWN_TURN_MS = 10_000;

/** The unfinished goals that this page has dealt with. */
const goalHandoffsChecked = new Set<string>();

/** Finishes what this device has left over, in one room or in all. Never fails: the next occasion tries again. */
export async function flushPendingGoalHandoffs(client: MatrixClient, roomId?: string): Promise<void> {
  for (const handoff of readPendingHandoffs(client.getSafeUserId())) {
    if (!roomId || handoff.roomId === roomId) await settle(client, handoff);
  }
}

/** Also finishes what the user's other devices have left over in the room. */
export async function finishPendingHandoffs(client: MatrixClient, room: Room): Promise<void> {
  await flushPendingGoalHandoffs(client, room.roomId);
  if (readUnfinishedGoals(room).every(({ rootId }) => goalHandoffsChecked.has(rootId))) return;
  await pause(OWN_TURN_MS);
  for (const handoff of readUnfinishedGoals(room)) {
    if (goalHandoffsChecked.has(handoff.rootId)) continue;
    goalHandoffsChecked.add(handoff.rootId);
    if (!(await settle(client, handoff))) goalHandoffsChecked.delete(handoff.rootId);
  }
}

/** Answers whether there is nothing left to do. */
async function settle(client: MatrixClient, handoff: PendingGoalHandoff): Promise<boolean> {
  const { roomId, rootId, keeper, name } = handoff;
  const room = client.getRoom(roomId);
  if (room?.getMyMembership() !== KnownMembership.Join) return false;
  // Another device may have finished it, and the keeper may have changed since.
  if ((await loadGoal(client, room, rootId)) !== "done") return false;
  const goal = recordsOf(useGoalsStore.getState().byRoom, roomId).get(rootId);
  if (!goal || goal.finished) {
    forgetHandoff(client, roomId, rootId);
    return true;
  }
  try {
    noteUnfinishedGoal(client, room, handoff).catch(() => undefined);
    await finishGoalHandoff(client, roomId, rootId, { userId: keeper, name });
    return true;
  } catch {
    return false;
  }
}
