/*
 * Holds the wizard at its fourth step until the agents of the new team are connected. It first
 * puts the address of the set-up in place of the current one, then follows the agents through
 * useConnectingAgents and enables the button once those that are left have signed in and joined.
 */
import { useEffect } from "react";
import { useNavigate } from "react-router";
import { translate } from "../../../text/translate.ts";
import { teamSetupPath } from "../../agentPaths.ts";
import { ConnectAgentCards } from "../cards/ConnectAgentCard.tsx";
import type { TeamAgent } from "../cards/makeTeamAgent.ts";
import { useConnectingAgents } from "../cards/useConnectingAgents.ts";
import type { MadeTeam } from "./createTeam.ts";
import { type WizardFrame, WizardStep } from "./WizardStep.tsx";

interface ConnectStepProps {
  frame: WizardFrame;
  made: MadeTeam;
  /** Gets those that are left. */
  onNext(agents: TeamAgent[]): void;
}

export function ConnectStep({ frame, made, onNext }: ConnectStepProps) {
  const navigate = useNavigate();
  // Whoever looks into a chat meanwhile, or loads the page anew, comes back to this team and not to an empty form.
  useEffect(() => void navigate(teamSetupPath(made.roomId), { replace: true }), [navigate, made.roomId]);
  const agents = useConnectingAgents(made.roomId, made.agents);
  // An agent that is gone no longer holds up the step and isn't handed on, but its card stays, as
  // the cards get the full list.
  const left = agents.filter(({ gone }) => !gone);
  // True for an empty list too: if every agent is gone, the button is enabled and onNext gets no
  // agents.
  const allHere = left.every(({ signedIn, joined }) => signedIn && joined);
  return (
    <WizardStep
      {...frame}
      step={4}
      title={translate("agents.newTeam.connectTitle")}
      hint={translate("agents.newTeam.connectHint")}
      button={{ label: translate("agents.newTeam.next"), onClick: () => onNext(left), disabled: !allHere }}
    >
      <ConnectAgentCards agents={agents} />
    </WizardStep>
  );
}
