import type { MatrixClient } from "matrix-js-sdk";
import { isRefusal } from "../../../app/client/sending/isRefusal.ts";
import { appendToDraft } from "../../composer/text/appendToDraft.ts";
import { contentOf, editTargetOf, type OwnMessage, ownMessagesOf } from "./ownMessages.ts";
import { dropEditsOf } from "./withdrawOwnMessage.ts";

/**
 * While an edit waited for a line, its message may have been deleted elsewhere: nobody would ever see the new words, not
 * even their writer. They go back into the chat's box. Answers whether that was so.
 */
export async function returnLateEdit(client: MatrixClient, message: OwnMessage, signal: AbortSignal): Promise<boolean> {
  const targetId = editTargetOf(message);
  if (!targetId || !(await isDeleted(client, message.row.roomId, targetId))) return false;
  signal.throwIfAborted();
  const { roomId, sender } = message.row;
  const newest = ownMessagesOf(roomId).findLast((edit) => editTargetOf(edit) === targetId) ?? message;
  appendToDraft(sender, roomId, contentOf(newest)["m.new_content"]?.body ?? "");
  dropEditsOf(client, roomId, targetId, "all");
  return true;
}

/** Only the server knows: the sync that tells of it may still be on its way, or leave it out. */
async function isDeleted(client: MatrixClient, roomId: string, eventId: string): Promise<boolean> {
  try {
    return (await client.fetchRoomEvent(roomId, eventId)).unsigned?.redacted_because !== undefined;
  } catch (error) {
    if (isRefusal(error)) return false;
    throw error;
  }
}
