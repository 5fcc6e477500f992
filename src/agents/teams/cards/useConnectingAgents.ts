import { KnownMembership } from "matrix-js-sdk";
import { useEffect } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { useMyAgentsStore } from "../../../model/agents/myAgentsStore.ts";
import { useRoomMembers } from "../../../model/people/useRoomMembers.ts";
import type { TeamAgent } from "./makeTeamAgent.ts";

const RELOAD_MS = 5000;

/** How far a team's agent is on its way into the team's room. */
export interface ConnectingAgent extends TeamAgent {
  /** The user's own: only they can sign it in. */
  mine: boolean;
  signedIn: boolean;
  joined: boolean;
  /** It has left the room, and isn't the user's, maybe because they have deleted it. Nobody need wait for it. */
  gone: boolean;
}

/** Follows the agents of a team while the user connects them. */
export function useConnectingAgents(roomId: string, agents: readonly TeamAgent[]): ConnectingAgent[] {
  const myAgents = useMyAgentsStore((state) => state.agents);
  const agentsKnown = useMyAgentsStore((state) => state.status === "ready");
  const members = useRoomMembers(roomId);
  useEffect(() => {
    const { load } = useMyAgentsStore.getState();
    void load();
    const timer = setInterval(() => void load(), RELOAD_MS);
    return () => clearInterval(timer);
  }, []);

  const allKnown = agentsKnown && (getClient()?.getRoom(roomId)?.membersLoaded() ?? false);
  return agents.map((agent) => {
    const own = myAgents.find(({ userId }) => userId === agent.userId);
    const member = members.find(({ userId }) => userId === agent.userId);
    const gone = allKnown && !own && !member;
    return {
      ...agent,
      gone,
      mine: !gone && (agent.made || own !== undefined),
      signedIn: own?.signedIn ?? false,
      joined: member?.membership === KnownMembership.Join,
    };
  });
}
