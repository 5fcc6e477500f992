/*
 * Shows the agents that a save has just made and how far each is on its way into the team's room.
 * The list of made agents is turned into live states, which the cards draw. Nothing here waits for
 * the agents, so the user can leave at any time, and going back does the same as the done button.
 */
import { AgentsPageFrame } from "../../../app/ui/settings/AgentsPageFrame.tsx";
import { PrimaryBusyButton } from "../../../app/ui/settings/PrimaryBusyButton.tsx";
import { SettingsButton } from "../../../app/ui/settings/SettingsButton.tsx";
import { useIsMobileLayout } from "../../../app/ui/useIsMobileLayout.ts";
import { translate } from "../../../text/translate.ts";
import { ConnectAgentCards } from "../cards/ConnectAgentCard.tsx";
import type { TeamAgent } from "../cards/makeTeamAgent.ts";
import { useConnectingAgents } from "../cards/useConnectingAgents.ts";

interface ConnectNewAgentsProps {
  roomId: string;
  agents: readonly TeamAgent[];
  onDone(): void;
}

/** After a save that made agents: how each is signed in. They can also be left for later. */
export function ConnectNewAgents({ roomId, agents, onDone }: ConnectNewAgentsProps) {
  const phone = useIsMobileLayout();
  // Reloads the user's agents at once and then every 5 seconds while this screen is mounted, so a
  // sign-in done elsewhere shows up by itself.
  const connecting = useConnectingAgents(roomId, agents);
  const done = translate("agents.agent.done");
  return (
    <AgentsPageFrame
      title={translate("agents.editTeam.title")}
      back={translate("agents.team.title")}
      onBack={onDone}
      phoneFoot={<SettingsButton onClick={onDone}>{done}</SettingsButton>}
    >
      <div className="page-stack">
        <div className="wizard-title">
          <h2>{translate("agents.editTeam.connectTitle")}</h2>
          <p>{translate("agents.newTeam.connectHint")}</p>
        </div>
        <ConnectAgentCards agents={connecting} />
        {!phone && (
          <div className="justify-self-end">
            <PrimaryBusyButton label={done} onClick={onDone} />
          </div>
        )}
      </div>
    </AgentsPageFrame>
  );
}
