/*
 * Draws a led team as a button with its name, goal, faces and one line of text: a note that setup
 * isn't finished, else who waits for the user, else the members' names. The members come from the
 * team's roles, joined with what the room and the user's agents tell of them. For members that
 * have joined, an invisible watcher follows the agent's status and reports to the card, which
 * keeps the list of those who wait.
 */
import { KnownMembership } from "matrix-js-sdk";
import { useCallback, useEffect, useState } from "react";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { useAgentStatusLine } from "../../model/agents/status/useAgentStatusLine.ts";
import { personOf } from "../../model/people/person.ts";
import { useRoomMembers } from "../../model/people/useRoomMembers.ts";
import type { LedTeam } from "../../model/teams/useTeams.ts";
import { joinNames } from "../../text/nameList.ts";
import { translate } from "../../text/translate.ts";
import { teamMemberName } from "../mine/teamMemberName.ts";
import { useIsGone } from "../mine/useIsGone.ts";
import { NeedsYouLine } from "./NeedsYouLine.tsx";

/**
 * Limits the pictures, not the names or the watchers: of six members, four have a face here and
 * six are named.
 */
const FACES_SHOWN = 4;

interface TeamCardProps {
  team: LedTeam;
  onOpen(): void;
}

interface TeamMember {
  userId: string;
  name: string;
  avatarUrl?: string;
  /** In the room already, so that it can ask for something there. */
  joined: boolean;
}

export function TeamCard({ team: { roomId, team }, onOpen }: TeamCardProps) {
  const members = useTeamMembers(roomId, team.roles);
  // In the order in which they began to wait.
  const [waiting, setWaiting] = useState<readonly string[]>([]);
  // Must stay the same function between renders: the watchers' effect depends on it, and a new one
  // each time would make them report again, set the state and render without end. An ID is taken
  // out before it is added, so it can't stand there twice: from [a, b], a report that a waits
  // gives [b, a], and one that b doesn't gives [a].
  const report = useCallback((userId: string, waits: boolean) => {
    setWaiting((before) => [...before.filter((other) => other !== userId), ...(waits ? [userId] : [])]);
  }, []);
  // The empty array makes flatMap drop an ID that is no longer among the members, as happens
  // between a member's going and the cleanup of its watcher.
  const nameOf = (userId: string) => members.find((member) => member.userId === userId)?.name ?? [];
  const needy = waiting.flatMap(nameOf);

  return (
    <button type="button" className="team-card" onClick={onOpen} data-testid={`team-${roomId}`}>
      <span className="name cut">{team.name}</span>
      {team.goal && <span className="goal">{team.goal}</span>}
      <span className="members">
        <span className="faces">
          {members.slice(0, FACES_SHOWN).map(({ userId, name, avatarUrl }) => (
            <Avatar key={userId} size={28} src={avatarUrl} alt={name} fallbackText={name} colorSeed={userId} />
          ))}
        </span>
        <span className="line" data-testid="text-team-members">
          {team.setup && <span className="set-up cut">{translate("agents.finishSettingUp")}</span>}
          {!team.setup && needy.length > 0 && <NeedsYouLine names={needy} />}
          {!team.setup && needy.length === 0 && (
            <span className="cut">{joinNames(members.map(({ name }) => name))}</span>
          )}
        </span>
      </span>
      {members.map(
        ({ userId, joined }) =>
          joined && <AgentWaitingWatcher key={userId} agentId={userId} roomId={roomId} report={report} />,
      )}
    </button>
  );
}

/** All but the user, and whoever is gone. */
function useTeamMembers(roomId: string, roles: Readonly<Record<string, string>>): TeamMember[] {
  const me = useSessionStore((state) => state.userId);
  const agents = useMyAgentsStore((state) => state.agents);
  const inRoom = useRoomMembers(roomId);
  const isGone = useIsGone(roomId);
  return Object.keys(roles)
    .filter((userId) => userId !== me && !isGone(userId))
    .map((userId) => {
      // Either may be missing. Without a member in the room, the picture comes from the user's own
      // agent, if there is one, and joined is false, so that no watcher is started.
      const member = inRoom.find((other) => other.userId === userId);
      const agent = agents.find((mine) => mine.userId === userId);
      return {
        userId,
        name: teamMemberName(userId, me, member?.name, agents),
        avatarUrl: (member && personOf(member).avatarUrl) || agent?.avatarUrl,
        joined: member?.membership === KnownMembership.Join,
      };
    });
}

interface AgentWaitingWatcherProps {
  agentId: string;
  roomId: string;
  report(userId: string, waits: boolean): void;
}

/**
 * A component and not a loop over a hook, because the number of members changes and React forbids
 * a changing number of hook calls.
 */
function AgentWaitingWatcher({ agentId, roomId, report }: AgentWaitingWatcherProps) {
  const status = useAgentStatusLine(agentId, roomId);
  // Waiting for somebody named in who is not the user's concern and isn't reported.
  const waitsForMe = status?.kind === "waiting" && !status.who;
  // The cleanup takes the report back when the waiting ends and also when the watcher is removed,
  // so an agent that leaves the room doesn't stay in the line.
  useEffect(() => {
    if (!waitsForMe) return undefined;
    report(agentId, true);
    return () => report(agentId, false);
  }, [agentId, waitsForMe, report]);
  return null;
}
