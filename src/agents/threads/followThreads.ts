import {
  ClientEvent,
  EventStatus,
  EventType,
  type EventTimelineSet,
  type MatrixClient,
  type MatrixEvent,
  MatrixEventEvent,
  type Room,
  RoomEvent,
  SyncState,
} from "matrix-js-sdk";
import { editedEventId, redactionTargetId } from "../../app/client/events/fetchedEvents.ts";
import { isServerEventId } from "../../model/messages/content/isServerEventId.ts";
import { threadRootOf } from "../../model/threads/threadReplies.ts";
import { noteDeletion } from "./deletedEvents.ts";
import { findHeldThread, heldThread } from "./heldThreads.ts";
import { forgetRoomThreads } from "./roomThreads.ts";
import { isUndecrypted } from "./threadEvent.ts";

/** Who wants to know what happens to threads, in all rooms. */
interface ThreadFollower {
  /** A message has come, gone out or become readable. Loaded history is left out: it is no news. */
  onEvent?(room: Room, event: MatrixEvent): void;
  /** Something in a thread, or its root, was edited or deleted, or can be read at last. With the edit, if it is surely in there. */
  onChange?(room: Room, rootId: string, edit?: MatrixEvent): void;
  onDeleted?(room: Room, eventId: string): void;
  /** A message was edited that isn't at hand. It may be a reply in any thread. */
  onFarEdit?(room: Room, eventId: string, edit?: MatrixEvent): void;
  /** The last sync has left out messages of these rooms. What was read of their threads is forgotten. */
  onGaps?(roomIds: ReadonlySet<string>): void;
}

const followers = new WeakMap<MatrixClient, Set<ThreadFollower>>();

/** Until the answer is called. */
export function followThreads(client: MatrixClient, follower: ThreadFollower): () => void {
  const all = followers.get(client) ?? new Set();
  if (!followers.has(client)) listenTo(client, all);
  followers.set(client, all);
  all.add(follower);
  return () => void all.delete(follower);
}

/** For as long as the client lives: threads are forgotten after a gap, whoever follows. */
function listenTo(client: MatrixClient, all: ReadonlySet<ThreadFollower>): void {
  let gaps = new Set<string>();

  function tell(news: (follower: ThreadFollower) => void): void {
    for (const follower of all) news(follower);
  }

  function onEvent(event: MatrixEvent, room: Room): void {
    if ((event.status && event.status !== EventStatus.SENT) || !isServerEventId(event.getId() ?? "")) return;
    const deletedId = redactionTargetId(event);
    const editedId = editTargetOf(event);
    if (deletedId) {
      noteDeletion(client, deletedId);
      const thread = findHeldThread(client, room.roomId, deletedId);
      thread?.remove(deletedId);
      tell((follower) => follower.onDeleted?.(room, deletedId));
      if (thread) tell((follower) => follower.onChange?.(room, thread.rootId));
    } else if (event.status) {
      if (!editedId) onSent(room, event);
    } else if (!editedId) {
      tell((follower) => follower.onEvent?.(room, event));
    } else if (!room.findEventById(editedId) && !isUndecrypted(event)) {
      onEdited(room, editedId, event);
    }
  }

  /** Whoever goes on writing must see what they have just saved, however late the sync is. */
  function onSent(room: Room, event: MatrixEvent): void {
    const rootId = threadRootOf(event);
    if (!rootId) return;
    heldThread(client, room, rootId).takeSent(event);
    tell((follower) => follower.onChange?.(room, rootId));
  }

  function onEdited(room: Room, eventId: string, edit: MatrixEvent | undefined): void {
    const thread = findHeldThread(client, room.roomId, eventId);
    thread?.outdate(eventId);
    const held = room.findEventById(eventId);
    const rootId = thread?.rootId ?? (held && threadRootOf(held)) ?? eventId;
    const isFar = !thread && !held;
    tell((follower) => follower.onChange?.(room, rootId, isFar ? undefined : edit));
    if (isFar) tell((follower) => follower.onFarEdit?.(room, eventId, edit));
  }

  function onDecrypted(event: MatrixEvent): void {
    const room = client.getRoom(event.getRoomId());
    const eventId = event.getId() ?? "";
    if (!room || isUndecrypted(event)) return;
    const thread = findHeldThread(client, room.roomId, eventId);
    const isAwaited = thread?.awaits(event) ?? false;
    // Copies that were fetched by the way are decrypted too.
    if (isAwaited || room.findEventById(eventId) === event) onEvent(event, room);
    if (thread && isAwaited) tell((follower) => follower.onChange?.(room, thread.rootId));
  }

  /** The library has put the new words into its own copy. */
  function onReplaced(event: MatrixEvent): void {
    const room = client.getRoom(event.getRoomId());
    const eventId = event.getId() ?? "";
    if (room?.findEventById(eventId) === event) onEdited(room, eventId, event.replacingEvent() ?? undefined);
  }

  function onReset(room: Room | undefined, timelines: EventTimelineSet): void {
    if (!room || timelines !== room.getUnfilteredTimelineSet()) return;
    forgetRoomThreads(client, room.roomId);
    gaps.add(room.roomId);
  }

  client.on(RoomEvent.Timeline, (event, room, toStart, removed) => {
    if (room && !toStart && !removed) onEvent(event, room);
  });
  client.on(RoomEvent.LocalEchoUpdated, onEvent);
  client.on(MatrixEventEvent.Decrypted, onDecrypted);
  client.on(MatrixEventEvent.Replaced, onReplaced);
  // A deletion names no thread. The client still knows it of what it holds, also where the thread wasn't read yet.
  client.on(RoomEvent.Redaction, (event, room, rootId) => {
    if (rootId && !event.status) tell((follower) => follower.onChange?.(room, rootId));
  });
  client.on(RoomEvent.TimelineReset, onReset);
  // The reset comes first, and then what the sync has brought of the room.
  client.on(ClientEvent.Sync, (state) => {
    if (state !== SyncState.Syncing || gaps.size === 0) return;
    const roomIds = gaps;
    gaps = new Set();
    tell((follower) => follower.onGaps?.(roomIds));
  });
}

/** What isn't a message, such as a list of topics, replaces nothing that was said. */
function editTargetOf(event: MatrixEvent): string | undefined {
  const editedId = editedEventId(event);
  return editedId && (event.getType() === EventType.RoomMessage || isUndecrypted(event)) ? editedId : undefined;
}
