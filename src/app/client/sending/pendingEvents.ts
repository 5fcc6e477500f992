import { EventStatus, type ISendEventResponse, type MatrixClient, type MatrixEvent } from "matrix-js-sdk";
import type { RoomMessageEventContent } from "matrix-js-sdk/lib/@types/events.js";
import { findRemoteIdForTxn } from "../events/eventLookups.ts";
import { SendNotReadyError } from "./sendGuard.ts";
import { whileLineHolds } from "./whileLineHolds.ts";

/** Hands an event to the client for the first time. */
type StartSend = (txnId: string) => Promise<ISendEventResponse>;

const underWay = new Map<string, Promise<string>>();

/**
 * One try to get an event to the server, the first or any later one, always under the same transaction ID. Gives the
 * event's ID. After a failure the client keeps the event for the next try.
 */
export function deliver(client: MatrixClient, roomId: string, txnId: string, start: StartSend): Promise<string> {
  const delivery =
    underWay.get(txnId) ??
    startOrResend(client, roomId, txnId, start)
      .catch((error: unknown) => {
        // Only the answer was lost: the sync has brought the event meanwhile.
        const eventId = findRemoteIdForTxn(client, roomId, txnId);
        if (eventId) return eventId;
        throw error;
      })
      .finally(() => underWay.delete(txnId));
  underWay.set(txnId, delivery);
  return delivery;
}

export function messageSend(client: MatrixClient, roomId: string, content: object): StartSend {
  // The library's type lists the kinds of message that it knows, without keys of the app's own.
  return (txnId) => client.sendMessage(roomId, withWholeLetters(content) as RoomMessageEventContent, txnId);
}

/** A pasted text or a file's name can hold half an emoji. No message goes out with that, and the others of its room wait. */
function withWholeLetters(content: object): object {
  return JSON.parse(JSON.stringify(content), makeWhole);
}

const makeWhole = (_key: string, value: unknown) => (typeof value === "string" ? value.toWellFormed() : value);

async function startOrResend(client: MatrixClient, roomId: string, txnId: string, start: StartSend): Promise<string> {
  const room = client.getRoom(roomId);
  if (!room) throw new SendNotReadyError();
  const eventId = findRemoteIdForTxn(client, roomId, txnId);
  if (eventId) return eventId;

  let event = room.getEventForTxnId(txnId);
  if (!event) {
    try {
      return (await start(txnId)).event_id;
    } catch (error) {
      // The client turns a new event down, untried, while another of its room has failed. A resend it lets through.
      event = room.getEventForTxnId(txnId);
      if (event?.status !== EventStatus.NOT_SENT || event.error) throw error;
    }
  }
  if (event.status === EventStatus.CANCELLED && event.error) throw event.error;
  return (await client.resendEvent(event, room)).event_id;
}

/** The client's own record of an event that the sync has not brought back yet. */
export function pendingEventOf(client: MatrixClient, roomId: string, txnId: string): MatrixEvent | undefined {
  return client.getRoom(roomId)?.getEventForTxnId(txnId);
}

/** False when its request may be on the way. Else its transaction ID can't be used again in this page. */
export function cancelIfPossible(client: MatrixClient, event: MatrixEvent | undefined): boolean {
  if (event?.status !== EventStatus.NOT_SENT && event?.status !== EventStatus.ENCRYPTING) return false;
  client.cancelPendingEvent(event);
  return true;
}

/**
 * For what the user is told about when it fails: it must not happen later after all. Where somebody watches a button
 * meanwhile, it fails soon after the line.
 */
export async function sendOrCancel(
  client: MatrixClient,
  roomId: string,
  start: StartSend,
  { watched = false } = {},
): Promise<string> {
  const txnId = client.makeTxnId();
  const delivery = deliver(client, roomId, txnId, start);
  const cancel = () => cancelIfPossible(client, pendingEventOf(client, roomId, txnId));
  if (watched) {
    try {
      return await whileLineHolds(delivery);
    } catch (error) {
      // What may have left by then is waited for.
      if (cancel()) throw error;
    }
  }
  try {
    return await delivery;
  } catch (error) {
    cancel();
    throw error;
  }
}

export function sendMessageOrCancel(client: MatrixClient, roomId: string, content: object): Promise<string> {
  return sendOrCancel(client, roomId, messageSend(client, roomId, content));
}
