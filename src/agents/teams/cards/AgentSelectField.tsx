/*
 * Lets one card of a team choose an existing agent. The field shows either the chosen agent or a
 * button, and both open the same sheet, whose rows are the offered agents. A pick goes to the
 * caller, which passes it back as picked; the only state here is whether the sheet is open. Agents
 * that are taken, by another team or another card, stay listed but are disabled.
 */
import { Check } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { StatusPill } from "../../../app/ui/settings/StatusPill.tsx";
import { stripServerName } from "../../../app/ui/stripServerName.ts";
import type { MyAgent } from "../../../model/agents/myAgentsStore.ts";
import { translate } from "../../../text/translate.ts";
import { AgentAvatarWithConnection } from "../../mine/AgentAvatarWithConnection.tsx";
import { useAgentConnection } from "../../mine/useAgentConnection.ts";
import { PeoplePickerRow } from "../../people/PeoplePickerRow.tsx";
import { PeoplePickerSheet } from "../../people/PeoplePickerSheet.tsx";

/** An agent that a team can take in. */
export type OfferedAgent = Pick<MyAgent, "userId" | "name" | "signedIn" | "avatarUrl"> &
  Partial<Pick<MyAgent, "about">>;

interface AgentSelectFieldProps {
  id: string;
  agents: readonly OfferedAgent[];
  picked: string | undefined;
  /**
   * Gives the role of the card that has taken the agent, or undefined when it is free. The result
   * is shown in the row's note, so it has to be readable text.
   */
  pickedElsewhere(userId: string): string | undefined;
  onPick(userId: string): void;
  teamOfAgent(userId: string): string | undefined;
}

export function AgentSelectField({ id, agents, picked, pickedElsewhere, onPick, teamOfAgent }: AgentSelectFieldProps) {
  const [choosing, setChoosing] = useState(false);
  // Looked up anew on each render. If the picked agent is no longer among those offered, this is
  // undefined and the field goes back to the button, though the caller still holds the ID.
  const chosen = agents.find(({ userId }) => userId === picked);
  const choose = () => setChoosing(true);
  const title = translate("agents.newTeam.chooseAgent");

  // With nobody to offer, a line of text replaces both the button and the sheet.
  if (agents.length === 0)
    return <p className="type-label font-normal text-dimmed">{translate("agents.newTeam.noAgents")}</p>;
  return (
    <>
      {chosen ? (
        <ChosenAgentRow agent={chosen} onChange={choose} />
      ) : (
        <button type="button" className="wide-button secondary compact" onClick={choose}>
          {title}
        </button>
      )}
      <PeoplePickerSheet
        open={choosing}
        onClose={() => setChoosing(false)}
        title={title}
        people={agents}
        onPick={({ userId }) => {
          onPick(userId);
          setChoosing(false);
        }}
        renderRow={(agent, pick) => (
          <AgentPickerRow
            agent={agent}
            team={teamOfAgent(agent.userId)}
            otherRole={pickedElsewhere(agent.userId)}
            on={agent.userId === picked}
            onPick={pick}
          />
        )}
        testId={`agent-${id}`}
      />
    </>
  );
}

function ChosenAgentRow({ agent, onChange }: { agent: OfferedAgent; onChange(): void }) {
  const connection = useAgentConnection(agent.userId, agent.signedIn);
  return (
    <div className="flex items-center gap-3">
      <AgentAvatarWithConnection agent={agent} connection={connection} size={40} />
      <div className="min-w-0 flex-1">
        <p className="flex items-center gap-1.5">
          <b className="line-clamp-3 type-name wrap-anywhere">{agent.name}</b>
          {!agent.signedIn && <SetUpPill />}
        </p>
        {agent.about && <p className="line-clamp-2 type-note text-dimmed wrap-anywhere">{agent.about}</p>}
      </div>
      <ActionButton className="text-accent" onClick={onChange}>
        {translate("agents.newTeam.change")}
      </ActionButton>
    </div>
  );
}

interface AgentPickerRowProps {
  agent: OfferedAgent;
  /** Another team that it works in. */
  team: string | undefined;
  /** Another card of this team that has chosen it. */
  otherRole: string | undefined;
  on: boolean;
  onPick(): void;
}

function AgentPickerRow({ agent, team, otherRole, on, onPick }: AgentPickerRowProps) {
  // A hook can't be called in the sheet's row callback, whose number of calls changes with the
  // list, so each row is a component that follows one agent.
  const connection = useAgentConnection(agent.userId, agent.signedIn);
  // The team comes first: an agent that works in team Alpha and is also picked for the role Tester
  // gets only the note about Alpha. Any note also disables the row.
  const note = team
    ? translate("agents.newTeam.inTeam", { team })
    : otherRole && translate("agents.newTeam.pickedFor", { role: otherRole });
  return (
    <PeoplePickerRow
      picture={<AgentAvatarWithConnection agent={agent} connection={connection} size={40} />}
      name={agent.name}
      beside={!agent.signedIn && <SetUpPill />}
      handle={stripServerName(agent.userId)}
      note={note}
      disabled={Boolean(note)}
      on={on}
      onPick={onPick}
      testId={`agent-option-${agent.userId}`}
      check={<Check className="icon s16 text-accent" aria-hidden />}
    />
  );
}

const SetUpPill = () => <StatusPill tone="warn">{translate("agents.setUp")}</StatusPill>;
