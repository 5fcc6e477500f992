/*
 * Supplies the candidates for the sheet's three tabs: files and links of the chat, suggestions for
 * one goal, and search results. The first two follow the room's visible rows; the suggestions also
 * need one reading of the goal's thread, which starts when the room or goal changes. None of them
 * leaves out what the goal already has, so that is up to the caller.
 */
import { useEffect, useMemo, useState } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { SAVED_BODY_START, UNSAVED_BODY_START } from "../../../model/goals/buildGoalContent.ts";
import type { GoalRecord } from "../../../model/goals/goalRecord.ts";
import { contentWithRelation } from "../../../model/messages/content/eventContent.ts";
import { useMessageSearch } from "../../../model/messages/search/useMessageSearch.ts";
import { useVisibleRows } from "../../../model/messages/useVisibleRows.ts";
import { threadRootOfContent } from "../../../model/threads/threadReplies.ts";
import {
  type GoalCandidate,
  goalMentionReason,
  hasFileOrLink,
  rowToCandidate,
  toGoalCandidate,
} from "./goalCandidate.ts";
import { readThreadCandidates } from "./readThreadCandidates.ts";

/**
 * toSorted returns a new array, so lists held in state or by a memo keep their order.
 */
const newestFirst = (candidates: readonly GoalCandidate[]) => candidates.toSorted((one, other) => other.ts - one.ts);

/** The files and links of the chat itself. */
export function useRoomFileCandidates(roomId: string): readonly GoalCandidate[] {
  const rows = useVisibleRows(roomId);
  return useMemo(
    () =>
      newestFirst(
        rows
          .filter(({ content }) => !threadRootOfContent(content))
          .map((row) => rowToCandidate(row))
          .filter((candidate) => candidate !== undefined)
          .filter(hasFileOrLink),
      ),
    [rows],
  );
}

/** What the goal's messages hold, and what the chat says about the goal; nothing while the messages are being read. */
export function useGoalSuggestions(roomId: string, goal: GoalRecord): readonly GoalCandidate[] | undefined {
  const { rootId, title } = goal;
  const rows = useVisibleRows(roomId);
  // Undefined until the thread has been read; an empty list means it was read and held nothing
  // fitting.
  const [inThread, setInThread] = useState<readonly GoalCandidate[]>();
  useEffect(() => {
    const client = getClient();
    if (!client) return undefined;
    // Cleared when the room or goal changes or the component goes away, so a slow reading can't
    // overwrite the suggestions of another goal.
    let wanted = true;
    void readThreadCandidates(client, roomId, rootId).then((found) => wanted && setInThread(found));
    return () => {
      wanted = false;
    };
  }, [roomId, rootId]);

  return useMemo(() => {
    if (!inThread) return undefined;
    const known = new Set(inThread.map(({ eventId }) => eventId));
    const mentioned = rows.flatMap((row) => {
      // The reading above covers the goal's own thread, so its replies are skipped here, and so is
      // any row it has already found. Otherwise a message could be listed twice.
      if (known.has(row.eventId) || threadRootOfContent(row.content) === rootId) return [];
      const why = goalMentionReason(row.content, { rootId, title });
      // Rows without a reason, and those that make no candidate, become an empty list, which
      // flatMap drops.
      return (why && rowToCandidate(row, why)) || [];
    });
    return newestFirst([...inThread, ...mentioned]);
  }, [inThread, rows, rootId, title]);
}

interface FoundCandidates {
  candidates: readonly GoalCandidate[];
  loading: boolean;
  error: string;
}

/**
 * Results keep the order in which the search returned them, unlike the other two lists.
 */
export function useSearchCandidates(roomId: string, query: string): FoundCandidates {
  const { results, loading, error } = useMessageSearch(query, roomId);
  const candidates = useMemo(() => {
    // Without a client or the room, each result is judged by its words alone.
    const room = getClient()?.getRoom(roomId);
    return results.flatMap(({ eventId, sender, timestamp, body }) => {
      // A found message brings only its words; the room's own copy also tells a file and a change of a goal.
      const held = room?.findEventById(eventId);
      const content = held ? contentWithRelation(held) : { body };
      const candidate = toGoalCandidate(eventId, sender, timestamp, content);
      // Goal changes that the room doesn't hold can be recognised only by how their text begins.
      const isChange = [SAVED_BODY_START, UNSAVED_BODY_START].some((start) => candidate?.text.startsWith(start));
      return candidate && !isChange ? [candidate] : [];
    });
  }, [results, roomId]);
  return { candidates, loading, error };
}
