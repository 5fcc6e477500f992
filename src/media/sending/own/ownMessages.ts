import { compareTransactionIds } from "../../../app/client/sending/compareTransactionIds.ts";
import { type MessageContent, readContent } from "../../../model/messages/content/readContent.ts";
import { wordsOf } from "../../../model/messages/content/resolveEditedContent.ts";
import { threadKey, type TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import type { OutgoingFile } from "../../attachments/outgoingFile.ts";

/** A text, an edit or a file of the user's, from the press of Send until the sync brings the server's copy. */
export interface OwnMessage {
  readonly txnId: string;
  /** As it shows now. Its content is the one that is sent, a file's once it is uploaded. An edit's row stands in no list. */
  row: TimelineEvent;
  /** The thread in whose box an edit was written: its content doesn't tell. */
  threadId?: string;
  file?: OutgoingFile;
  /** Since it was written, something may have happened elsewhere that nobody heard of here. */
  hadToWait?: boolean;
  /** It is not tried again by itself. */
  refused?: boolean;
  /** Syncs that have ended without it since the server answered with its ID. */
  missedSyncs?: number;
}

/** By transaction ID. */
export const ownMessages = new Map<string, OwnMessage>();

/** Transaction IDs of messages that the user deleted before they were known to have arrived. */
export const withdrawnMessages = new Set<string>();

type Written = Pick<TimelineEvent, "roomId" | "sender" | "content" | "timestamp"> & Pick<OwnMessage, "threadId">;

export function newOwnMessage(txnId: string, { roomId, sender, content, timestamp, threadId }: Written): OwnMessage {
  const row: TimelineEvent = {
    eventId: txnId,
    stableId: txnId,
    roomId,
    sender,
    type: "m.room.message",
    content,
    timestamp,
    reactions: [],
    readBy: [],
    sendStatus: "queued",
  };
  return { txnId, row, threadId };
}

/** In the order in which they were written. */
export function ownMessagesOf(roomId: string): OwnMessage[] {
  return [...ownMessages.values()]
    .filter(({ row }) => row.roomId === roomId)
    .toSorted((one, other) => compareTransactionIds(one.txnId, other.txnId));
}

export const contentOf = ({ row }: OwnMessage): MessageContent => readContent(row.content);

function relatedId(message: OwnMessage, type: string): string | undefined {
  const relation = contentOf(message)["m.relates_to"];
  return relation?.rel_type === type ? relation.event_id : undefined;
}

export const editTargetOf = (message: OwnMessage): string | undefined => relatedId(message, "m.replace");

export const repliedIdOf = (message: OwnMessage): string | undefined =>
  contentOf(message)["m.relates_to"]?.["m.in_reply_to"]?.event_id;

/** Not an edit, which has no place in any other chat. */
export const isUnsentMessage = (message: OwnMessage): boolean =>
  message.row.sendStatus !== "sent" && !editTargetOf(message);

/** The chat or thread that shows it; of an edit, the one in whose box it was written. */
export function listKeyOf(message: OwnMessage): string {
  const rootId = message.threadId ?? relatedId(message, "m.thread");
  return rootId ? threadKey(message.row.roomId, rootId) : message.row.roomId;
}

/** What an edit makes of the message that it changes. On a good line it is out before anybody could read that it isn't. */
export function editedContentOf(edit: OwnMessage): TimelineEvent["editedContent"] {
  const { sendStatus, timestamp } = edit.row;
  const isOut = sendStatus === undefined || sendStatus === "sent";
  const words = wordsOf(contentOf(edit)["m.new_content"] ?? {});
  return { ...words, editedAt: timestamp, unsent: edit.hadToWait === true && !isOut };
}
