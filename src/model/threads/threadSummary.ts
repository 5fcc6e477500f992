import { isRecord } from "../../app/values/isRecord.ts";
import { translate } from "../../text/translate.ts";

/** A message as one line of plain text. */
export interface ThreadMessagePreview {
  /** By it, an edit, a deletion or a late key finds the message, also where no row is loaded. */
  eventId?: string;
  sender: string;
  body: string;
  timestamp: number;
}

export interface ThreadSummary {
  rootEventId: string;
  roomId: string;
  rootMessage: ThreadMessagePreview;
  replyCount: number;
  lastReply?: ThreadMessagePreview;
  /** Who wrote the root and the replies, in the order in which they came in. */
  participants: string[];
}

export const lastActivityOf = (thread: ThreadSummary): number =>
  thread.lastReply?.timestamp || thread.rootMessage.timestamp;

/** Stands for who wrote a first message that isn't known. */
export const UNKNOWN_SENDER = "Unknown";

const PLACEHOLDER_BODIES = [
  translate("shared.previews.thread"),
  translate("shared.previews.threadLoading"),
  translate("shared.previews.messageNotLoaded"),
];

/** Whether a preview only stands for a message that isn't known yet. */
export function isPlaceholderThreadMessage({ sender, body }: ThreadMessagePreview): boolean {
  return !sender || sender === UNKNOWN_SENDER || !body || PLACEHOLDER_BODIES.includes(body);
}

function isMessagePreview(value: unknown): value is ThreadMessagePreview {
  return (
    isRecord(value) &&
    typeof value.sender === "string" &&
    typeof value.body === "string" &&
    typeof value.timestamp === "number"
  );
}

/** For summaries that come back from storage. */
export function isThreadSummary(value: unknown): value is ThreadSummary {
  return (
    isRecord(value) &&
    typeof value.rootEventId === "string" &&
    typeof value.roomId === "string" &&
    isMessagePreview(value.rootMessage) &&
    typeof value.replyCount === "number" &&
    (value.lastReply === undefined || isMessagePreview(value.lastReply)) &&
    Array.isArray(value.participants) &&
    value.participants.every((userId) => typeof userId === "string")
  );
}
