/*
 * Folds the separate events of each call into a single row. Events are grouped by call ID, then
 * each group is reduced to its invitation, which gives ID, sender and time, and its ending, which
 * gives the outcome.
 */
import { EventType, type MatrixEvent } from "matrix-js-sdk";
import { readContent } from "../../../model/messages/content/readContent.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";

/** One row for each call among these events, at the place of its invitation. */
export function foldCalls(events: readonly MatrixEvent[], roomId: string): TimelineEvent[] {
  const calls = new Map<string, MatrixEvent[]>();
  for (const event of events) {
    const callId = readContent(event.getContent()).call_id;
    // An event whose call ID is missing or not a string joins no call.
    if (typeof callId === "string") calls.set(callId, [...(calls.get(callId) ?? []), event]);
  }
  return [...calls.values()].flatMap((steps) => foldCallEvents(steps, roomId) ?? []);
}

function foldCallEvents(steps: readonly MatrixEvent[], roomId: string): TimelineEvent | undefined {
  const [invite, answer, reject, hangup] = [
    EventType.CallInvite,
    EventType.CallAnswer,
    EventType.CallReject,
    EventType.CallHangup,
  ].map((type) => steps.find((step) => step.getType() === type));
  // Without the invitation there is nothing to place the row by, so foldCalls drops the call.
  if (!invite) return undefined;

  const ending = hangup ?? reject;
  const content: Record<string, unknown> = {
    ...readContent(invite.getContent()),
    ...readContent(ending?.getContent()),
  };
  if (hangup) content._answered = Boolean(answer);
  // Answered at 1000 and hung up at 61000 gives 60000 milliseconds; a duration already in the
  // content stays.
  if (hangup && answer && hangup.getTs() > answer.getTs()) content.duration ??= hangup.getTs() - answer.getTs();
  return {
    eventId: invite.getId() ?? "",
    roomId,
    sender: invite.getSender() ?? "",
    type: (ending ?? answer ?? invite).getType(),
    content,
    timestamp: invite.getTs(),
  };
}
