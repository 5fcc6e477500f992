import type { MatrixClient, MatrixEvent, Room } from "matrix-js-sdk";
import { concernsNobody, decideForRoom } from "../../model/alerts/isNotifyingEvent.ts";
import { hasRead } from "../../model/rooms/readPoint.ts";

type AlertSkipReason = "read" | "quiet" | "push-rules";

/** Why an arriving event raises no alert in the open app. Null when it should. */
export function alertSkipReason(
  client: MatrixClient,
  room: Room,
  event: MatrixEvent,
  me: string,
): AlertSkipReason | null {
  if (hasRead(room, event)) return "read";
  if (concernsNobody(event, me)) return "quiet";
  return decideForRoom(client, event, me, room) ? null : "push-rules";
}
