import { useMemo } from "react";
import { useIgnoredUsers } from "../../../people/blocked/ignoredUsers.ts";
import { threadKey, type TimelineEvent } from "../../timeline/timelineEvent.ts";
import { useTimeline, useTimelineStore } from "../../timeline/timelineStore.ts";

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
