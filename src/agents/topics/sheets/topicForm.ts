import type { TopicRecord } from "../../../model/topics/foldTopic.ts";
import type { TopicStatus } from "../../../model/topics/topicContent.ts";
import type { TopicUpdate } from "../../../model/topics/topicUpdate.ts";

/** What the status sheet shows. */
export interface TopicForm {
  title: string;
  status: TopicStatus;
  /** Empty until somebody is chosen. */
  needs: string;
  note: string;
}

/** A field that the user leaves alone follows the topic, and never undoes what others do meanwhile. */
export function formOfTopic(topic: TopicRecord | undefined, typed: Partial<TopicForm>): TopicForm {
  return { title: topic?.title ?? "", status: topic?.status ?? "open", needs: topic?.needs ?? "", note: "", ...typed };
}

/** What the user changes about the topic, or with what they make a thread one. Nothing while it can't be sent. */
export function changeOfForm(topic: TopicRecord | undefined, typed: Partial<TopicForm>): TopicUpdate | undefined {
  const form = formOfTopic(topic, typed);
  const { status, needs } = form;
  const title = form.title.trim();
  const note = form.note.trim();
  if (!topic && !title) return undefined;
  if (status === "needs" && !needs) return undefined;
  const isRenamed = title !== "" && title !== topic?.title;
  // A note explains the status, and so goes out with it.
  const setsStatus = !topic || status !== topic.status || (status === "needs" && needs !== topic.needs) || note !== "";
  if (!isRenamed && !setsStatus) return undefined;
  return {
    ...(isRenamed && { title }),
    ...(setsStatus && { status, ...(status === "needs" && { needs }), ...(note && { note }) }),
  };
}
