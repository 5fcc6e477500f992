/*
 * Lists the members of a team by role, each with a name, an avatar and a role pill. The list reads
 * the session, the user's agents and the room's members once and hands each row what it needs. A
 * row then takes one of two forms: an agent of the user's becomes a button that shows its
 * connection and opens its page, anybody else a plain row without an action.
 */
import { ChevronRight } from "lucide-react";
import { useNavigate } from "react-router";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { Avatar } from "../../../app/ui/Avatar.tsx";
import { CardGroup } from "../../../app/ui/settings/SettingsRow.tsx";
import { stripServerName } from "../../../app/ui/stripServerName.ts";
import { type MyAgent, useMyAgentsStore } from "../../../model/agents/myAgentsStore.ts";
import { useRoomMembers } from "../../../model/people/useRoomMembers.ts";
import { teamRoleIndex } from "../../../model/teams/teamRoles.ts";
import { agentPath } from "../../agentPaths.ts";
import { AgentAvatarWithConnection } from "../../mine/AgentAvatarWithConnection.tsx";
import { teamMemberName } from "../../mine/teamMemberName.ts";
import { useAgentConnection } from "../../mine/useAgentConnection.ts";
import { RolePill } from "../cards/RoleCard.tsx";

interface TeamMemberRowsProps {
  roomId: string;
  /**
   * Pairs as Object.entries gives them. A user ID may be in here only once, as it is the React key
   * of its row.
   */
  roles: readonly [userId: string, role: string][];
}

/** Everybody in a team, the lead first. */
export function TeamMemberRows({ roomId, roles }: TeamMemberRowsProps) {
  const navigate = useNavigate();
  const me = useSessionStore((state) => state.userId);
  const agents = useMyAgentsStore((state) => state.agents);
  const inRoom = useRoomMembers(roomId);
  // Sorts a copy, since the array is read-only and belongs to the caller. The sort is stable, so
  // members with the same role index keep the order they came in.
  const inOrder = roles.toSorted(([, one], [, other]) => teamRoleIndex(one) - teamRoleIndex(other));
  return (
    <CardGroup>
      {inOrder.map(([userId, role]) => {
        // Undefined for somebody who isn't in the member list. The avatar then uses the ID without
        // its server, while teamMemberName gets the missing name as it is.
        const nameInRoom = inRoom.find((member) => member.userId === userId)?.name;
        return (
          <TeamMemberRow
            key={userId}
            userId={userId}
            role={role}
            name={teamMemberName(userId, me, nameInRoom, agents)}
            avatarName={nameInRoom ?? stripServerName(userId)}
            agent={userId === me ? undefined : agents.find((mine) => mine.userId === userId)}
            onOpen={() => void navigate(agentPath(userId))}
          />
        );
      })}
    </CardGroup>
  );
}

interface TeamMemberRowProps {
  userId: string;
  role: string;
  name: string;
  avatarName: string;
  /** Only the user's own agents have a page to open. */
  agent: MyAgent | undefined;
  onOpen(): void;
}

function TeamMemberRow({ userId, role, name, avatarName, agent, onOpen }: TeamMemberRowProps) {
  // The connection hook is called in AgentRow and not here, because a hook can't stand behind a
  // condition and a row without an agent has nothing to pass to it.
  if (agent) return <AgentRow agent={agent} role={role} name={name} onOpen={onOpen} />;
  return (
    <div className="person-row">
      <Avatar alt="" size={36} fallbackText={avatarName} colorSeed={userId} />
      <span className="lines">
        <b className="line-clamp-3">{name}</b>
      </span>
      <RolePill role={role} />
    </div>
  );
}

function AgentRow({ agent, role, name, onOpen }: { agent: MyAgent; role: string; name: string; onOpen(): void }) {
  const connection = useAgentConnection(agent.userId, agent.signedIn);
  return (
    <button type="button" className="person-row" onClick={onOpen}>
      <AgentAvatarWithConnection agent={agent} connection={connection} size={36} />
      <span className="lines">
        <b className="line-clamp-3">{name}</b>
        <small className="cut">{connection.text}</small>
      </span>
      <RolePill role={role} />
      <ChevronRight className="icon s16 text-faint" aria-hidden />
    </button>
  );
}
