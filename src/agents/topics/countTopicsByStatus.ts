/*
 * Tallies topics by the section that sectionOfTopic gives them for one user; an empty list gives
 * three zeros.
 */
import type { TopicRecord } from "../../model/topics/foldTopic.ts";
import { sectionOfTopic, type TopicSection } from "./sectionOfTopic.ts";

type TopicCounts = Record<Exclude<TopicSection, "done">, number>;

/** Each topic counts once, finished ones not at all. */
export function countTopicsByStatus(
  topics: Iterable<Pick<TopicRecord, "status" | "needs">>,
  me: string | null | undefined,
): TopicCounts {
  const counts: TopicCounts = { needsYou: 0, working: 0, open: 0 };
  for (const topic of topics) {
    const section = sectionOfTopic(topic, me);
    // The check also narrows the type: counts has no place for "done".
    if (section !== "done") counts[section] += 1;
  }
  return counts;
}
