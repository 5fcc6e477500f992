import { type MatrixEvent, RelationType, type Room } from "matrix-js-sdk";
import { redactionTargetId } from "../../app/client/events/fetchedEvents.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { withoutKey } from "../../app/values/withoutKey.ts";
import { findNewestEdit } from "../../model/messages/content/resolveEditedContent.ts";

/**
 * Makes the events themselves say what is left of them, for quotes and whoever else reads them. The client applies a
 * deletion only when it arrives live, and only to what it holds: not to what the server has put into a message, such as
 * its newest edit and the last reply of its thread.
 */
export function settleDeletions(room: Room, events: readonly MatrixEvent[]): void {
  const deletions = new Map<string, MatrixEvent>();
  for (const event of events) {
    const targetId = redactionTargetId(event);
    if (targetId) deletions.set(targetId, event);
  }
  for (const event of events) {
    const deletion = deletions.get(event.getId() ?? "");
    if (deletion && !event.isRedacted() && !event.isState()) room.tryApplyRedaction(deletion);
  }
  for (const event of events) {
    const edit = event.replacingEvent();
    // One that came inside the message may be out of force by now, and would come back.
    const editIds = [edit?.getId(), event.replacingEventId()];
    if (edit?.isRedacted() || editIds.some((id) => deletions.has(id ?? ""))) undoDeletedEdit(room, event);
    const thread: unknown = event.getServerAggregatedRelation(RelationType.Thread);
    const lastReply = isRecord(thread) && isRecord(thread.latest_event) ? thread.latest_event.event_id : undefined;
    if (typeof lastReply === "string" && deletions.has(lastReply)) dropBundled(event, RelationType.Thread);
  }
}

/** The edit before it counts again. */
export function undoDeletedEdit(room: Room, event: MatrixEvent): void {
  // Else the client puts it in force anew, whenever the server sends the message again.
  dropBundled(event, RelationType.Replace);
  event.makeReplaced(findNewestEdit(room, event.getId() ?? "", event.getSender() ?? ""));
}

function dropBundled(event: MatrixEvent, relation: RelationType): void {
  const { "m.relations": relations = {}, ...unsigned } = event.getUnsigned();
  event.setUnsigned({ ...unsigned, "m.relations": withoutKey(relations, relation) });
}
