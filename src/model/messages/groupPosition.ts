import { classNames } from "../../app/ui/classNames.ts";
import type { TimelineEvent } from "./timelineEvent.ts";

/** Where a message stands in a run of one sender's messages. */
export type GroupPosition = "standalone" | "first" | "middle" | "last";

const GROUP_WINDOW_MS = 120_000;
const GROUPABLE_TYPES = new Set(["m.room.message", "m.room.encrypted"]);

export function groupPosition(row: TimelineEvent, previous?: TimelineEvent, next?: TimelineEvent): GroupPosition {
  const goesOn = next !== undefined && belongTogether(row, next);
  if (previous && belongTogether(previous, row)) return goesOn ? "middle" : "last";
  return goesOn ? "first" : "standalone";
}

function belongTogether(earlier: TimelineEvent, later: TimelineEvent): boolean {
  return (
    earlier.sender === later.sender &&
    later.timestamp - earlier.timestamp <= GROUP_WINDOW_MS &&
    isGroupable(earlier) &&
    isGroupable(later)
  );
}

const isGroupable = (row: TimelineEvent): boolean => row.stateKey === undefined && GROUPABLE_TYPES.has(row.type);

const POSITION_CLASSES = { standalone: "alone", first: "first run", middle: "middle run", last: "last" };

/** The side of a row, the corners of its bubble, and the room below it. */
export function messageClasses(own: boolean, position: GroupPosition = "standalone"): string {
  return classNames("message", own && "own", POSITION_CLASSES[position]);
}
