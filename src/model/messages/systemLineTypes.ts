import type { TimelineEvent } from "./timelineEvent.ts";

/** The state that holds a room's rules for agents. */
export const ROOM_RULES_EVENT_TYPE = "com.wyndlark.room_rules";

/** The state events that a chat keeps as rows. */
export const SYSTEM_LINE_EVENT_TYPES: ReadonlySet<string> = new Set([
  "m.room.member",
  "m.room.name",
  "m.room.topic",
  "m.room.avatar",
  "m.room.pinned_events",
  "m.room.join_rules",
  "m.room.create",
  ROOM_RULES_EVENT_TYPE,
]);

export function isSystemLineEvent(row: TimelineEvent): boolean {
  return SYSTEM_LINE_EVENT_TYPES.has(row.type);
}
