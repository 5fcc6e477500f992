import type { TopicRecord } from "./foldTopic.ts";

export interface TopicCounts {
  needsYou: number;
  working: number;
  open: number;
}

/** Each topic counts once, finished ones not at all. One that waits for somebody else is open. */
export function countTopicsByStatus(
  topics: Iterable<Pick<TopicRecord, "status" | "needs">>,
  me: string | undefined,
): TopicCounts {
  const counts: TopicCounts = { needsYou: 0, working: 0, open: 0 };
  for (const { status, needs } of topics) {
    if (status === "needs" && needs === me) counts.needsYou += 1;
    else if (status === "working") counts.working += 1;
    else if (status !== "done") counts.open += 1;
  }
  return counts;
}
