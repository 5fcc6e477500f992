/*
 * Draws a goal in place of its first message's text, in two forms. In the chat it shows a short
 * description, the status as a plain pill and a button that opens the goal through the goals
 * store. Inside the thread it shows more of the description, a button for the status, and a way to
 * unfold a long text.
 */
import { useMemo, useState } from "react";
import { plainTextOfMarkdown } from "../../../app/markup/plainTextOfMarkdown.ts";
import { formatMessageTime } from "../../../app/values/timeText.ts";
import type { GoalRecord } from "../../../model/goals/goalRecord.ts";
import { useGoalsStore } from "../../../model/goals/goalsStore.ts";
import { useDecidesGoal } from "../../../model/goals/useDecidesGoal.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { useMember } from "../../../model/people/roomMembers.ts";
import { translate } from "../../../text/translate.ts";
import { GoalStatusPill } from "../GoalStatusPill.tsx";
import { GoalStatusButton } from "../panel/GoalStatusButton.tsx";
import { GoalBand } from "./GoalBand.tsx";

/**
 * Compared with the Markdown source, not the plain text shown. A description of 160 characters
 * gets no button to unfold it, one of 161 does.
 */
const LONG_DESCRIPTION_CHARS = 160;

interface GoalCardProps {
  row: TimelineEvent;
  goal: GoalRecord;
  /**
   * Puts "you" in place of the sender's name.
   */
  own: boolean;
  inThread: boolean;
}

/** What the bubble of a goal's first message shows. */
export function GoalCard({ row, goal, own, inThread }: GoalCardProps) {
  const { name } = useMember(row.roomId, row.sender);
  // Used only by the status button in the thread, but as a hook it has to run in both forms.
  const decides = useDecidesGoal(goal);
  // Can change only inside the thread, since the button that flips it isn't drawn elsewhere.
  const [expanded, setExpanded] = useState(false);
  const { description, status } = goal;
  const descriptionText = useMemo(() => plainTextOfMarkdown(description), [description]);
  // The limit on lines is lifted only by unfolding.
  const lines = inThread ? "line-clamp-5" : "line-clamp-3";
  return (
    <>
      <GoalBand
        status={status}
        who={own ? translate("widgets.message.you") : name}
        time={formatMessageTime(row.timestamp)}
      />
      <div className="inside">
        <h4>{goal.title}</h4>
        {description && <p className={`whitespace-pre-line ${expanded ? "" : lines}`}>{descriptionText}</p>}
        <div className="end">
          {inThread ? (
            <GoalStatusButton roomId={row.roomId} rootId={goal.rootId} status={status} decides={decides} />
          ) : (
            <GoalStatusPill status={status} />
          )}
          {!inThread && <OpenGoal roomId={row.roomId} goal={goal} />}
          {inThread && description.length > LONG_DESCRIPTION_CHARS && (
            <button type="button" aria-expanded={expanded} onClick={() => setExpanded(!expanded)}>
              {translate(expanded ? "widgets.showLess" : "widgets.showAll")}
            </button>
          )}
        </div>
      </div>
    </>
  );
}

/**
 * Shows the number of messages once there are any, and a plain word for opening at 0.
 */
function OpenGoal({ roomId, goal: { rootId, messages } }: { roomId: string; goal: GoalRecord }) {
  return (
    <button
      type="button"
      onClick={() => useGoalsStore.getState().openGoal(roomId, rootId)}
      data-testid="button-open-goal"
    >
      {messages > 0
        ? translate("widgets.message.goalMessages", { count: messages })
        : translate("widgets.message.open")}
    </button>
  );
}
