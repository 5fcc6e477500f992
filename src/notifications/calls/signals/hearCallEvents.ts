import { ClientEvent, EventType, type MatrixClient } from "matrix-js-sdk";
import { useCallStore } from "../callStore.ts";
import { isReadableCallEvent } from "./readableCallEvent.ts";

/** Looks at each call event right before the SDK does, which drops those that are turned down here. */
export function hearCallEvents(client: MatrixClient): void {
  client.on(ClientEvent.ReceivedVoipEvent, (event) => {
    const content = event.getContent();
    if (!isReadableCallEvent(content)) throw new Error(`Not a readable ${event.getType()}`);
    const isOwn = event.getSender() === client.getUserId();
    if (isOwn && event.getType() === EventType.CallReject) stopRinging(content.call_id);
  });
}

/** The user has declined on another device, and missed nothing. */
function stopRinging(callId: unknown): void {
  const { activeCall, setActiveCall } = useCallStore.getState();
  if (activeCall?.state === "ringing" && activeCall.call.callId === callId) setActiveCall(null);
}
