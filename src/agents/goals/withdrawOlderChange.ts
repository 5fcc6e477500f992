import type { MatrixClient } from "matrix-js-sdk";
import { isRecord } from "../../app/values/isRecord.ts";
import { listKeyOf, ownMessagesOf } from "../../media/sending/own/ownMessages.ts";
import { withdrawOwnMessage } from "../../media/sending/own/withdrawOwnMessage.ts";
import { GOAL_UPDATE_KEYS } from "../../model/goals/goalContent.ts";
import { threadKey } from "../../model/messages/timelineEvent.ts";

type Content = Readonly<Record<string, unknown>>;

/**
 * A change that failed goes out later all the same. When a newer one of the same thing is sent, it must not: it would
 * bring back what the user has replaced.
 */
export function withdrawOlderChange(
  client: MatrixClient,
  roomId: string,
  rootId: string,
  newer: { content: Content; txnId: string },
): void {
  const subject = subjectOf(newer.content);
  for (const message of subject ? ownMessagesOf(roomId) : []) {
    if (message.txnId === newer.txnId || listKeyOf(message) !== threadKey(roomId, rootId)) continue;
    if (subjectOf(message.row.content) === subject) withdrawOwnMessage(client, message);
  }
}

/** Of several changes with one subject only the last counts: what the goal says of a message, its status, its notes. */
function subjectOf(content: Content): string | undefined {
  const key = GOAL_UPDATE_KEYS.find((each) => isRecord(content[each]));
  const change = key && content[key];
  return isRecord(change) && typeof change.event_id === "string" ? change.event_id : key;
}
