import { useState } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { type Absence, timeIn, useEventfulAbsence } from "../../../messages/unread/absence.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { threadUnreadFrom } from "../../../model/threads/unread/threadReadMarks.ts";

interface UnreadReplies {
  firstId?: string;
  /** It was there before the user came: what comes later, they see coming. */
  hasWaited: boolean;
  /** To be called before what is shown counts as read. */
  onReturn(absence: Absence): void;
}

/** Where the unread replies of an open thread begin, by the thread's own mark at its opening or at the user's return. */
export function useUnreadReplies(roomId: string, rootId: string, replies: readonly TimelineEvent[]): UnreadReplies {
  const beginVisit = (absence: Absence) => ({ ...absence, readUpTo: threadUnreadFrom(roomId, rootId) });
  const [opening] = useState(() => beginVisit({ from: 0, until: timeIn(roomId) }));
  const [lastReturn, setLastReturn] = useState<typeof opening>();
  const { readUpTo, until } = useEventfulAbsence(replies, lastReturn) ?? opening;
  const me = getClient()?.getUserId();
  const first = readUpTo ? replies.find(({ sender, timestamp }) => sender !== me && timestamp > readUpTo) : undefined;
  return {
    firstId: first?.eventId,
    hasWaited: first !== undefined && first.timestamp <= until,
    onReturn: (absence) => setLastReturn(beginVisit(absence)),
  };
}
