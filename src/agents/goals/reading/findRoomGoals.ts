import type { MatrixClient, Room } from "matrix-js-sdk";
import { isGoalRootContent } from "../../../model/goals/goalContent.ts";
import { useGoalsStore } from "../../../model/goals/goalsStore.ts";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import { heldThread } from "../../threads/heldThreads.ts";
import { isInService } from "../../threads/isInService.ts";
import { listRoomThreads } from "../../threads/roomThreads.ts";
import type { WantedEvent } from "../../threads/Thread.ts";
import { workThrough } from "../../threads/workThrough.ts";
import { awaitGoals, isGoalCurrent, loadGoal } from "./loadGoal.ts";

/** Reads the room's goals that are new or have changed. Answers true when the room has none. */
export async function findRoomGoals(client: MatrixClient, room: Room, { again = false } = {}): Promise<boolean> {
  const unread = () =>
    [...recordsOf(useGoalsStore.getState().byRoom, room.roomId).keys()].filter(
      (rootId) => heldThread(client, room, rootId).isUnread,
    );
  // A long list of threads takes a while.
  const checked = workThrough(unread(), (rootId) => loadGoal(client, room, rootId, rootId));
  const { threads, error } = await listRoomThreads(client, room, { again });
  if (!isInService(client)) return false;
  if (error) console.warn("[goals] Couldn't list the room's threads", error);

  const goals = [...threads.values()].filter(({ thread }) => thread.root && isGoalRootContent(thread.root.content));
  const changed = new Map<string, WantedEvent>();
  for (const { thread, latestId } of goals) {
    // Whoever comes back has heard of no edit meanwhile. Where there was none, that costs no request.
    if (!again || thread.isUnread || !isGoalCurrent(thread.rootId, latestId)) changed.set(thread.rootId, latestId);
  }
  // What was deleted or edited in a gap of the sync is never told, and changes no list.
  for (const rootId of unread()) if (!changed.has(rootId)) changed.set(rootId, rootId);
  if (!error) awaitGoals(room.roomId, changed.keys());
  await workThrough(changed, ([rootId, wanted]) => loadGoal(client, room, rootId, wanted));
  await checked;
  return isInService(client) && !error && goals.length === 0;
}
