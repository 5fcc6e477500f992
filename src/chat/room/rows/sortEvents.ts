import type { MatrixEvent } from "matrix-js-sdk";
import { deletedIds } from "../../../app/client/events/loadedEvents.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { messageRow, roleOf, systemRow } from "./eventRows.ts";
import { foldCalls } from "./foldCallEvents.ts";

export interface SortedEvents {
  /** Messages, then calls, then changes of the room: the order that rows of equal time keep. */
  rows: TimelineEvent[];
  /** By the thread's root, in the order in which the threads were first met. */
  replies: Map<string, TimelineEvent[]>;
  /** By the message that they change. */
  edits: Map<string, MatrixEvent[]>;
  deleted: Set<string>;
}

function fileUnder<Item>(files: Map<string, Item[]>, key: string, item: Item): void {
  const file = files.get(key);
  if (file) file.push(item);
  else files.set(key, [item]);
}

/** Sorts a room's events by what they become. */
export function sortEvents(events: readonly MatrixEvent[], roomId: string): SortedEvents {
  const sorted: SortedEvents = { rows: [], replies: new Map(), edits: new Map(), deleted: deletedIds(events) };
  const calls: MatrixEvent[] = [];
  const changes: TimelineEvent[] = [];
  for (const event of events) {
    if (sorted.deleted.has(event.getId() ?? "")) continue;
    try {
      const role = roleOf(event);
      if (role.kind === "message") sorted.rows.push(messageRow(event, roomId));
      else if (role.kind === "threadReply") fileUnder(sorted.replies, role.target, messageRow(event, roomId));
      else if (role.kind === "edit") fileUnder(sorted.edits, role.target, event);
      else if (role.kind === "call") calls.push(event);
      else if (role.kind === "system") changes.push(systemRow(event, roomId));
    } catch (error) {
      // Anyone in the room can send anything; one event must not keep the chat from opening.
      console.warn("[ChatView] Skipped an event that can't be read:", event.getId(), error);
    }
  }
  sorted.rows = [...sorted.rows, ...foldCalls(calls, roomId), ...changes];
  return sorted;
}
