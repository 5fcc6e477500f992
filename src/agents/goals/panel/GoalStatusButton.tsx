/*
 * Shows a goal's status, as a plain pill or, for whoever decides, as a button that opens
 * GoalStatusSheet.
 */
import { ChevronDown } from "lucide-react";
import { useState } from "react";
import type { GoalStatus } from "../../../model/goals/goalContent.ts";
import { translate } from "../../../text/translate.ts";
import { GoalStatusPill } from "../GoalStatusPill.tsx";
import { GoalStatusSheet } from "./GoalStatusSheet.tsx";

interface GoalStatusButtonProps {
  roomId: string;
  rootId: string;
  status: GoalStatus;
  /** The user sets it; to everybody else it is only shown. */
  decides: boolean;
}

export function GoalStatusButton({ roomId, rootId, status, decides }: GoalStatusButtonProps) {
  // Declared before the early return, since hooks must run in the same order even if `decides`
  // changes.
  const [open, setOpen] = useState(false);
  if (!decides) return <GoalStatusPill status={status} />;
  // The sheet is mounted just while open. What is typed in it lives in a form draft outside the
  // component, not in this state.
  return (
    <>
      <button
        type="button"
        className="changeable"
        title={translate("goals.statusSheet.change")}
        aria-haspopup="dialog"
        onClick={() => setOpen(true)}
        data-testid="button-goal-status"
      >
        <GoalStatusPill status={status} />
        <ChevronDown className="icon s14" aria-hidden />
      </button>
      {open && <GoalStatusSheet {...{ roomId, rootId, status }} onClose={() => setOpen(false)} />}
    </>
  );
}
