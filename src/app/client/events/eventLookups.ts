import type { IEvent, MatrixClient, MatrixEvent } from "matrix-js-sdk";
import { asMessage } from "./readAsMessages.ts";

type RawEvent = Partial<IEvent>;

const CONTEXT_WINDOWS_PER_ROOM = 5;

const contextWindowsByRoom = new Map<string, readonly (readonly RawEvent[])[]>();

/** Only own messages have one: from this page, or told by the server to the device that sent them. */
export const transactionIdOf = (event: MatrixEvent): string | undefined =>
  event.getTxnId() ?? event.getUnsigned().transaction_id;

/** The ID that the server has given to an own message. */
export function findRemoteIdForTxn(client: MatrixClient, roomId: string, txnId: string): string | undefined {
  const room = client.getRoom(roomId);
  const isIt = (event: MatrixEvent) => transactionIdOf(event) === txnId && event.getId()?.startsWith("$");
  return (room?.getLiveTimeline().getEvents().findLast(isIt) ?? room?.getPendingEvents().find(isIt))?.getId();
}

/** A message of somebody else in the chat itself: no thread reply, no edit, no reaction. */
export function isOthersTopLevelMessage(event: RawEvent, me: string): boolean {
  const { type } = asMessage(event);
  const isMessage = type === "m.room.message" || type === "m.room.encrypted";
  return isMessage && !event.content?.["m.relates_to"]?.rel_type && event.sender !== me;
}

/** Keeps the events around a message that was jumped to, oldest first. */
export function rememberContextWindow(roomId: string, window: readonly RawEvent[]): void {
  const windows = [...(contextWindowsByRoom.get(roomId) ?? []), window];
  contextWindowsByRoom.set(roomId, windows.slice(-CONTEXT_WINDOWS_PER_ROOM));
}

/** What somebody else wrote last before an event, as far as the kept windows tell. */
export function findPrecedingOthersMessage(roomId: string, eventId: string, me: string): RawEvent | undefined {
  for (const window of contextWindowsByRoom.get(roomId) ?? []) {
    const place = window.findIndex((event) => event.event_id === eventId);
    const found = window.findLast((event, index) => index < place && isOthersTopLevelMessage(event, me));
    if (found) return found;
  }
  return undefined;
}
