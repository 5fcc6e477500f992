import type { MatrixClient } from "matrix-js-sdk";
import { isRefusal } from "../../../app/client/sending/isRefusal.ts";
import { readBareHtml } from "../../../model/messages/mentions/htmlMentions.ts";
import { appendToDraft } from "../../composer/text/appendToDraft.ts";
import { contentOf, editTargetOf, listKeyOf, type OwnMessage, ownMessagesOf } from "./ownMessages.ts";
import { dropEditsOf } from "./withdrawOwnMessage.ts";

/** An edit that nothing holds up goes out sooner. */
const HELD_UP_MS = 3000;

/**
 * While an edit waited for a line, its message may have been deleted elsewhere: nobody would ever see the new words, not
 * even their writer. They go back into the box that they were written in. Answers whether that was so.
 */
export async function returnLateEdit(client: MatrixClient, message: OwnMessage, signal: AbortSignal): Promise<boolean> {
  const targetId = editTargetOf(message);
  if (!targetId || !(await isDeleted(client, message, targetId))) return false;
  signal.throwIfAborted();
  const { roomId, sender } = message.row;
  const newest = ownMessagesOf(roomId).findLast((edit) => editTargetOf(edit) === targetId) ?? message;
  const { body = "", formatted_body: html = "" } = contentOf(newest)["m.new_content"] ?? {};
  const markdown = readBareHtml(html) === undefined;
  appendToDraft(sender, listKeyOf(newest), body, { targetDeleted: true, markdown });
  dropEditsOf(client, roomId, targetId, "all");
  return true;
}

async function isDeleted(client: MatrixClient, { row, hadToWait }: OwnMessage, targetId: string): Promise<boolean> {
  if (client.getRoom(row.roomId)?.findEventById(targetId)?.isRedacted()) return true;
  if (!hadToWait && Date.now() - row.timestamp < HELD_UP_MS) return false;
  try {
    // The sync that tells of it may still be on its way, or leave it out.
    return (await client.fetchRoomEvent(row.roomId, targetId)).unsigned?.redacted_because !== undefined;
  } catch (error) {
    if (isRefusal(error)) return false;
    throw error;
  }
}
