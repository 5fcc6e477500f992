import { useState } from "react";
import { clientFor } from "../../../app/client/sending/clientFor.ts";
import type { EarlierTries } from "../../../app/client/sending/sendMessageOnce.ts";
import { pause } from "../../../app/waiting/pause.ts";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import type { GoalMessageContent } from "../../../model/goals/buildGoalContent.ts";
import type { GoalRecord } from "../../../model/goals/goalRecord.ts";
import { useGoalsStore } from "../../../model/goals/goalsStore.ts";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import { translate } from "../../../text/translate.ts";
import { loadGoal } from "../reading/loadGoal.ts";
import { sendGoalChange } from "../sendGoalChange.ts";

/** Requests on a line that hangs take a minute to fail, and the send has yet to tell the user. */
const LONGEST_LOOK_MS = 20_000;

/**
 * Sends a change to the goal's thread; `then` runs once it has gone. A text in place of another goes only where it
 * `mayReplace` what the goal has by now: the page may still show what this device knew at the start.
 */
export type ChangeGoal = (
  content: GoalMessageContent,
  then?: () => void,
  mayReplace?: (goal: GoalRecord) => boolean,
) => void;

/** The changes of a page that has one line for their errors. */
export function useGoalChange(
  roomId: string,
  rootId: string,
  failure = translate("goals.page.sendFailed"),
): { busy: boolean; error: string; change: ChangeGoal } {
  const [tries] = useState<EarlierTries>(() => new Map());
  const { busy, error, attempt } = useAttempt("[goals] Failed to change the goal:");

  async function send(...[content, then, mayReplace]: Parameters<ChangeGoal>): Promise<void> {
    if (mayReplace) {
      const goal = await readGoalAnew(roomId, rootId);
      if (!goal || !mayReplace(goal)) return;
    }
    await sendGoalChange(roomId, rootId, content, tries);
    then?.();
  }

  return { busy, error, change: (...asked) => void attempt(() => send(...asked), failure) };
}

/** It costs no request where the goal is current. Where the server can't be asked, it stays as it is. */
async function readGoalAnew(roomId: string, rootId: string): Promise<GoalRecord | undefined> {
  const client = await clientFor(roomId);
  const room = client.getRoom(roomId);
  if (room) await Promise.race([loadGoal(client, room, rootId, rootId), pause(LONGEST_LOOK_MS)]);
  return recordsOf(useGoalsStore.getState().byRoom, roomId).get(rootId);
}
