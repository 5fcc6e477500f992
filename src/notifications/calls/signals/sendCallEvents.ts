import type { MatrixClient } from "matrix-js-sdk";
import { sendOrCancel } from "../../../chat/sending/pendingEvents.ts";

/**
 * The SDK turns all events of a room down once one has failed, and its calls never take back one of theirs. So a call
 * would fail for a message that can't be sent, and the next call for the last event of the one before.
 */
export function sendCallEventsAlone(client: MatrixClient): void {
  client.sendEvent = new Proxy(client.sendEvent, {
    async apply(sendEvent, _self, args: unknown[]) {
      const [roomId, type] = args;
      if (typeof roomId !== "string" || typeof type !== "string" || !type.startsWith("m.call.")) {
        return await Reflect.apply(sendEvent, client, args);
      }
      try {
        const event_id = await sendOrCancel(client, roomId, (txnId) =>
          Reflect.apply(sendEvent, client, [...args, txnId]),
        );
        return { event_id };
      } catch (error) {
        // Given the event itself, the SDK would cancel it once more, and fail at that.
        throw new Error(`A call's event was not sent: ${String(error)}`, { cause: error });
      }
    },
  });
}
