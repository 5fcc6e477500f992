import { EventType, KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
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
  /** The team as the screen opened, or as it saved since: what the user left alone never undoes what others did meanwhile. */
  known: TeamRecord;
}

interface TeamEdits {
  name: string;
  goal: string;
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
  const textOf = (field: "name" | "goal", text: string) => (text.trim() === known[field] ? team[field] : text.trim());
  const chosen = agents.flatMap(({ userId, role }) => {
    const roleNow = role === known.roles[userId] ? team.roles[userId] : role;
    return roleNow ? [[userId, roleNow]] : [];
  });
  // A second lead stays, and whoever another device has brought in meanwhile.
  const others = Object.entries(team.roles).filter(([userId]) => userId !== me && !memo.decidedOn.has(userId));
  const roles: Record<string, string> = { [me]: "lead", ...Object.fromEntries([...chosen, ...others]) };
  const record: TeamRecord = { ...team, name: textOf("name", name), goal: textOf("goal", goal), roles };
  const { event_id: eventId } = await withRateLimitRetry(() => client.sendStateEvent(roomId, TEAM_EVENT_TYPE, record));
  noteWrittenTeam(room, eventId, record);
  memo.known = record;
  // The room can still show what a change before this one has replaced.
  if (stateText(room, EventType.RoomName, "name") !== record.name || team.name !== record.name) {
    await withRateLimitRetry(() => client.setRoomName(roomId, record.name));
  }
  if (stateText(room, EventType.RoomTopic, "topic") !== record.goal || team.goal !== record.goal) {
    await withRateLimitRetry(() => client.setRoomTopic(roomId, record.goal));
  }

  await room.loadMembersIfNeeded();
  for (const userId of Object.keys(roles)) {
    if (userId === me || isInRoom(room, userId)) continue;
    const isNew = !Object.hasOwn(team.roles, userId);
    if (isNew || (await canBeAskedBack(client, roomId, userId))) {
      await withRateLimitRetry(() => client.invite(roomId, userId));
    }
  }
  for (const userId of memo.decidedOn) {
    if (Object.hasOwn(roles, userId) || !isInRoom(room, userId)) continue;
    await withRateLimitRetry(() => client.kick(roomId, userId, "Removed from the team"));
  }
  return agents.filter(({ made }) => made);
}

function stateText(room: Room, type: EventType, field: string): string {
  const text: unknown = room.currentState.getStateEvents(type, "")?.getContent()[field];
  return typeof text === "string" ? text : "";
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
