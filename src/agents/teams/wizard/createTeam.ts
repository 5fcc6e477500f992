/*
 * Turns a list of members into agents and a room that carries the team's record, in a way that can
 * be repeated after a failure. Agents come first because the record names them by user ID. That
 * record is then the key for finding a room from an earlier try, and a new room is created just
 * when none matches. madeTeamFromState gives the same result for a team read from its room, so
 * that the set-up can go on from there.
 */
import { type IContent, type MatrixClient, Preset } from "matrix-js-sdk";
import { shallow } from "zustand/shallow";
import { withRateLimitRetry } from "../../../app/client/rateLimit.ts";
import { ENCRYPTION_STATE } from "../../../model/rooms/encryptionState.ts";
import { parseTeamState, TEAM_EVENT_TYPE, type TeamRecord } from "../../../model/teams/teamRecord.ts";
import { teamRoleIndex } from "../../../model/teams/teamRoles.ts";
import { listTeamsILead } from "../../../model/teams/useTeams.ts";
import { findOwnRoom } from "../../../rooms/newChat/findOwnRoom.ts";
import { keepOneRoom } from "../../../rooms/newChat/keepOneRoom.ts";
import { type MadeAgents, makeTeamAgent, type TeamAgent, type TeamMember } from "../cards/makeTeamAgent.ts";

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
  // makeTeamAgent gets the roles of the whole team with each member, so they are collected before
  // the first agent is made.
  const roles = members.map(({ role }) => role);
  const agents: TeamAgent[] = [];
  // One after the other: when one fails, the later ones haven't been started, and the earlier ones
  // are in madeAgents for the next try.
  for (const member of members) agents.push(await makeTeamAgent(client, member, roles, madeAgents));

  // The name and goal are trimmed here, before the comparison with earlier rooms, so stray spaces
  // in a retry don't lead to a second team. "pending" marks the set-up as open until the warm-up
  // step ends it.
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
  // The search has to come first, as a retry after a lost answer would otherwise create the room
  // again.
  const roomId = (await findRoomOfEarlierTry(client, team)) ?? (await createTeamRoom(client, team));
  return { roomId, team, agents };
}

/** The answer to an earlier try can have got lost. No two teams have the same agents, so it can be no other team. */
async function findRoomOfEarlierTry(client: MatrixClient, wanted: TeamRecord) {
  // A room the client doesn't know has no creator here and so doesn't count as the user's own.
  const isOwn = (roomId: string) => client.getRoom(roomId)?.getCreator() === client.getUserId();
  const synced = listTeamsILead(client).find(({ roomId, team }) => isOwn(roomId) && isSameTeam(wanted, team));
  // Before its first sync the client lacks all rooms, afterwards only the newest.
  if (synced || !client.store.getSyncToken()) return synced?.roomId;
  const isSynced = (roomId: string) => client.getRoom(roomId) !== null;
  return await findOwnRoom(client, isSynced, roomTestFor(wanted));
}

/**
 * A team whose set-up has ended doesn't match, nor does a room without a team record. The roles
 * must agree entry by entry: with the same name and goal, an agent that is "qa" in one and "build"
 * in the other makes two different teams.
 */
function isSameTeam({ name, goal, roles }: TeamRecord, team: TeamRecord | undefined): boolean {
  return Boolean(team?.setup) && team?.name === name && team.goal === goal && shallow(team.roles, roles);
}

/**
 * Takes a reader for a room's state instead of a room, so it also works on rooms the client hasn't
 * synced.
 */
const roomTestFor = (wanted: TeamRecord) => (contentOf: (type: string) => IContent | undefined) =>
  isSameTeam(wanted, parseTeamState(contentOf(TEAM_EVENT_TYPE)));

async function createTeamRoom(client: MatrixClient, team: TeamRecord): Promise<string> {
  // The roles include the user as lead, who is in the room by creating it and can't be invited.
  const invited = Object.keys(team.roles).filter((userId) => userId !== client.getUserId());
  // Must be read before the creation; afterwards the list would already contain the new room.
  const before = new Set((await client.getJoinedRooms()).joined_rooms);
  // Encryption and the team's record go in with the creation, so the room doesn't exist without
  // them even if the next request fails. An empty goal sets no topic.
  const { room_id: roomId } = await withRateLimitRetry(() =>
    client.createRoom({
      preset: Preset.PrivateChat,
      name: team.name,
      topic: team.goal || undefined,
      invite: invited,
      initial_state: [ENCRYPTION_STATE, { type: TEAM_EVENT_TYPE, state_key: "", content: team }],
    }),
  );
  return await keepOneRoom(client, { roomId, invited, before, isIt: roomTestFor(team) });
}

/** A team that was made earlier, maybe on another device. */
export function madeTeamFromState(roomId: string, team: TeamRecord, nameOf: (userId: string) => string): MadeTeam {
  // The lead is the user and not an agent, so that entry is dropped.
  const members = Object.entries(team.roles).filter(([, role]) => role !== "lead");
  // Sorted by role, as a record's key order says nothing reliable; agents with equal roles keep
  // their order. None was made in this run, hence made: false.
  const agents = members
    .map(([userId, role]) => ({ role, userId, name: nameOf(userId), made: false }))
    .toSorted((one, other) => teamRoleIndex(one.role) - teamRoleIndex(other.role));
  return { roomId, team, agents };
}
