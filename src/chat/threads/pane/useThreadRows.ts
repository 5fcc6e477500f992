/*
 * Gathers the root and the replies of one thread from the timeline store, leaving out a root whose
 * sender is blocked.
 */
import { useMemo } from "react";
import { threadKey, type TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { useTimeline, useTimelineStore } from "../../../model/messages/timelineStore.ts";
import { useIgnoredUsers } from "../../../model/people/ignoredUsers.ts";
import { repliesAmong } from "../../../model/threads/repliesAmong.ts";

export interface ThreadRows {
  root?: TimelineEvent;
  replies: readonly TimelineEvent[];
}

export function useThreadRows(roomId: string, rootId: string): ThreadRows {
  const rows = useTimeline(threadKey(roomId, rootId));
  const inChat = useTimelineStore((state) => state.timelines[roomId]?.findLast((row) => row.eventId === rootId));
  const blocked = useIgnoredUsers();
  // Memoized so that the replies keep their identity while rows, root id and blocked users stay
  // the same.
  const replies = useMemo(() => repliesAmong(rows, rootId, blocked), [rows, rootId, blocked]);
  // The chat's row is preferred; the thread's own timeline serves where the chat doesn't hold the
  // root.
  const root = inChat ?? rows.find((row) => row.eventId === rootId);
  return { root: root && blocked.includes(root.sender) ? undefined : root, replies };
}
