/*
 * Takes the user through signing in the agents of a team, one at a time. The list works out which
 * agent is next and opens just that card; as agents sign in and the list is passed anew, the open
 * card moves on. Below its heading a card shows at most one stage: instructions, a hint to wait,
 * joining, or joined.
 */
import { Check, LoaderCircle } from "lucide-react";
import { Avatar } from "../../../app/ui/Avatar.tsx";
import { SettingsButton } from "../../../app/ui/settings/SettingsButton.tsx";
import { stripServerName } from "../../../app/ui/stripServerName.ts";
import { useCopy } from "../../../app/ui/useCopy.ts";
import { translate } from "../../../text/translate.ts";
import { getAgentConnectInstructions } from "../../connect/connectInstructions.ts";
import { CopyLabel, SetupCommandBox } from "../../connect/SetupCommandBox.tsx";
import { useAgentConnection } from "../../mine/useAgentConnection.ts";
import { RolePill } from "./RoleCard.tsx";
import type { ConnectingAgent } from "./useConnectingAgents.ts";

/** A card for each agent of a team. The first that still has to be signed in shows how. */
export function ConnectAgentCards({ agents }: { agents: readonly ConnectingAgent[] }) {
  // Agents that aren't the user's are passed over. With one signed in, one of somebody else's and
  // one of the user's still waiting, the third is opened. When none is left this is undefined,
  // which equals no agent, so no card is open.
  const next = agents.find(({ mine, signedIn }) => mine && !signedIn);
  return (
    <div className="page-stack">
      {agents.map((agent) => (
        <ConnectAgentCard key={agent.userId} agent={agent} open={agent === next} />
      ))}
    </div>
  );
}

/**
 * An agent that is neither signed in nor the user's own gets only the heading with its name, role
 * and ID.
 */
function ConnectAgentCard({ agent, open }: { agent: ConnectingAgent; open: boolean }) {
  const { userId, name, role, mine, signedIn, joined } = agent;
  return (
    <section className="connect-card" aria-label={name}>
      <div className="flex items-center gap-3">
        <Avatar alt="" size={40} fallbackText={name} colorSeed={userId} />
        <div className="min-w-0 flex-1">
          <p className="flex items-center gap-2">
            <b className="cut type-name">{name}</b>
            <RolePill role={role} />
          </p>
          <p className="cut type-note text-dimmed">{stripServerName(userId)}</p>
        </div>
      </div>
      {signedIn && (joined ? <Joined userId={userId} /> : <Joining />)}
      {/* The record of a team can name anybody, with an ID made to be run as a command. */}
      {mine && !signedIn && open && <Instructions userId={userId} />}
      {mine && !signedIn && !open && <p className="hint">{translate("agents.newTeam.connectNext")}</p>}
    </section>
  );
}

function Joined({ userId }: { userId: string }) {
  // The flag is true because this is only drawn for an agent that has signed in. That alone
  // doesn't mean it is connected now, hence the two texts.
  const { kind } = useAgentConnection(userId, true);
  return (
    <p className="connect-waiting text-success">
      <Check className="icon s16" aria-hidden />
      {translate(kind === "connected" ? "agents.connection.connected" : "agents.newTeam.signedIn")}
    </p>
  );
}

function Joining() {
  return (
    <p className="connect-waiting text-success">
      <LoaderCircle className="icon s16 spin" aria-hidden />
      {translate("agents.newTeam.joining")}
    </p>
  );
}

function Instructions({ userId }: { userId: string }) {
  const instructions = getAgentConnectInstructions(userId);
  // Belongs to this one agent: the next card to open mounts its own Instructions, with its own
  // call of this hook.
  const { copied, copy } = useCopy(Infinity);
  return (
    <>
      <p className="hint">{translate("agents.agent.connectHint")}</p>
      <SetupCommandBox command={instructions} showCopy={false} />
      <SettingsButton onClick={() => void copy(instructions)}>
        <CopyLabel copied={copied} />
      </SettingsButton>
      <p className="connect-waiting">
        <LoaderCircle className="icon s16 spin" aria-hidden />
        {translate("agents.agent.connectWaiting")}
      </p>
    </>
  );
}
