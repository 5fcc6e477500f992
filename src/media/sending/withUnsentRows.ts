import { compareTransactionIds } from "../../app/client/sending/compareTransactionIds.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { editedContentOf, editTargetOf, listKeyOf, type OwnMessage, ownMessages } from "./own/ownMessages.ts";

/** A chat's or a thread's rows as the server has them, with the user's messages and edits that are still on their way. */
export function withUnsentRows(key: string, rows: readonly TimelineEvent[]): readonly TimelineEvent[] {
  if (ownMessages.size === 0) return rows;
  const known = new Set(rows.flatMap(({ eventId, stableId }) => [eventId, stableId]));
  const edits = new Map<string, OwnMessage>();
  const unsent: TimelineEvent[] = [];
  for (const message of [...ownMessages.values()].toSorted((a, b) => compareTransactionIds(a.txnId, b.txnId))) {
    const targetId = editTargetOf(message);
    if (targetId) edits.set(targetId, message);
    else if (listKeyOf(message) === key && !known.has(message.txnId) && !known.has(message.row.eventId)) {
      unsent.push(message.row);
    }
  }
  return [...rows, ...unsent].map((row) => {
    const edit = edits.get(row.eventId);
    return edit ? { ...row, editedContent: editedContentOf(edit) } : row;
  });
}
