import { type MatrixClient, Preset } from "matrix-js-sdk";
import { withRateLimitRetry } from "../../../app/client/rateLimit.ts";
import { ENCRYPTION_STATE } from "../../../rooms/encryptionState.ts";
import { type MadeAgents, makeTeamAgent, type TeamAgent, type TeamMember } from "../cards/makeTeamAgent.ts";
import { TEAM_EVENT_TYPE, type TeamRecord } from "../record/teamRecord.ts";
import { teamRoleIndex } from "../record/teamRoles.ts";

/** A team whose set-up is under way. */
export interface MadeTeam {
  roomId: string;
  team: TeamRecord;
  agents: TeamAgent[];
}

interface TeamPlan {
  name: string;
  goal: string;
  members: readonly TeamMember[];
}

/** Makes the agents that are new, then the team's room. A failure leaves what was made; `madeAgents` remembers it. */
export async function createTeam(
  client: MatrixClient,
  { name, goal, members }: TeamPlan,
  madeAgents: MadeAgents,
): Promise<MadeTeam> {
  const roles = members.map(({ role }) => role);
  const agents: TeamAgent[] = [];
  for (const member of members) agents.push(await makeTeamAgent(client, member, roles, madeAgents));

  const team: TeamRecord = {
    version: 1,
    name: name.trim(),
    goal: goal.trim(),
    shape: "build-qa",
    rules: 1,
    setup: "pending",
    roles: {
      [client.getSafeUserId()]: "lead",
      ...Object.fromEntries(agents.map(({ userId, role }) => [userId, role])),
    },
  };
  const room = await withRateLimitRetry(() =>
    client.createRoom({
      preset: Preset.PrivateChat,
      name: team.name,
      topic: team.goal || undefined,
      invite: [...new Set(agents.map(({ userId }) => userId))],
      initial_state: [ENCRYPTION_STATE, { type: TEAM_EVENT_TYPE, state_key: "", content: team }],
    }),
  );
  return { roomId: room.room_id, team, agents };
}

/** A team that was made earlier, maybe on another device. */
export function madeTeamFromState(roomId: string, team: TeamRecord, nameOf: (userId: string) => string): MadeTeam {
  const members = Object.entries(team.roles).filter(([, role]) => role !== "lead");
  const agents = members
    .map(([userId, role]) => ({ role, userId, name: nameOf(userId), made: false }))
    .toSorted((one, other) => teamRoleIndex(one.role) - teamRoleIndex(other.role));
  return { roomId, team, agents };
}
