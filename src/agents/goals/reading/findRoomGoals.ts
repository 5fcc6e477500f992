import type { MatrixClient, Room } from "matrix-js-sdk";
import { fewAtOnce } from "../../threads/fewAtOnce.ts";
import { isInService } from "../../threads/isInService.ts";
import { listRoomThreads } from "../../threads/roomThreads.ts";
import { isGoalRootContent } from "../content/goalContent.ts";
import { awaitGoals, isGoalCurrent, loadGoal } from "./loadGoal.ts";

/** Reads the room's goals that are new or have changed. Answers true when the room has none. */
export async function findRoomGoals(client: MatrixClient, room: Room, { again = false } = {}): Promise<boolean> {
  const { threads, error } = await listRoomThreads(client, room, { again });
  if (!isInService(client)) return false;
  if (error) console.warn("[goals] Couldn't list the room's threads", error);

  const goals = [...threads.values()].filter(({ thread }) => thread.root && isGoalRootContent(thread.root.content));
  const changed = goals.filter(({ thread, latestId }) => !isGoalCurrent(thread.rootId, latestId));
  if (!error) {
    awaitGoals(
      room.roomId,
      changed.map(({ thread }) => thread.rootId),
    );
  }
  await fewAtOnce(changed, ({ thread, latestId }) => loadGoal(client, room, thread.rootId, latestId));
  return isInService(client) && !error && goals.length === 0;
}
