import type { MatrixEvent } from "matrix-js-sdk";
import { transactionIdOf } from "../../../app/client/events/eventLookups.ts";
import type { TimelineEvent } from "../timelineEvent.ts";
import { getDecryptionState } from "./decryptionState.ts";
import { contentWithRelation } from "./eventContent.ts";

/** The row that views draw for an event. */
export function toTimelineEvent(event: MatrixEvent, roomId: string, extra?: Partial<TimelineEvent>): TimelineEvent {
  const stableId = transactionIdOf(event);
  return {
    eventId: event.getId() ?? "",
    ...(stableId && { stableId }),
    roomId,
    sender: event.getSender() ?? "",
    type: event.getType(),
    content: contentWithRelation(event),
    timestamp: event.getTs(),
    ...extra,
    ...getDecryptionState(event),
  };
}
