import type { TopicRecord } from "../../model/topics/foldTopic.ts";

export type TopicSection = "needsYou" | "working" | "open" | "done";

/** By what a topic asks of the user. One that waits for somebody else is open. */
export function sectionOfTopic(
  { status, needs }: Pick<TopicRecord, "status" | "needs">,
  me: string | null | undefined,
): TopicSection {
  if (status !== "needs") return status;
  return needs === me ? "needsYou" : "open";
}
