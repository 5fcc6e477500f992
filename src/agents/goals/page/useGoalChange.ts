import { useState } from "react";
import type { EarlierTries } from "../../../app/client/sending/sendMessageOnce.ts";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import type { GoalMessageContent } from "../../../model/goals/buildGoalContent.ts";
import { translate } from "../../../text/translate.ts";
import { sendGoalChange } from "../sendGoalChange.ts";

/** Sends a change to the goal's thread; `then` runs once it has gone. */
export type ChangeGoal = (content: GoalMessageContent, then?: () => void) => void;

/** The changes of a page that has one line for their errors. */
export function useGoalChange(
  roomId: string,
  rootId: string,
  failure = translate("goals.page.sendFailed"),
): { busy: boolean; error: string; change: ChangeGoal } {
  const [tries] = useState<EarlierTries>(() => new Map());
  const { busy, error, attempt } = useAttempt("[goals] Failed to change the goal:");

  async function send(content: GoalMessageContent, then?: () => void): Promise<void> {
    await sendGoalChange(roomId, rootId, content, tries);
    then?.();
  }

  return { busy, error, change: (content, then) => void attempt(() => send(content, then), failure) };
}
