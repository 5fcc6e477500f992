import { EventType, type IEvent, type MatrixEvent, RelationType } from "matrix-js-sdk";
import { hashText } from "../../../app/values/hashText.ts";
import { isRecord } from "../../../app/values/isRecord.ts";
import { TOPIC_UPDATE_CONTENT_KEY } from "../../topics/topicContent.ts";

/** One event as it lies in the database. What came in encrypted stays encrypted. */
export interface KeptHistoryEvent {
  key: string;
  roomId: string;
  ts: number;
  /** It is a message of its own, and counts toward the limits of what is kept and put back. */
  counts: boolean;
  raw: Partial<IEvent>;
}

export const historyEventKey = (roomId: string, eventId: string): string => `${roomId}|${eventId}`;

export function isKeptHistoryEvent(value: unknown): value is KeptHistoryEvent {
  return (
    isRecord(value) &&
    typeof value.key === "string" &&
    typeof value.ts === "number" &&
    typeof value.counts === "boolean" &&
    isRecord(value.raw) &&
    typeof value.raw.event_id === "string"
  );
}

/** Edits and changes of topics only ride along with the messages, like everything that is no message. */
export function countsTowardHistory(event: MatrixEvent): boolean {
  if (event.getType() === EventType.RoomMessageEncrypted) return true;
  if (event.getType() !== EventType.RoomMessage) return false;
  // What was encrypted can be anything, also a text.
  const isTopicChange = event.getOriginalContent()[TOPIC_UPDATE_CONTENT_KEY] !== undefined;
  return !isTopicChange && !event.isRelation(RelationType.Replace);
}

/** Tells whether the stored copy is still the event as it is now. Short: one stays in memory for each event. */
export function keptFingerprint(raw: Partial<IEvent>, counts: boolean): string {
  const text = JSON.stringify(raw);
  return `${counts} ${text.length} ${hashText(text)}`;
}
