import { Check } from "lucide-react";
import { classNames } from "../../../app/ui/classNames.ts";
import type { AgentStatus } from "./agentStatus.ts";
import { agentStatusText } from "./agentStatusText.ts";

interface AgentStatusLabelProps {
  status: AgentStatus;
  className?: string;
}

/** One line that says what an agent is doing. */
export function AgentStatusLabel({ status, className }: AgentStatusLabelProps) {
  const forMe = status.kind === "waiting" && !status.who;
  return (
    <span
      className={classNames("status", status.kind, forMe && "for-me", className)}
      data-kind={status.kind}
      data-testid="agent-status"
    >
      {status.kind === "done" && <Check className="icon s12" aria-hidden />}
      <span className="cut">{agentStatusText(status)}</span>
    </span>
  );
}
