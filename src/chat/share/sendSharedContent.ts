import type { MatrixClient } from "matrix-js-sdk";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { pause } from "../../app/waiting/pause.ts";
import { appendToDraft } from "../../media/composer/text/appendToDraft.ts";
import { type OwnMessage, ownMessages, ownMessagesOf } from "../../media/sending/own/ownMessages.ts";
import { withdrawOwnMessage } from "../../media/sending/own/withdrawOwnMessage.ts";
import { submitMessage } from "../../media/sending/submitMessage.ts";
import { readOutbox } from "../../model/unsent/outbox.ts";
import { holdPendingShare } from "./pendingShare.ts";
import { composeSharedText, type SharedContent, useShareStore } from "./shareStore.ts";

const CHECK_INTERVAL_MS = 250;

/**
 * Sends a share as the composer would: all of it is kept on the device, and the room's queue does the rest. Answers
 * false when the text could be neither kept nor sent; it then waits in the chat's draft.
 */
export async function sendSharedContent(roomId: string, shared: SharedContent, note: string): Promise<boolean> {
  const client = getClient();
  const userId = useSessionStore.getState().userId ?? "";
  const body = composeSharedText(shared.text, note);
  if (!client) {
    if (body) appendToDraft(userId, roomId, body);
    return false;
  }

  const dropPendingShare = holdPendingShare();
  const earlier = new Set(ownMessages.keys());
  submitMessage({ roomId, files: shared.files, text: body ? { body } : undefined });
  const pieces = ownMessagesOf(roomId).filter(({ txnId }) => !earlier.has(txnId));
  // All of it was too large, and the dialog says so.
  if (pieces.length === 0) useShareStore.getState().tell(null);
  const outbox = readOutbox(userId);
  const unkeptText = pieces.find(({ txnId, file }) => !file && !outbox.has(txnId));
  await Promise.all(pieces.map(({ file }) => file?.kept));
  dropPendingShare();

  if (!unkeptText || !(await isHeldUp(client, unkeptText))) return true;
  console.error("[share] Couldn't send the shared text:", new Error("The device has no room to keep it"));
  // Or the queue would send it later after all, and the user once more.
  withdrawOwnMessage(client, unkeptText);
  appendToDraft(userId, roomId, body);
  return false;
}

/** Whether its try fails before it is sent, or that of a message which it has to wait for. */
async function isHeldUp(client: MatrixClient, message: OwnMessage): Promise<boolean> {
  while (getClient() === client && ownMessages.has(message.txnId) && message.row.sendStatus !== "sent") {
    const inRoom = ownMessagesOf(message.row.roomId);
    const ahead = inRoom.slice(0, inRoom.indexOf(message)).filter(({ refused }) => !refused);
    if ([...ahead, message].some(({ row }) => row.sendStatus === "failed")) return true;
    await pause(CHECK_INTERVAL_MS);
  }
  return false;
}
