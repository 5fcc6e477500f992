/*
 * Turns the rows of a chat into those to list and the texts of the system lines among them. One
 * pass in the given order drops state events without a line, lets a newer change replace one of
 * its type listed right before it, and gathers the names of like events in a group. Groups get
 * their texts after the pass, when their names are complete.
 */
import { calendarDay } from "../../app/values/calendarDay.ts";
import { isSystemLineEvent } from "../../model/messages/systemLineTypes.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import type { GroupedLine, LineContext } from "./lineContext.ts";
import { findBriefVisits, membershipLine } from "./membershipLine.ts";
import { REPLACING_TYPES, roomChangeLine } from "./roomChangeLine.ts";

export interface ListedRows {
  /** Without the state events that say nothing, or say it in an earlier row's line. */
  events: TimelineEvent[];
  /** The texts of the system rows among them, by event ID. */
  lines: Map<string, string>;
}

interface Group extends GroupedLine {
  eventId: string;
  day: number;
  who: string[];
}

export function buildSystemLines(rows: readonly TimelineEvent[], context: LineContext): ListedRows {
  const creator = rows.find((row) => row.type === "m.room.create")?.sender;
  const briefVisits = findBriefVisits(rows, context.myUserId);
  const events: TimelineEvent[] = [];
  const lines = new Map<string, string>();
  const groups: Group[] = [];

  for (const row of rows) {
    if (!isSystemLineEvent(row)) {
      events.push(row);
      continue;
    }
    if (context.isSelf || briefVisits.has(row.eventId)) continue;
    const line = row.type === "m.room.member" ? membershipLine(row, context, creator) : roomChangeLine(row, context);
    // A row dropped here leaves `events` as it was, so an invitation between two joins doesn't
    // part them.
    if (!line) continue;
    const last = events.at(-1);
    if (typeof line === "string") {
      if (last?.type === row.type && REPLACING_TYPES.has(row.type)) {
        events.pop();
        lines.delete(last.eventId);
      }
      lines.set(row.eventId, line);
    } else {
      const day = calendarDay(row.timestamp);
      const group = groups.at(-1);
      // A group goes on only while its own row is the last one listed: a message in between ends
      // it.
      if (group && group.eventId === last?.eventId && group.kind === line.kind && group.day === day) {
        group.who.push(...line.who);
        continue;
      }
      // `who` is copied, since later rows push their names into it.
      groups.push({ ...line, who: [...line.who], eventId: row.eventId, day });
    }
    events.push(row);
  }
  for (const { eventId, render, who } of groups) lines.set(eventId, render(who));
  return { events, lines };
}
