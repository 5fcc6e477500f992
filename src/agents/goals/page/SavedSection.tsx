/*
 * Lists the messages saved to a goal, with their count in the title, and opens a sheet to add
 * more. Jumping and citing pass through to the list untouched.
 */
import { useState } from "react";
import type { GoalRecord } from "../../../model/goals/goalRecord.ts";
import type { LoadOlder } from "../../../model/messages/useOlderMessages.ts";
import { translate } from "../../../text/translate.ts";
import { AddToGoalSheet } from "../adding/AddToGoalSheet.tsx";
import { GoalSection } from "./GoalSection.tsx";
import { SavedItemList, type SavedItemActions } from "./saved/SavedItemList.tsx";

interface SavedSectionProps extends SavedItemActions {
  roomId: string;
  goal: GoalRecord;
  /**
   * Only the sheet for adding needs it. It is undefined until the chat is open.
   */
  loadOlder: LoadOlder | undefined;
}

/** The messages worth keeping. */
export function SavedSection({ roomId, goal, loadOlder, ...actions }: SavedSectionProps) {
  // The sheet is mounted only while this is true, so whatever state it holds itself starts anew
  // each time it is opened.
  const [adding, setAdding] = useState(false);
  return (
    <GoalSection
      title={translate("goals.page.saved", { count: goal.saved.length })}
      action={
        <button type="button" onClick={() => setAdding(true)} data-testid="button-add-saved">
          {translate("goals.page.add")}
        </button>
      }
    >
      {goal.saved.length > 0 ? (
        <SavedItemList roomId={roomId} rootId={goal.rootId} saved={goal.saved} {...actions} />
      ) : (
        <p className="faint">{translate("goals.page.nothingSaved")}</p>
      )}
      {adding && <AddToGoalSheet roomId={roomId} goal={goal} loadOlder={loadOlder} onClose={() => setAdding(false)} />}
    </GoalSection>
  );
}
