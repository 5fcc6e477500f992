import { EventType, type MatrixEvent, RelationType } from "matrix-js-sdk";
import { withoutEmptyFields } from "../../../app/values/withoutEmptyFields.ts";
import { relationOf } from "../../../model/messages/content/eventContent.ts";
import { readContent } from "../../../model/messages/content/readContent.ts";
import { wordsOf } from "../../../model/messages/content/resolveEditedContent.ts";
import { toTimelineEvent } from "../../../model/messages/content/toTimelineEvent.ts";
import { SYSTEM_LINE_EVENT_TYPES } from "../../../model/messages/systemLineTypes.ts";
import type { EditedContent, TimelineEvent } from "../../../model/messages/timelineEvent.ts";

/** What an event is to a chat. `target` is the message that it changes, or the root of the thread that it answers in. */
type EventRole =
  | { kind: "message" | "call" | "system" | "reaction" | "other" }
  | { kind: "edit" | "threadReply"; target: string };

/** Relations travel in the clear: most events have their role before they are decrypted. */
export function roleOf(event: MatrixEvent): EventRole {
  const type = event.getType();
  if (type.startsWith("m.call.")) return { kind: "call" };
  if (type === EventType.Reaction) return { kind: "reaction" };
  if (SYSTEM_LINE_EVENT_TYPES.has(type)) return { kind: event.isState() ? "system" : "other" };
  if (type !== EventType.RoomMessage && type !== EventType.RoomMessageEncrypted) return { kind: "other" };
  const { rel_type: relation, event_id: target } = relationOf(event) ?? {};
  if (target && relation === RelationType.Replace) return { kind: "edit", target };
  if (target && relation === RelationType.Thread) return { kind: "threadReply", target };
  return { kind: "message" };
}

/** Nothing for an edit that can't be read yet, or has no new content. */
export function editedContentOf(edit: MatrixEvent): EditedContent | undefined {
  const content = readContent(edit.getOriginalContent())["m.new_content"];
  if (!content) return undefined;
  return withoutEmptyFields({ eventId: edit.getId(), ...wordsOf(content), editedAt: edit.getTs(), unsent: false });
}

/** The row with the newest of these edits that its own sender made, unless it shows a newer one already. */
export function withNewestEdit(row: TimelineEvent, edits: readonly MatrixEvent[]): TimelineEvent {
  let newest = row;
  for (const edit of edits) {
    const editedContent = edit.getSender() === row.sender ? editedContentOf(edit) : undefined;
    const shownAt = newest.editedContent?.unsent === false ? newest.editedContent.editedAt : 0;
    if (!editedContent || editedContent.editedAt < shownAt) continue;
    // Words that are added to a file leave it its name, which until then were its only words.
    const { filename } = readContent(edit.getOriginalContent())["m.new_content"] ?? {};
    newest = { ...newest, editedContent, ...(filename && { content: { ...newest.content, filename } }) };
  }
  return newest;
}

export function messageRow(event: MatrixEvent, roomId: string): TimelineEvent {
  const row = toTimelineEvent(event, roomId);
  const edit = event.replacingEvent();
  if (!edit) return row;
  // The client gives an empty content while the edit can't be read, and applies an edit that hasn't gone out.
  if (edit.status || !editedContentOf(edit)) return { ...row, content: readContent(event.getOriginalContent()) };
  return withNewestEdit(row, [edit]);
}

export function systemRow(event: MatrixEvent, roomId: string): TimelineEvent {
  const { prev_sender: prevSender } = event.getUnsigned();
  return withoutEmptyFields({
    ...toTimelineEvent(event, roomId),
    stateKey: event.getStateKey(),
    prevContent: readContent(event.getPrevContent()),
    prevSender,
  });
}
