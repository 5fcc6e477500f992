import type { MatrixClient, MatrixEvent, Room } from "matrix-js-sdk";
import { concernsNobody, decideForRoom } from "../../model/alerts/isNotifyingEvent.ts";
import { getLastReadTs, hasRead } from "../../model/rooms/readPoint.ts";
import { threadRootOf } from "../../model/threads/threadReplies.ts";
import { getThreadsRead, threadReadUpTo } from "../../model/threads/unread/threadReadMarks.ts";

type AlertSkipReason = "read" | "quiet" | "push-rules";

/** Why an arriving event raises no alert in the open app. Null when it should. */
export function alertSkipReason(
  client: MatrixClient,
  room: Room,
  event: MatrixEvent,
  me: string,
): AlertSkipReason | null {
  if (isRead(room, event)) return "read";
  if (concernsNobody(event, me)) return "quiet";
  return decideForRoom(client, event, me, room) ? null : "push-rules";
}

/** By the same marks as the numbers of unread messages. */
function isRead(room: Room, event: MatrixEvent): boolean {
  const rootId = threadRootOf(event);
  if (!rootId) return hasRead(room, event);
  const since = getThreadsRead(room).since ?? getLastReadTs(room, room.myUserId);
  return event.getTs() <= Math.max(since, threadReadUpTo(room, rootId));
}
