/*
 * Renders a goal's notes as Markdown in which links to messages become buttons. MarkdownView gets
 * the link pattern and a render function; each match that names an event of this room becomes a
 * chip, which follows its message and opens it on a click.
 */
import { type ReactNode, useMemo } from "react";
import { MarkdownView } from "../../../app/markup/MarkdownView.tsx";
import type { MarkdownInlineParts } from "../../../app/markup/markdownWithSlots.ts";
import { noteChipLabel } from "../messages/messageLabel.ts";
import { MESSAGE_PERMALINK_PATTERN, permalinkEventId } from "../messages/messagePermalink.ts";
import { openSavedGoalItem } from "../messages/openSavedGoalItem.ts";
import { useReferencedMessage } from "../messages/referencedMessage.ts";

interface NoteProps {
  roomId: string;
  /** Shows a message in the chat. Keep it the same function. */
  onOpen: (eventId: string) => void;
}

/** Notes for reading: links to the room's messages are chips that open them. */
export function GoalNoteText({ roomId, text, onOpen }: NoteProps & { text: string }) {
  // The parts are rebuilt when onOpen changes, which is why the caller should keep it the same
  // function.
  const inline = useMemo<MarkdownInlineParts<ReactNode>>(
    () => ({
      pattern: MESSAGE_PERMALINK_PATTERN,
      render(match, index) {
        // Undefined for a link to another room or to something that is no event ID, and then no
        // chip is made.
        const eventId = permalinkEventId(match, roomId);
        return eventId && <NoteReferenceChip key={index} roomId={roomId} eventId={eventId} onOpen={onOpen} />;
      },
    }),
    [roomId, onOpen],
  );
  return <MarkdownView text={text} inline={inline} />;
}

/**
 * A component of its own, since each chip needs its own hook to follow its message. Until that is
 * known, the label is the general one.
 */
function NoteReferenceChip({ roomId, eventId, onOpen }: NoteProps & { eventId: string }) {
  const message = useReferencedMessage(roomId, eventId);
  return (
    <button
      type="button"
      className="note-chip"
      data-kind={message?.file ? "file" : "link"}
      data-testid="note-ref"
      onClick={() => openSavedGoalItem(roomId, eventId, message, onOpen)}
    >
      {noteChipLabel(message)}
    </button>
  );
}
