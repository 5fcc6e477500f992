/*
 * Renders the top line of a topic's card from finished texts: the caller picks the name and
 * formats the time, and the status goes into an attribute only.
 */
import { ListTodo } from "lucide-react";
import type { TopicStatus } from "../../../model/topics/topicContent.ts";
import { translate } from "../../../text/translate.ts";

/** The head of a topic's card. */
export function TopicBand({ status, who, time }: { status: TopicStatus; who: string; time: string }) {
  return (
    <p className="band" data-status={status} data-testid="topic-band">
      <ListTodo className="icon s12" aria-hidden />
      <b>{translate("widgets.topics.topic")}</b>
      <span className="cut">
        · {who} · {time}
      </span>
    </p>
  );
}
