import { KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
import { getLastAgentOwner } from "../../../model/agents/agentMarks.ts";
import { foldGoal, goalDecider } from "../../../model/goals/foldGoal.ts";
import { useGoalsStore } from "../../../model/goals/goalsStore.ts";
import type { Thread, WantedEvent } from "../../threads/Thread.ts";
import { keepThreadCopy, takeThreadCopies } from "../../threads/threadCopies.ts";
import { type LoadOutcome, ThreadLoads } from "../../threads/ThreadLoads.ts";

/** What goals were made of, by their roots. */
interface GoalBasis {
  latestId: string;
  decider: string;
}

const bases = new Map<string, GoalBasis>();
/** By room ID: the listed goals that haven't been read yet. */
const goalRootsToLoad = new Map<string, Set<string>>();

const loads = new ThreadLoads({ toEnd: true, take: takeGoal });

/** Makes a goal what its thread says. It never fails: the store keeps what it has until a later try succeeds. */
export function loadGoal(client: MatrixClient, room: Room, rootId: string, wanted?: WantedEvent): Promise<LoadOutcome> {
  return loads.load(client, room, rootId, wanted);
}

function takeGoal(room: Room, thread: Thread): void {
  const { roomId } = room;
  const { rootId, root } = thread;
  if (room.getMyMembership() !== KnownMembership.Join) return;
  const goal = thread.isGone ? null : foldGoal(rootId, root, thread.listReplies(), { ownerOf: getLastAgentOwner });
  useGoalsStore.getState().set(roomId, rootId, goal, thread.isWhole ? "whole" : "partial");
  bases.set(rootId, { latestId: thread.newestId, decider: goal ? goalDecider(goal.creator, getLastAgentOwner) : "" });
  markGoalRootLoaded(roomId, rootId);
  if (goal || thread.isGone) keepThreadCopy(room, thread);
}

/** Shows the goals as this device knew them last. What has become of them since, the list of threads brings up. */
export async function showKeptGoals(client: MatrixClient, room: Room): Promise<void> {
  for (const thread of await takeThreadCopies(client, room)) takeGoal(room, thread);
}

/** Whether a goal was read since this reply came. */
export function isGoalCurrent(rootId: string, latestId: string): boolean {
  return bases.get(rootId)?.latestId === latestId;
}

/** Whose goal an agent's is may be known only after the goal was read. */
export function hasNewDecider(rootId: string, creator: string): boolean {
  const basis = bases.get(rootId);
  return basis !== undefined && basis.decider !== goalDecider(creator, getLastAgentOwner);
}

/** The goals that a room's list of threads named: the room counts as known when each was read once. */
export function awaitGoals(roomId: string, rootIds: Iterable<string>): void {
  goalRootsToLoad.set(roomId, new Set(rootIds));
  markKnownIfAllLoaded(roomId);
}

export function markGoalRootLoaded(roomId: string, rootId: string): void {
  if (goalRootsToLoad.get(roomId)?.delete(rootId)) markKnownIfAllLoaded(roomId);
}

function markKnownIfAllLoaded(roomId: string): void {
  if (goalRootsToLoad.get(roomId)?.size !== 0) return;
  goalRootsToLoad.delete(roomId);
  useGoalsStore.getState().markKnown(roomId);
}
