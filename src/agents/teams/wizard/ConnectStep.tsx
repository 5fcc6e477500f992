import { translate } from "../../../text/translate.ts";
import { ConnectAgentCards } from "../cards/ConnectAgentCard.tsx";
import { useConnectingAgents } from "../cards/useConnectingAgents.ts";
import type { MadeTeam } from "./createTeam.ts";
import { type WizardFrame, WizardStep } from "./WizardStep.tsx";

interface ConnectStepProps {
  frame: WizardFrame;
  made: MadeTeam;
  onNext(): void;
}

export function ConnectStep({ frame, made, onNext }: ConnectStepProps) {
  const agents = useConnectingAgents(made.roomId, made.agents);
  const allHere = agents.every(({ signedIn, joined }) => signedIn && joined);
  return (
    <WizardStep
      {...frame}
      step={4}
      title={translate("agents.newTeam.connectTitle")}
      hint={translate("agents.newTeam.connectHint")}
      button={{ label: translate("agents.newTeam.next"), onClick: onNext, disabled: !allHere }}
    >
      <ConnectAgentCards agents={agents} />
    </WizardStep>
  );
}
