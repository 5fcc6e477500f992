import { KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
import { fetchAgentInfo } from "../../../app/client/agentsApi.ts";
import { withRateLimitRetry } from "../../../app/client/rateLimit.ts";
import { getMembershipOf } from "../../../model/rooms/findDirectChats.ts";
import { noteWrittenTeam } from "../../../model/teams/roomTeam.ts";
import { TEAM_EVENT_TYPE, type TeamRecord } from "../../../model/teams/teamRecord.ts";
import { type MadeAgents, makeTeamAgent, type TeamAgent, type TeamMember } from "../cards/makeTeamAgent.ts";

/** What one opening of the edit screen remembers from save to save. */
export interface TeamEditMemo {
  made: MadeAgents;
  /** Whom the user has decided on: those with a card when the screen opened, and whoever its saves have brought in. */
  decidedOn: Set<string>;
  /** The team when the form opened, and what was saved since: a member left alone never undoes what others did. */
  known: Pick<TeamRecord, "name" | "goal" | "roles">;
}

interface TeamEdits {
  /** Nothing for what the user has left alone. */
  name: string | undefined;
  goal: string | undefined;
  members: readonly TeamMember[];
}

/**
 * Saves a team: its record, its room's name and topic, and who is in the room. Gives the agents that were made for it.
 * A failure leaves what was done before it; the next save does the rest.
 */
export async function applyTeamEdits(
  client: MatrixClient,
  roomId: string,
  team: TeamRecord,
  { name, goal, members }: TeamEdits,
  memo: TeamEditMemo,
): Promise<TeamAgent[]> {
  const room = client.getRoom(roomId);
  if (!room) throw new Error("The team's room isn't known");
  const me = client.getSafeUserId();
  const rolesOfAll = members.map(({ role }) => role);
  const agents: TeamAgent[] = [];
  for (const member of members) agents.push(await makeTeamAgent(client, member, rolesOfAll, memo.made));
  for (const { userId } of agents) memo.decidedOn.add(userId);

  const { known } = memo;
  // An earlier save can have got no further than the record.
  const isNew = (field: "name" | "goal", text: string | undefined): text is string =>
    text !== undefined && (text !== team[field] || text !== known[field]);
  const chosen = agents.flatMap(({ userId, role }) => {
    const roleNow = role === known.roles[userId] ? team.roles[userId] : role;
    return roleNow ? [[userId, roleNow]] : [];
  });
  // A second lead stays, and whoever another device has brought in meanwhile.
  const others = Object.entries(team.roles).filter(([userId]) => userId !== me && !memo.decidedOn.has(userId));
  const roles: Record<string, string> = { [me]: "lead", ...Object.fromEntries([...chosen, ...others]) };
  const record: TeamRecord = { ...team, name: name ?? team.name, goal: goal ?? team.goal, roles };
  const { event_id: eventId } = await withRateLimitRetry(() => client.sendStateEvent(roomId, TEAM_EVENT_TYPE, record));
  noteWrittenTeam(room, eventId, record);
  memo.known = { ...known, roles: Object.fromEntries(agents.map(({ userId, role }) => [userId, role])) };
  // The chat can have been given a name and a description of its own.
  if (isNew("name", name)) {
    await withRateLimitRetry(() => client.setRoomName(roomId, name));
    memo.known = { ...memo.known, name };
  }
  if (isNew("goal", goal)) {
    await withRateLimitRetry(() => client.setRoomTopic(roomId, goal));
    memo.known = { ...memo.known, goal };
  }

  await room.loadMembersIfNeeded();
  for (const userId of Object.keys(roles)) {
    if (userId === me || isInRoom(room, userId)) continue;
    const isNewMember = !Object.hasOwn(team.roles, userId);
    if (isNewMember || (await canBeAskedBack(client, roomId, userId))) {
      await withRateLimitRetry(() => client.invite(roomId, userId));
    }
  }
  for (const userId of memo.decidedOn) {
    if (Object.hasOwn(roles, userId) || !isInRoom(room, userId)) continue;
    await withRateLimitRetry(() => client.kick(roomId, userId, "Removed from the team"));
  }
  return agents.filter(({ made }) => made);
}

/** A member whom the room doesn't show. The last change may have invited them; and a deleted agent is none any more. */
async function canBeAskedBack(client: MatrixClient, roomId: string, userId: string): Promise<boolean> {
  const membership = await getMembershipOf(client, roomId, userId);
  if (membership !== KnownMembership.Leave) return false;
  const info = await fetchAgentInfo(client, userId).catch(() => undefined);
  return info?.agent ?? true;
}

function isInRoom(room: Room, userId: string): boolean {
  const membership = room.getMember(userId)?.membership;
  return membership === KnownMembership.Join || membership === KnownMembership.Invite;
}
