/*
 * Draws one goal of the panel as a button with its title, status, a short text and the number of
 * saved items. Below it comes a NotFinishedBar while the goal is unfinished, unless the goal is
 * known just in part.
 */
import { memo } from "react";
import { markdownToPlainText } from "../../../app/markup/markdownToPlainText.ts";
import type { GoalRecord } from "../../../model/goals/goalRecord.ts";
import { useGoalsStore } from "../../../model/goals/goalsStore.ts";
import { nameInRoom } from "../../../model/people/nameInRoom.ts";
import { useFromMembers } from "../../../model/people/roomMembers.ts";
import { translate } from "../../../text/translate.ts";
import { GoalStatusPill } from "../GoalStatusPill.tsx";
import { NotFinishedBar } from "./NotFinishedBar.tsx";

interface GoalRowProps {
  roomId: string;
  goal: GoalRecord;
  onOpen: (rootId: string) => void;
}

/**
 * The memo holds only while the props stay the same, so a new onOpen function at each render of
 * the parent would redraw all rows.
 */
export const GoalRow = memo(function GoalRow({ roomId, goal, onOpen }: GoalRowProps) {
  const { rootId, title, status, brief, description, saved, keeper, finished } = goal;
  const name = useFromMembers(() => (keeper ? nameInRoom(roomId, keeper) : ""));
  // Of a goal that can't be read whole it isn't certain that nobody keeps its Brief.
  const isPartial = useGoalsStore((state) => state.partial.has(rootId));
  // The Brief's first line comes first, then the description; with neither, the row shows the
  // noBrief text.
  const about = firstLineOf(brief?.text) || markdownToPlainText(description);
  const count = saved.length;
  return (
    <div className="goal-row" data-testid="goal-row" data-goal-id={rootId}>
      <button type="button" onClick={() => onOpen(rootId)}>
        <span className="first">
          <b className="line-clamp-2">{title}</b>
          <GoalStatusPill status={status} />
        </span>
        <span className="about line-clamp-2">{about || translate("goals.panel.noBrief")}</span>
        <small className="cut">
          {name ? translate("goals.panel.savedKeptBy", { count, name }) : translate("goals.panel.saved", { count })}
        </small>
      </button>
      {!finished && !isPartial && <NotFinishedBar roomId={roomId} goal={goal} />}
    </div>
  );
});

/**
 * Markup is removed before splitting, so the line is taken from the plain text. A goal without a
 * Brief gives an empty string, which lets the caller fall through to the description.
 */
function firstLineOf(markdown = ""): string {
  return markdownToPlainText(markdown).split("\n", 1)[0] ?? "";
}
