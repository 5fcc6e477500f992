/*
 * Keeps the goals store in step with one room while a component is mounted. A scan shows the
 * device's copies, loads goals found in the timeline, then reads the room's list of threads, and
 * repeats itself with growing pauses. Between scans, single events, changes and deletions reload
 * just the goal they concern. All of these paths end in loadGoal, which fills the store.
 */
import {
  ClientEvent,
  KnownMembership,
  type MatrixClient,
  type MatrixEvent,
  type Room,
  RoomEvent,
  SyncState,
} from "matrix-js-sdk";
import { useEffect } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { getLastAgentOwner, useFromAgentMarks } from "../../../model/agents/agentMarks.ts";
import { goalDecider } from "../../../model/goals/foldGoal.ts";
import { useGoalsStore } from "../../../model/goals/goalsStore.ts";
import { isServerEventId } from "../../../model/messages/content/isServerEventId.ts";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import { followThreads } from "../../threads/followThreads.ts";
import { workThrough } from "../../threads/workThrough.ts";
import { finishPendingHandoffs, flushPendingGoalHandoffs } from "../handOff/flushHandoffs.ts";
import { UNFINISHED_GOALS_EVENT_TYPE } from "../handOff/unfinishedGoals.ts";
import { findRoomGoals } from "./findRoomGoals.ts";
import { getGoalRootId, isKnownGoal } from "./getGoalRootId.ts";
import { hasNewDecider, loadGoal, markGoalRootLoaded, showKeptGoals } from "./loadGoal.ts";

/**
 * The pause doubles from listing to listing: 3, 6, 12, 24 and 48 seconds, then 60, where 96 would
 * be due.
 */
const FIRST_LISTING_PAUSE_MS = 3000;
const LONGEST_LISTING_PAUSE_MS = 60_000;

/** Keeps a room's goals current for as long as something shows them. */
export function useRoomGoalsWatch(roomId: string | undefined): void {
  // A client that is only "ready" has neither rooms nor keys.
  const hasRooms = useSessionStore((state) => state.cryptoReady);
  // An agent's owner decides about its goals, and may be known only after these were read.
  const deciders = useFromAgentMarks(() => listDeciders(roomId));

  useEffect(() => {
    const client = hasRooms && roomId ? getClient() : undefined;
    return client && roomId ? watchRoomGoals(client, roomId) : undefined;
  }, [hasRooms, roomId]);

  useEffect(() => {
    const client = getClient();
    const room = client?.getRoom(roomId);
    // Without goals there is no decider to compare.
    if (!client || !room || !deciders) return;
    for (const { rootId, creator } of goalsIn(room.roomId)) {
      // A goal that was never read has no basis and is passed over: its first read takes the owner
      // known by then.
      if (hasNewDecider(rootId, creator)) void loadGoal(client, room, rootId, rootId);
    }
  }, [deciders, roomId]);
}

const goalsIn = (roomId: string) => recordsOf(useGoalsStore.getState().byRoom, roomId).values();

/**
 * One string, as it compares by value: the effect above runs again when a decider changes, not
 * whenever a new list is built.
 */
function listDeciders(roomId: string | undefined): string {
  return roomId ? [...goalsIn(roomId)].map(({ creator }) => goalDecider(creator, getLastAgentOwner)).join(" ") : "";
}

function watchRoomGoals(client: MatrixClient, roomId: string): () => void {
  // Stopping can't interrupt a scan that is waiting for an answer, so scan checks this after its
  // waits.
  let stopped = false;
  let listings = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  /** Again and again while there are goals, or the list can't be read: the room shows changes that no sync told of. */
  async function scan(room: Room, { again }: { again: boolean }): Promise<void> {
    // A scan begun by an event replaces the one that was planned.
    clearTimeout(timer);
    if (!again) await showKeptGoals(client, room);
    if (stopped) return;
    // Has to follow the kept goals, because those already in the store are left out here. The slow
    // listing doesn't wait for it.
    void workThrough(findUnreadGoals(room), ([rootId, eventId]) => loadGoal(client, room, rootId, eventId));
    void finishPendingHandoffs(client, room);
    const hasNone = await findRoomGoals(client, room, { again });
    // False also stands for a list that couldn't be read, so only a room surely without goals ends
    // the repetition.
    if (hasNone || stopped) return;
    // Another scan may have set a timer during the wait; without this, two chains would go on side
    // by side.
    clearTimeout(timer);
    timer = setTimeout(
      () => void scan(client.getRoom(roomId) ?? room, { again: true }),
      Math.min(LONGEST_LISTING_PAUSE_MS, FIRST_LISTING_PAUSE_MS * 2 ** listings),
    );
    listings += 1;
  }

  function onRoom(room: Room): void {
    // The server tells nothing to somebody who is only invited.
    if (room.roomId === roomId && room.getMyMembership() === KnownMembership.Join) void scan(room, { again: false });
  }
  function onAccountData(event: MatrixEvent, room: Room): void {
    if (room.roomId !== roomId || event.getType() !== UNFINISHED_GOALS_EVENT_TYPE) return;
    void finishPendingHandoffs(client, room);
  }
  function onSync(state: SyncState, previous: SyncState | null): void {
    // Syncing is reported after each sync, so only the step into it counts as being back online.
    if (state === SyncState.Syncing && previous !== SyncState.Syncing) void flushPendingGoalHandoffs(client);
  }

  const stopFollowing = followThreads(client, {
    onEvent(room, event) {
      const rootId = room.roomId === roomId ? getGoalRootId(roomId, event) : undefined;
      // A goal still being sent has a local ID that the server couldn't look up.
      if (rootId && isServerEventId(rootId)) void loadGoal(client, room, rootId, event.getId());
    },
    onChange(room, rootId) {
      if (isKnownGoal(room.roomId, rootId)) void loadGoal(client, room, rootId, rootId);
    },
    onDeleted(room, eventId) {
      // Its copy on the device goes, too.
      if (isKnownGoal(room.roomId, eventId)) void loadGoal(client, room, eventId, eventId);
      // Takes the goal away at once instead of waiting for the load. The check above comes first
      // because it asks the store that this line changes.
      useGoalsStore.getState().set(room.roomId, eventId, null);
      // The room counts as known when no listed goal is awaited any more, so a deleted one mustn't
      // be waited for. An ID that isn't awaited changes nothing.
      markGoalRootLoaded(room.roomId, eventId);
    },
    onGaps(roomIds) {
      const room = roomIds.has(roomId) ? client.getRoom(roomId) : null;
      // Not a repeated scan but a first one: every goal in the list is loaded again, whatever was
      // known of it.
      if (room) onRoom(room);
    },
  });
  client.on(ClientEvent.Room, onRoom);
  client.on(RoomEvent.MyMembership, onRoom);
  client.on(RoomEvent.AccountData, onAccountData);
  client.on(ClientEvent.Sync, onSync);
  // If the room isn't there yet, the listeners above start the scan once it is.
  const room = client.getRoom(roomId);
  if (room) onRoom(room);
  return () => {
    stopped = true;
    clearTimeout(timer);
    stopFollowing();
    client.off(ClientEvent.Room, onRoom);
    client.off(RoomEvent.MyMembership, onRoom);
    client.off(RoomEvent.AccountData, onAccountData);
    client.off(ClientEvent.Sync, onSync);
  };
}

/** From the messages at hand, each with one of them: a goal that nobody has replied to is in no list of threads. */
function findUnreadGoals(room: Room): Map<string, string> {
  const { roomId } = room;
  const goals = new Map<string, string>();
  for (const event of room.getLiveTimeline().getEvents()) {
    const rootId = getGoalRootId(roomId, event);
    // A later message replaces an earlier one of the same goal, so the load is asked for the
    // newest at hand.
    if (rootId && isServerEventId(rootId) && !isKnownGoal(roomId, rootId)) goals.set(rootId, event.getId() ?? rootId);
  }
  return goals;
}
