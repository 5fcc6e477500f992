/*
 * Names an open thread as a goal, a topic or a plain thread, and offers to make a topic of a plain
 * one. The kind is worked out on each render from the stores and the root's content; the only
 * local state is whether the sheet is open.
 */
import { useState } from "react";
import { TopicStatusSheet } from "../../../agents/topics/sheets/TopicStatusSheet.tsx";
import { isGoalRootContent } from "../../../model/goals/goalContent.ts";
import { useGoal } from "../../../model/goals/useGoals.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { TOPIC_CONTENT_KEY } from "../../../model/topics/topicContent.ts";
import { useTopic } from "../../../model/topics/useTopics.ts";
import { translate } from "../../../text/translate.ts";

interface ThreadTitleProps {
  roomId: string;
  rootId: string;
  /** Nothing until it's loaded. */
  root?: TimelineEvent;
  writable: boolean;
}

/** What a thread is. A plain one can become a topic. */
export function ThreadTitle({ roomId, rootId, root, writable }: ThreadTitleProps) {
  // A new one is only known by its first message.
  const isGoal = useGoal(roomId, rootId) !== undefined || (root && isGoalRootContent(root.content));
  // Only the presence of a truthy value under the key counts here, not what is inside it.
  const isTopic = useTopic(roomId, rootId) !== undefined || Boolean(root?.content[TOPIC_CONTENT_KEY]);
  const [making, setMaking] = useState(false);
  // Goal goes before topic, so a thread that is both is titled a goal. Either kind takes the
  // button away.
  const kind = isGoal ? "goal" : isTopic ? "topic" : "thread";
  return (
    <div className="thread-title" data-testid="topic-bar" data-root-id={rootId}>
      <h2>{translate(`widgets.topics.${kind}`)}</h2>
      {root && writable && kind === "thread" && (
        <button type="button" className="small-button" onClick={() => setMaking(true)} data-testid="button-make-topic">
          {translate("widgets.topics.makeTopic")}
        </button>
      )}
      {making && <TopicStatusSheet roomId={roomId} rootId={rootId} onClose={() => setMaking(false)} />}
    </div>
  );
}
