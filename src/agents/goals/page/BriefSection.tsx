/*
 * Shows a goal's brief with its author and time, and who keeps it, and lets a permitted user
 * choose another keeper. `BriefSection` itself holds just whether the choices are open. A choice
 * goes from `KeeperChoices` through `onChoose` to the `change` of the host, and the section names
 * the new keeper once `goal` arrives with it.
 */
import { KnownMembership } from "matrix-js-sdk";
import { useState } from "react";
import { memberNameAndAvatar } from "../../../app/client/memberNames.ts";
import { MarkdownView } from "../../../app/markup/MarkdownView.tsx";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { getAgentOwner, useAgentMarksVersion } from "../../../model/agents/agentMarks.ts";
import { buildGoalKeeperContent } from "../../../model/goals/buildGoalContent.ts";
import type { GoalBrief, GoalRecord } from "../../../model/goals/goalRecord.ts";
import { useMember } from "../../../model/people/roomMembers.ts";
import { MemberFace } from "../../../model/people/Sender.tsx";
import { useRoomMembers } from "../../../model/people/useRoomMembers.ts";
import { translate } from "../../../text/translate.ts";
import { formatDayAndTime } from "../goalTimes.ts";
import { GoalSection } from "./GoalSection.tsx";
import type { ChangeGoal } from "./useGoalChange.ts";

interface BriefSectionProps {
  roomId: string;
  goal: GoalRecord;
  /**
   * Decides whether the button shows. `GoalPage` grants it to the goal's creator and to whoever
   * decides the goal.
   */
  mayChangeKeeper: boolean;
  busy: boolean;
  change: ChangeGoal;
}

/** The summary of the work, and who keeps it. */
export function BriefSection({ roomId, goal, mayChangeKeeper, busy, change }: BriefSectionProps) {
  // The click on a choice doesn't close the list. Closing is handed to `change` as a callback, so
  // the list stays open until `change` calls it.
  const [choosing, setChoosing] = useState(false);
  // A hook can't be skipped when there is no keeper, so it is then called with an empty id. The
  // name it gives is not used in that case.
  const { name } = useMember(roomId, goal.keeper ?? "");
  const { keeper, brief } = goal;
  return (
    <GoalSection
      title={translate("goals.page.brief")}
      note={keeper ? translate("goals.page.keptBy", { name }) : translate("goals.page.noKeeper")}
      action={
        mayChangeKeeper && (
          <button
            type="button"
            aria-expanded={choosing}
            onClick={() => setChoosing(!choosing)}
            data-testid="button-change-keeper"
          >
            {translate("goals.page.change")}
          </button>
        )
      }
    >
      {choosing && (
        <KeeperChoices
          roomId={roomId}
          keeper={keeper}
          busy={busy}
          onChoose={(userId) =>
            change(buildGoalKeeperContent(userId, memberNameAndAvatar(userId, roomId).name), () => setChoosing(false))
          }
        />
      )}
      <div className="box" data-testid="goal-brief">
        {brief ? <Brief roomId={roomId} brief={brief} /> : <p className="faint">{noBriefText(keeper && name)}</p>}
      </div>
    </GoalSection>
  );
}

/**
 * Without a keeper the caller passes undefined. An empty name counts the same, so the sentence
 * never has a gap where the name belongs.
 */
function noBriefText(keeperName: string | undefined): string {
  return keeperName
    ? translate("goals.page.noBriefKeeper", { name: keeperName })
    : translate("goals.page.noBriefNoKeeper");
}

function Brief({ roomId, brief }: { roomId: string; brief: GoalBrief }) {
  // This is the writer of the brief, not `goal.keeper`. After a change of keeper the old brief can
  // still be on show, and `fromEarlierKeeper` adds words that say so.
  const { name } = useMember(roomId, brief.by);
  return (
    <>
      <MarkdownView text={brief.text} />
      <small>
        {name} · {formatDayAndTime(brief.at)}
        {brief.fromEarlierKeeper && translate("goals.page.untilNewKeeper")}
      </small>
    </>
  );
}

interface KeeperChoicesProps {
  roomId: string;
  keeper: string | undefined;
  busy: boolean;
  onChoose: (userId: string) => void;
}

/** The room's agents whose owners are known; without any, the user. */
function KeeperChoices({ roomId, keeper, busy, onChoose }: KeeperChoicesProps) {
  // Called for its effect on rendering, as its result is dropped: `getAgentOwner` below is a plain
  // call that React can't follow, so a newly known owner would otherwise not bring its agent into
  // the list.
  useAgentMarksVersion();
  const me = useSessionStore((state) => state.userId);
  // With agents A and B joined and only A's owner known, this gives A alone. If A leaves, the list
  // is empty and the user is offered instead. So the user can't choose themselves here while an
  // agent qualifies.
  const agents = useRoomMembers(roomId)
    .filter(({ userId, membership }) => membership === KnownMembership.Join && userId !== me && getAgentOwner(userId))
    .map(({ userId }) => userId);
  // Stands behind the hooks, which must run in the same order on each render. Without a user id
  // there would be nobody to fall back on.
  if (!me) return null;
  return (
    <ul className="card-group">
      {(agents.length > 0 ? agents : [me]).map((userId) => (
        <li key={userId}>
          <button
            type="button"
            className="settings-row"
            disabled={busy}
            onClick={() => onChoose(userId)}
            data-testid="keeper-choice"
          >
            <MemberFace roomId={roomId} userId={userId} size={24} />
            <span className="cut shrink">{memberNameAndAvatar(userId, roomId).name}</span>
            {userId === keeper && (
              <span className="push type-note text-dimmed">{translate("goals.page.keepsItNow")}</span>
            )}
          </button>
        </li>
      ))}
    </ul>
  );
}
