import { EventType, type MatrixEvent } from "matrix-js-sdk";
import { isVideoCall } from "../../../model/calls/summarizeCallEvent.ts";
import type { CallPreview } from "../../../model/rooms/chatListRoom.ts";

/** All that a row's words depend on. */
const SHOWN_FIELDS = ["reason", "duration", "lifetime", "_answered", "_answerTimestamp"];
const REASON_MAX_CHARS = 40;

/** How far a call has come, from its invite and the later steps among the events. */
export function summarizeCall(invite: MatrixEvent, events: readonly MatrixEvent[]): CallPreview {
  const content: Record<string, unknown> = invite.getOriginalContent();
  const step = (type: EventType) =>
    events.find((event) => event.getType() === type && event.getOriginalContent().call_id === content.call_id);
  const [answer, hangup, rejection] = [EventType.CallAnswer, EventType.CallHangup, EventType.CallReject].map(step);

  if (hangup) {
    const ended: Record<string, unknown> = { ...content, ...hangup.getOriginalContent(), _answered: Boolean(answer) };
    if (answer) ended.duration ??= hangup.getTs() - answer.getTs();
    return previewOfCall(EventType.CallHangup, ended);
  }
  if (rejection) return previewOfCall(EventType.CallReject, { ...content, ...rejection.getOriginalContent() });
  return previewOfCall(answer ? EventType.CallAnswer : EventType.CallInvite, content);
}

/** The list is kept on the device. An offer holds the caller's network addresses, and can be as long as they like. */
function previewOfCall(type: string, content: Record<string, unknown>): CallPreview {
  const shown = SHOWN_FIELDS.map((field) => [field, content[field]] as const).filter(([, value]) => isShort(value));
  return { type, content: { ...Object.fromEntries(shown), type: isVideoCall(content, type) ? "video" : "voice" } };
}

function isShort(value: unknown): boolean {
  return typeof value === "string" ? value.length <= REASON_MAX_CHARS : ["number", "boolean"].includes(typeof value);
}
