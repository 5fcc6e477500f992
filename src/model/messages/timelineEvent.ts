import { isRecord } from "../../app/values/isRecord.ts";
import type { MessageContent } from "./content/readContent.ts";

type SendStatus = "queued" | "sending" | "sent" | "failed";

export interface ReactionSummary {
  key: string;
  count: number;
  senders: string[];
  /** The signed-in user is among them. */
  reacted: boolean;
}

export interface EditedContent {
  /** The edit's own, once the server has it. */
  eventId?: string;
  body: string;
  formattedBody?: string;
  format?: string;
  mentions?: MessageContent["m.mentions"];
  editedAt: number;
  /** The edit exists only on this device so far. */
  unsent: boolean;
}

/** One row of a chat or a thread. */
export interface TimelineEvent {
  /** The event's ID; of an own message that the server has not confirmed, its transaction ID. */
  eventId: string;
  /** The transaction ID of an own message, also after the server confirmed it: views know the row by it. */
  stableId?: string;
  roomId: string;
  sender: string;
  type: string;
  content: Record<string, unknown>;
  timestamp: number;
  reactions?: ReactionSummary[];
  /** Other members whose read receipt stands at this row. */
  readBy?: string[];
  /** Messages are missing between this row and the next, until the reader gets there. */
  gapBelow?: boolean;
  /** Absent once the server has confirmed the message. */
  sendStatus?: SendStatus;
  editedContent?: EditedContent;
  /** The next three only on lines made from a state event. */
  stateKey?: string;
  prevContent?: Record<string, unknown>;
  prevSender?: string;
  decryptionError?: string;
  decryptionReason?: string;
  /** A failed file that could not be kept on the device: after a reload it can't be sent again. */
  notSavedLocally?: boolean;
  /** A failed file whose source can no longer be read. */
  fileGone?: boolean;
  /** The other side of the direct chat is gone for good. */
  nobodyThere?: boolean;
  /** The server takes nothing of this size. */
  tooLarge?: boolean;
}

/** Under which a thread's rows and its loading state are kept. The rows of a room itself stand under the room ID. */
export function threadKey(roomId: string, rootEventId: string): string {
  return `${roomId}:thread:${rootEventId}`;
}

/** For rows that come back from storage. */
export function isTimelineEvent(value: unknown): value is TimelineEvent {
  return (
    isRecord(value) &&
    typeof value.eventId === "string" &&
    typeof value.roomId === "string" &&
    typeof value.sender === "string" &&
    typeof value.type === "string" &&
    isRecord(value.content) &&
    typeof value.timestamp === "number"
  );
}
