/*
 * Shows one goal with all its sections, or a line that it is loading or deleted. `GoalPage` finds
 * the goal and tells these cases apart; `GoalInFull` lays out the sections and connects them.
 * Description and brief share one `useGoalChange`, and a request to cite travels from the saved
 * messages through state here to the notes.
 */
import { useState } from "react";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import type { GoalRecord } from "../../../model/goals/goalRecord.ts";
import { useDecidesGoal } from "../../../model/goals/useDecidesGoal.ts";
import { useGoal } from "../../../model/goals/useGoals.ts";
import type { LoadOlder } from "../../../model/messages/useOlderMessages.ts";
import { useLoadedMembers } from "../../../model/people/useLoadedMembers.ts";
import { translate } from "../../../text/translate.ts";
import { GoalStatusButton } from "../panel/GoalStatusButton.tsx";
import { BriefSection } from "./BriefSection.tsx";
import { DescriptionSection } from "./DescriptionSection.tsx";
import { type CiteRequest, GoalNotesSection } from "./GoalNotesSection.tsx";
import { SavedSection } from "./SavedSection.tsx";
import { UnsavedTexts } from "./UnsavedTexts.tsx";
import { useGoalChange } from "./useGoalChange.ts";

interface GoalPageProps {
  roomId: string;
  rootId: string;
  /** Once the chat is open. */
  loadOlder: LoadOlder | undefined;
  /** Shows a message in the chat. Keep it the same function. */
  onJump: (eventId: string) => void;
}

/** One goal in full. The way back, and to its messages, is its host's to show. */
export function GoalPage({ roomId, rootId, ...host }: GoalPageProps) {
  const goal = useGoal(roomId, rootId);
  // The root id of the last goal that was really there. It separates a goal that has gone from one
  // that hasn't arrived yet, since `useGoal` gives nothing in both cases.
  const [shown, setShown] = useState<string>();
  // Setting state while rendering is allowed here because the condition is false on the next pass;
  // without it the render would loop.
  if (goal && shown !== rootId) setShown(rootId);
  // If "a" was shown and then disappears, it was deleted, and the user's unsaved texts are
  // offered. If the page moves from "a" to "b" before "b" is known, `shown` is still "a" and the
  // page says that it is loading.
  if (!goal && shown === rootId) {
    return (
      <div className="goal-page">
        <p className="goal-loading">{translate("goals.saved.deleted")}</p>
        <UnsavedTexts rootId={rootId} />
      </div>
    );
  }
  if (!goal) return <p className="goal-loading">{translate("goals.page.loading")}</p>;
  // The key gives each goal a fresh component. Without it, a request to cite from one goal would
  // still be there for the next.
  return <GoalInFull key={rootId} roomId={roomId} goal={goal} {...host} />;
}

interface GoalInFullProps extends Omit<GoalPageProps, "rootId"> {
  goal: GoalRecord;
}

function GoalInFull({ roomId, goal, loadOlder, onJump }: GoalInFullProps) {
  useLoadedMembers(roomId);
  const me = useSessionStore((state) => state.userId);
  const decides = useDecidesGoal(goal);
  const created = goal.creator === me;
  const [cite, setCite] = useState<CiteRequest>();
  // `changing` holds the rest, such as `busy` and `change`, for both sections below, so a change
  // in one also makes the other busy. Their error shows at the end of the page.
  const { error, ...changing } = useGoalChange(roomId, goal.rootId);
  // The new object, even for the same message, is what makes the notes section cite again.
  const askToCite = (eventId: string) => setCite((last) => ({ eventId, n: (last?.n ?? 0) + 1 }));

  return (
    <article className="goal-page" data-testid="goal-page">
      <div className="head">
        <h2 data-testid="goal-title">{goal.title}</h2>
        <GoalStatusButton roomId={roomId} rootId={goal.rootId} status={goal.status} decides={decides} />
      </div>
      <DescriptionSection roomId={roomId} goal={goal} mayEdit={created} {...changing} />
      <BriefSection roomId={roomId} goal={goal} mayChangeKeeper={created || decides} {...changing} />
      <SavedSection roomId={roomId} goal={goal} loadOlder={loadOlder} onJump={onJump} onCite={askToCite} />
      <GoalNotesSection roomId={roomId} goal={goal} cite={cite} onOpen={onJump} />
      {error && (
        <p role="alert" className="alert">
          {error}
        </p>
      )}
    </article>
  );
}
