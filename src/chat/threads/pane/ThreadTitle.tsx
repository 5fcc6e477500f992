import { useState } from "react";
import { useGoal } from "../../../agents/goals/useGoals.ts";
import { TopicStatusSheet } from "../../../agents/topics/sheets/TopicStatusSheet.tsx";
import { useTopic } from "../../../agents/topics/useTopics.ts";
import { translate } from "../../../text/translate.ts";

interface ThreadTitleProps {
  roomId: string;
  rootId: string;
}

/** What a thread is. A plain one can become a topic. */
export function ThreadTitle({ roomId, rootId }: ThreadTitleProps) {
  const isGoal = useGoal(roomId, rootId) !== undefined;
  const isTopic = useTopic(roomId, rootId) !== undefined;
  const [making, setMaking] = useState(false);
  const kind = isGoal ? "goal" : isTopic ? "topic" : "thread";
  return (
    <div className="thread-title" data-testid="topic-bar" data-root-id={rootId}>
      <h2>{translate(`widgets.topics.${kind}`)}</h2>
      {kind === "thread" && (
        <button type="button" className="small-button" onClick={() => setMaking(true)} data-testid="button-make-topic">
          {translate("widgets.topics.makeTopic")}
        </button>
      )}
      {making && <TopicStatusSheet roomId={roomId} rootId={rootId} onClose={() => setMaking(false)} />}
    </div>
  );
}
