import type { MatrixEvent, Room } from "matrix-js-sdk";
import { getClient } from "../../../app/client/clientState.ts";
import type { TimelineEvent } from "../timelineEvent.ts";
import { type MessageContent, readContent } from "./readContent.ts";

export interface ResolvedEdit {
  isEdited: boolean;
  body: string;
  formattedBody?: string;
  format?: string;
  mentions?: MessageContent["m.mentions"];
  editedAt?: number;
}

/** The words of a row as its bubble shows them. The row's own edit wins, since it also knows edits still on their way. */
export function shownContentOf(row: TimelineEvent): ResolvedEdit {
  if (!row.editedContent) return resolveEditedContent(row.eventId, row.roomId, row.content, row.sender);
  const { body, formattedBody, format, mentions, editedAt } = row.editedContent;
  return { isEdited: true, body, formattedBody, format, mentions, editedAt };
}

/** The words of a message after the newest edit by its own sender. */
export function resolveEditedContent(
  eventId: string,
  roomId: string,
  content: Readonly<Record<string, unknown>>,
  sender: string,
): ResolvedEdit {
  const asSent = { isEdited: false, ...wordsOf(readContent(content)) };
  const room = getClient()?.getRoom(roomId);
  if (!room) return asSent;
  try {
    const edit = findNewestEdit(room, eventId, sender);
    if (!edit) {
      // An edit that came bundled with its message is in the content already.
      const bundled = room.findEventById(eventId)?.replacingEvent();
      const stands = bundled?.getSender() === sender && !bundled.isRedacted();
      return stands ? { ...asSent, isEdited: true, editedAt: bundled.getTs() } : asSent;
    }
    const edited = readContent(edit.getOriginalContent())["m.new_content"] ?? {};
    return { ...wordsOf(edited), body: edited.body ?? asSent.body, isEdited: true, editedAt: edit.getTs() };
  } catch (error) {
    // The message as it was sent is better than none.
    console.error("[resolveEditedContent] Error resolving edits:", error);
    return asSent;
  }
}

/** Of those that the client holds and that weren't deleted. Of two with the same time, the later counts. */
export function findNewestEdit(room: Room, eventId: string, sender: string): MatrixEvent | undefined {
  const { relations } = room.getUnfilteredTimelineSet();
  const edits = relations.getChildEventsForEvent(eventId, "m.replace", "m.room.message")?.getRelations() ?? [];
  return edits
    .filter((edit) => edit.getSender() === sender && !edit.isRedacted())
    .reduce<MatrixEvent | undefined>(
      (newest, edit) => (newest && newest.getTs() > edit.getTs() ? newest : edit),
      undefined,
    );
}

/** What can be read of a message, or of the new content in an edit. */
export function wordsOf(content: MessageContent): Omit<ResolvedEdit, "isEdited" | "editedAt"> {
  const { body = "", formatted_body: formattedBody, format, "m.mentions": mentions } = content;
  return { body, formattedBody, format, mentions };
}
