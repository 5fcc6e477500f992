/*
 * Keeps a room's unfinished hand-offs in its account data, as one object keyed by the ID of each
 * goal's root event. Reading takes what the room holds at that moment and skips malformed entries.
 * Noting and removing both pass a function to changeGoals, which waits for the initial sync and
 * then has changeRoomAccountData apply it to the content. Such a function answers undefined when
 * there is nothing to change.
 */
import type { MatrixClient, Room } from "matrix-js-sdk";
import { changeRoomAccountData } from "../../../app/client/changeRoomAccountData.ts";
import { waitForInitialSync } from "../../../app/client/waitForInitialSync.ts";
import { isRecord } from "../../../app/values/isRecord.ts";
import { withoutKey } from "../../../app/values/withoutKey.ts";
import { isServerEventId } from "../../../model/messages/content/isServerEventId.ts";
import type { PendingGoalHandoff } from "./pendingHandoffs.ts";

/** The user's hand-offs in a room that are under way, for all their devices: any of these can finish one. */
export const UNFINISHED_GOALS_EVENT_TYPE = "com.wyndlark.goals.unfinished";

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface RoomAccountDataEvents {
    [UNFINISHED_GOALS_EVENT_TYPE]: { goals: Record<string, unknown> };
  }
}

/**
 * Absent or malformed content counts as no goals, so readers and changes alike can start from an
 * empty object.
 */
const goalsIn = (content: unknown): Record<string, unknown> =>
  isRecord(content) && isRecord(content.goals) ? content.goals : {};

export function readUnfinishedGoals(room: Room): PendingGoalHandoff[] {
  const goals = goalsIn(room.getAccountData(UNFINISHED_GOALS_EVENT_TYPE)?.getContent());
  // An empty list drops an entry, and a bare object is kept as one element. A name that isn't text
  // is left out without losing the hand-off.
  return Object.entries(goals).flatMap(([rootId, entry]) => {
    if (!isServerEventId(rootId) || !isRecord(entry) || typeof entry.keeper !== "string") return [];
    const name = typeof entry.name === "string" ? { name: entry.name } : {};
    return { roomId: room.roomId, rootId, keeper: entry.keeper, ...name };
  });
}

export async function noteUnfinishedGoal(
  client: MatrixClient,
  room: Room,
  { rootId, keeper, name }: PendingGoalHandoff,
): Promise<void> {
  await changeGoals(client, room, (goals) => {
    // The first entry for a goal stays, even when a later call brings another keeper or name.
    if (Object.hasOwn(goals, rootId)) return undefined;
    return { ...goals, [rootId]: { keeper, ...(name && { name }) } };
  });
}

export async function removeUnfinishedGoal(client: MatrixClient, room: Room, rootId: string): Promise<void> {
  await changeGoals(client, room, (goals) => (Object.hasOwn(goals, rootId) ? withoutKey(goals, rootId) : undefined));
}

async function changeGoals(
  client: MatrixClient,
  room: Room,
  change: (goals: Record<string, unknown>) => Record<string, unknown> | undefined,
): Promise<void> {
  await waitForInitialSync(client);
  await changeRoomAccountData(client, room, UNFINISHED_GOALS_EVENT_TYPE, (content) => {
    const goals = change(goalsIn(content));
    return goals && { goals };
  });
}
