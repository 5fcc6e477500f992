import { EventStatus, type ISendEventResponse, type MatrixClient, type MatrixEvent } from "matrix-js-sdk";
import { deliver, messageSend, pendingEventOf } from "../../app/client/sending/pendingEvents.ts";
import { isServerEventId } from "../../model/messages/content/isServerEventId.ts";
import { threadContent } from "../../model/messages/content/textContent.ts";
import { translate } from "../../text/translate.ts";
import { withdrawOlderChange } from "./withdrawOlderChange.ts";

interface ScopedSend {
  txnId: string;
  /** After a failure: the client's own record, which is sent again once the line is back. */
  event?: MatrixEvent;
}

/** Under way, or failed so far. */
const scopedSends = new Map<string, ScopedSend>();

/**
 * Sends a message into a goal's thread. One that fails goes out later all the same, so whoever may ask for it again
 * names a scope: within it, the same change is one event however often it is asked for.
 */
export async function sendGoalChange(
  client: MatrixClient,
  roomId: string,
  rootId: string,
  content: object,
  scope?: string,
): Promise<ISendEventResponse> {
  const key = scope && [scope, roomId, rootId, JSON.stringify(content)].join("|");
  const known = key ? scopedSends.get(key) : undefined;
  const sentAs = known?.event?.getId() ?? "";
  if (key && isServerEventId(sentAs)) {
    scopedSends.delete(key);
    return { event_id: sentAs };
  }

  // What the server has refused can't be sent again under its old ID.
  const earlier = known?.event?.status === EventStatus.CANCELLED ? undefined : known;
  const txnId = earlier?.txnId ?? client.makeTxnId();
  if (key) scopedSends.set(key, { ...earlier, txnId });
  const reply = threadContent({ ...content }, rootId);
  withdrawOlderChange(client, roomId, rootId, { content: reply, txnId });
  try {
    const send = messageSend(client, roomId, reply);
    const eventId = await deliver(client, roomId, txnId, send);
    if (key) scopedSends.delete(key);
    return { event_id: eventId };
  } catch (error) {
    if (key) scopedSends.set(key, { txnId, event: pendingEventOf(client, roomId, txnId) ?? earlier?.event });
    throw earlier ? new Error(translate("shared.errors.changeNotSent"), { cause: error }) : error;
  }
}
