import { EventType, type ISendEventResponse, type MatrixClient } from "matrix-js-sdk";
import type { EventStep } from "../../../app/client/outgoingSteps.ts";
import { sendOrCancel } from "../../../app/client/sending/pendingEvents.ts";
import { repeatPassing } from "../../../app/waiting/repeatPassing.ts";
import { CALL_RING_LIFETIME_MS } from "../../../model/calls/callEvents.ts";

/** Without them the other side rings or listens on. */
const ENDS: ReadonlySet<string> = new Set([EventType.CallHangup, EventType.CallReject]);

/**
 * The SDK turns all events of a room down once one has failed, and its calls never take back one of theirs. So a call
 * would fail for a message that can't be sent, and the next call for the last event of the one before.
 */
export const sendCallEventsAlone: EventStep =
  (client, pass) =>
  async (...args) => {
    const [roomId, type] = args;
    if (!type?.startsWith("m.call.")) return await pass(...args);
    const send = () => sendAlone(client, roomId, (txnId) => pass(...args, txnId));
    return await (ENDS.has(type) ? sendEnd(send) : send());
  };

async function sendAlone(
  client: MatrixClient,
  roomId: string,
  start: (txnId: string) => Promise<ISendEventResponse>,
): Promise<ISendEventResponse> {
  try {
    return { event_id: await sendOrCancel(client, roomId, start) };
  } catch (error) {
    // Given the event itself, the SDK would cancel it once more, and fail at that.
    throw new Error(`A call's event was not sent: ${String(error)}`, { cause: error });
  }
}

/** Never fails: the SDK doesn't look at how it goes. */
async function sendEnd(send: () => Promise<ISendEventResponse>): Promise<ISendEventResponse> {
  // By then the other side has given up by itself.
  const end = Date.now() + CALL_RING_LIFETIME_MS;
  try {
    return await repeatPassing(send, () => Date.now() < end);
  } catch (error) {
    console.error("[CallManager] The other side wasn't told of the call's end:", error);
    return { event_id: "" };
  }
}
