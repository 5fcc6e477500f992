import { type MatrixEvent, MatrixEventEvent, type Room } from "matrix-js-sdk";
import { useLayoutEffect, useMemo, useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { findUnreadMentions } from "../../model/messages/mentions/findUnreadMentions.ts";
import { mentionsUser } from "../../model/messages/mentions/mentionsUser.ts";
import { useProfileStore } from "../../model/people/profileStore.ts";
import { getLastReadTs } from "../../model/rooms/readPoint.ts";
import { threadRootOf } from "../../model/threads/threadReplies.ts";
import { threadReadUpTo } from "../../model/threads/unread/threadReadMarks.ts";
import { useRoomThreadUnread } from "../../model/threads/unread/threadUnreadStore.ts";
import { readSoFar } from "../../rooms/readState/readSoFar.ts";
import { newestLiveEventTs } from "./firstUnreadSearch.ts";

interface UnreadMention {
  eventId: string;
  threadId?: string;
  ts: number;
}

interface UnreadMentions {
  /** All that were unread when the chat was opened. */
  unread: ReadonlySet<string>;
  /** The oldest of those that the user has not gone to yet, and their number. */
  next?: UnreadMention;
  count: number;
  reach(eventId: string): void;
}

/** The mentions that waited for the user in a chat. Older ones join them as `rowCount` grows; none leaves during a visit. */
export function useUnreadMentions(roomId: string, rowCount: number, returnedAt = 0): UnreadMentions {
  const room = getClient()?.getRoom(roomId);
  const myName = useProfileStore((state) => state.displayName);
  const visit = useMemo(() => room && beginVisit(room, returnedAt), [room, returnedAt]);
  const [mentions, setMentions] = useState<readonly UnreadMention[]>([]);
  const [reached, setReached] = useState<readonly string[]>([]);
  useRoomThreadUnread(roomId);

  // Before the paint: the button takes room under the last row.
  useLayoutEffect(() => {
    if (!room || !visit || rowCount === 0) return;
    const recount = () => {
      const all = visit(myName);
      if (all) setMentions(all);
    };
    const onDecrypted = (event: MatrixEvent) => {
      if (event.getRoomId() === room.roomId && mentionsUser(event.getContent(), room.myUserId, myName)) recount();
    };
    recount();
    room.client.on(MatrixEventEvent.Decrypted, onDecrypted);
    return () => void room.client.off(MatrixEventEvent.Decrypted, onDecrypted);
  }, [room, visit, myName, rowCount]);

  const unread = useMemo(() => new Set(mentions.map(({ eventId }) => eventId)), [mentions]);
  const open = mentions.filter(
    ({ eventId, threadId, ts }) =>
      !reached.includes(eventId) && (!threadId || !room || ts > threadReadUpTo(room, threadId)),
  );
  return { unread, next: open[0], count: open.length, reach: (eventId) => setReached([...reached, eventId]) };
}

/** The answer looks for mentions again, and gives them all if there is a new one among them. */
function beginVisit(room: Room, returnedAt: number): (myName: string) => UnreadMention[] | undefined {
  const openedAt = Math.max(newestLiveEventTs(room), returnedAt);
  const since = Math.max(getLastReadTs(room, room.myUserId), readSoFar(room)?.time ?? 0);
  const found = new Map<string, UnreadMention>();
  return (myName) => {
    const known = found.size;
    for (const event of findUnreadMentions(room, room.myUserId, myName, since)) {
      const eventId = event.getId();
      const ts = event.getTs();
      if (eventId && ts <= openedAt) found.set(eventId, { eventId, threadId: threadRootOf(event), ts });
    }
    return found.size > known ? [...found.values()].toSorted((one, other) => one.ts - other.ts) : undefined;
  };
}
