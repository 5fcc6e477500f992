import type { IEvent, MatrixEvent } from "matrix-js-sdk";
import { isDate } from "../../app/values/isDate.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { keepDroppedKeys } from "../../app/values/keepDroppedKeys.ts";
import { REQUEST_RESPONSE_CONTENT_KEY } from "../../model/cards/agentRequest.ts";
import { GOAL_CONTENT_KEY, GOAL_UPDATE_KEYS } from "../../model/goals/goalContent.ts";
import { TOPIC_CONTENT_KEY, TOPIC_UPDATE_CONTENT_KEY } from "../../model/topics/topicContent.ts";

type Content = Readonly<Record<string, unknown>>;

/** What topics and goals are made of. */
export interface ThreadEvent {
  id: string;
  sender: string;
  ts: number;
  /** As it reads now. A reply that says nothing about a topic, a goal or a card only counts: its words are left out. */
  content: Content;
  /** The edit that it reads by. One that can't be read yet isn't named, so that the next start asks for it again. */
  edit?: string;
}

const MARKS = [
  TOPIC_CONTENT_KEY,
  TOPIC_UPDATE_CONTENT_KEY,
  GOAL_CONTENT_KEY,
  ...GOAL_UPDATE_KEYS,
  REQUEST_RESPONSE_CONTENT_KEY,
];
const NO_WORDS: Content = {};

const recordOf = (value: unknown): Content => (isRecord(value) ? value : NO_WORDS);

export function toThreadEvent(event: MatrixEvent): ThreadEvent {
  const content = keepDroppedKeys(MARKS, recordOf(event.getContent()), firstContentOf(event));
  const time = event.getTs();
  const edit = event.replacingEvent();
  return {
    id: event.getId() ?? "",
    sender: event.getSender() ?? "",
    // Other servers pass on any number.
    ts: isDate(time) ? time : 0,
    content: MARKS.some((key) => key in content) ? content : NO_WORDS,
    edit: edit && !isUndecrypted(edit) ? edit.getId() : undefined,
  };
}

/** What the server counts of a thread along with its first message. The newest reply is that message while there is none. */
export function countedThread({ event_id: rootId = "", unsigned }: Partial<IEvent>): {
  latestId: string;
  count: number;
} {
  const counted: unknown = unsigned?.["m.relations"]?.["m.thread"];
  const { latest_event: latest, count } = isRecord(counted) ? counted : {};
  const latestId = isRecord(latest) ? latest.event_id : undefined;
  return { latestId: typeof latestId === "string" ? latestId : rootId, count: Number(count) || 0 };
}

/** An edit repeats the marks of what it changes, and is neither a root nor an update itself. */
export function firstContentOf(event: MatrixEvent): Content {
  const content = recordOf(event.getOriginalContent());
  const relation = content["m.relates_to"];
  return isRecord(relation) && relation.rel_type === "m.replace" ? NO_WORDS : content;
}

/** A deleted message keeps the type of an encrypted one, and has nothing left to read. */
export function isUndecrypted(event: MatrixEvent): boolean {
  return !event.isRedacted() && (event.isDecryptionFailure() || event.getType() === "m.room.encrypted");
}
