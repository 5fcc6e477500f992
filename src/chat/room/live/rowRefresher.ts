import { EventType, type MatrixEvent } from "matrix-js-sdk";
import { DecryptionFailureCode } from "matrix-js-sdk/lib/crypto-api/index.js";
import { withoutEmptyFields } from "../../../app/values/withoutEmptyFields.ts";
import { changeRows, removeRowEverywhere } from "../../../model/messages/roomTimelines.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { fetchEarlierMessagesOnce } from "../../../rooms/direct/earlierMessages.ts";
import { keepIfSame } from "../../timeline/sameRow.ts";
import { undoDeletedEdit } from "../../timeline/settleDeletions.ts";
import type { OpenChat } from "../openChat.ts";
import { messageRow, roleOf } from "../rows/eventRows.ts";
import { showEvent, showInSummaries } from "./showEvent.ts";

const BATCH_MS = 30;

interface RowRefresher {
  onDecrypted(event: MatrixEvent): void;
  /** An edit changes more than the words: the state of a card, the mark of a progress. */
  onReplaced(event: MatrixEvent): void;
}

/** Keeps rows up with events that say something else than when they were shown. Keys come in bursts: one write for each. */
export function makeRowRefresher(chat: OpenChat): RowRefresher {
  const changed = new Map<string, MatrixEvent>();
  let timer: ReturnType<typeof setTimeout> | undefined;

  function writeChanged(): void {
    clearTimeout(timer);
    timer = undefined;
    const refreshed: TimelineEvent[] = [];
    const withoutRow = new Map(changed);
    changeRows(chat.roomId, (row) => {
      const event = changed.get(row.eventId);
      withoutRow.delete(row.eventId);
      if (!event || event.isRedacted()) return row;
      const current = keepIfSame(row, withCurrentContent(row, event));
      if (current !== row) refreshed.push(current);
      return current;
    });
    changed.clear();
    // The list of threads shows some of them all the same.
    for (const event of withoutRow.values()) {
      if (!event.isRedacted() && !event.isDecryptionFailure()) refreshed.push(messageRow(event, chat.roomId));
    }
    for (const row of refreshed) showInSummaries(row);
  }

  function refresh(event: MatrixEvent): void {
    changed.set(event.getId() ?? "", event);
    timer ??= setTimeout(writeChanged, BATCH_MS);
  }

  chat.closed.addEventListener("abort", writeChanged);
  return {
    onReplaced(event) {
      // The client may still be reading an edit when its deletion comes, and puts it in force after that.
      if (event.replacingEvent()?.isRedacted()) undoDeletedEdit(chat.room, event);
      refresh(event);
    },
    onDecrypted(event) {
      if (event.decryptionFailureReason === DecryptionFailureCode.HISTORICAL_MESSAGE_USER_NOT_JOINED) {
        fetchEarlierMessagesOnce(chat.client, chat.roomId);
      }
      const role = roleOf(event);
      if (role.kind === "message" || role.kind === "threadReply") return refresh(event);
      // It stood as a message for as long as nobody could tell.
      if (event.getType() !== EventType.CallInvite) removeRowEverywhere(chat.roomId, event.getId() ?? "");
      if (role.kind !== "edit") return showEvent(chat, event);
      const target = chat.room.findEventById(role.target);
      if (target) refresh(target);
      showEvent(chat, event);
    },
  };
}

function withCurrentContent(row: TimelineEvent, event: MatrixEvent): TimelineEvent {
  const { type, content, decryptionError, decryptionReason, editedContent } = messageRow(event, row.roomId);
  return withoutEmptyFields({
    ...row,
    type,
    content,
    decryptionError,
    decryptionReason,
    editedContent: row.editedContent ?? editedContent,
  });
}
