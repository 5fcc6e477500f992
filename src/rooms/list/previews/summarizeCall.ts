import { EventType, type MatrixEvent } from "matrix-js-sdk";
import type { CallPreview } from "../chatListRoom.ts";

/** How far a call has come, from its invite and the later steps among the events. */
export function summarizeCall(invite: MatrixEvent, events: readonly MatrixEvent[]): CallPreview {
  const content: Record<string, unknown> = invite.getOriginalContent();
  const step = (type: EventType) =>
    events.find((event) => event.getType() === type && event.getOriginalContent().call_id === content.call_id);
  const [answer, hangup, rejection] = [EventType.CallAnswer, EventType.CallHangup, EventType.CallReject].map(step);

  if (hangup) {
    const ended: Record<string, unknown> = { ...content, ...hangup.getOriginalContent(), _answered: Boolean(answer) };
    if (answer) ended.duration ??= hangup.getTs() - answer.getTs();
    return { type: EventType.CallHangup, content: ended };
  }
  if (rejection) return { type: EventType.CallReject, content: { ...content, ...rejection.getOriginalContent() } };
  return { type: answer ? EventType.CallAnswer : EventType.CallInvite, content };
}
