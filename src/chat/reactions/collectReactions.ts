import { EventStatus, EventType, type MatrixEvent, type Room } from "matrix-js-sdk";
import { deletedIds, loadedEvents } from "../../app/client/events/loadedEvents.ts";
import { relationOf } from "../../model/messages/content/eventContent.ts";
import { changeRows } from "../../model/messages/roomTimelines.ts";
import type { ReactionSummary } from "../../model/messages/timelineEvent.ts";
import { isSameValue } from "../timeline/sameRow.ts";
import { foundReactions } from "./foundReactions.ts";

/** The reactions that stand, with the user's own that are on their way. */
export function standingReactions(room: Room): MatrixEvent[] {
  const onTheirWay = room.getPendingEvents().filter((event) => event.status !== EventStatus.NOT_SENT);
  const events = [...foundReactions(room), ...loadedEvents(room), ...onTheirWay];
  const deleted = deletedIds(events);
  return events.filter((event) => event.getType() === EventType.Reaction && !deleted.has(event.getId() ?? ""));
}

/** The reactions of a whole room, by the message they are on. Keys stand in the order of their first use. */
export function indexReactions(room: Room): Map<string, ReactionSummary[]> {
  const index = new Map<string, ReactionSummary[]>();
  for (const reaction of standingReactions(room)) {
    const { event_id: targetId, key } = relationOf(reaction) ?? {};
    const sender = reaction.getSender();
    if (!targetId || !key || !sender) continue;
    const summaries = index.get(targetId) ?? [];
    index.set(targetId, summaries);
    let summary = summaries.find((known) => known.key === key);
    if (!summary) summaries.push((summary = { key, count: 0, senders: [], reacted: false }));
    if (summary.senders.includes(sender)) continue;
    summary.count = summary.senders.push(sender);
    summary.reacted ||= sender === room.myUserId;
  }
  return index;
}

/** Counts anew, in the room and its threads. */
export function refreshReactions(room: Room): void {
  const index = indexReactions(room);
  changeRows(room.roomId, (row) => {
    const reactions = index.get(row.eventId) ?? [];
    return isSameValue(row.reactions ?? [], reactions) ? row : { ...row, reactions };
  });
}
