/*
 * Draws the top line of a goal's card: flag, label, person and time. The status isn't written out;
 * it only goes into a data attribute.
 */
import { Flag } from "lucide-react";
import type { GoalStatus } from "../../../model/goals/goalContent.ts";
import { translate } from "../../../text/translate.ts";

/** The head of a goal's card. */
export function GoalBand({ status, who, time }: { status: GoalStatus; who: string; time: string }) {
  return (
    <p className="band" data-status={status} data-testid="goal-band">
      <Flag className="icon s12" aria-hidden />
      <b>{translate("widgets.goals.goal")}</b>
      <span className="cut">
        · {who} · {time}
      </span>
    </p>
  );
}
