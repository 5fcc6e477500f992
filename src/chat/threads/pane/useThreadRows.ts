import { useMemo } from "react";
import { threadKey, type TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { useTimeline, useTimelineStore } from "../../../model/messages/timelineStore.ts";
import { useIgnoredUsers } from "../../../model/people/ignoredUsers.ts";

export interface ThreadRows {
  root?: TimelineEvent;
  replies: readonly TimelineEvent[];
}

export function useThreadRows(roomId: string, rootId: string): ThreadRows {
  const rows = useTimeline(threadKey(roomId, rootId));
  const inChat = useTimelineStore((state) => state.timelines[roomId]?.findLast((row) => row.eventId === rootId));
  const blocked = useIgnoredUsers();
  const replies = useMemo(
    () => rows.filter((row) => row.eventId !== rootId && !blocked.includes(row.sender)),
    [rows, rootId, blocked],
  );
  return { root: inChat ?? rows.find((row) => row.eventId === rootId), replies };
}
