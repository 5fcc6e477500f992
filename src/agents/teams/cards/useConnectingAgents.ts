import { KnownMembership } from "matrix-js-sdk";
import { useEffect } from "react";
import { useMyAgentsStore } from "../../../model/agents/myAgentsStore.ts";
import { useRoomMembers } from "../../../model/people/useRoomMembers.ts";
import { useIsGone } from "../../mine/useIsGone.ts";
import type { TeamAgent } from "./makeTeamAgent.ts";

const RELOAD_MS = 5000;

/** How far a team's agent is on its way into the team's room. */
export interface ConnectingAgent extends TeamAgent {
  /** The user's own: only they can sign it in. */
  mine: boolean;
  signedIn: boolean;
  joined: boolean;
  /** Nobody need wait for it. */
  gone: boolean;
}

/** Follows the agents of a team while the user connects them. */
export function useConnectingAgents(roomId: string, agents: readonly TeamAgent[]): ConnectingAgent[] {
  const myAgents = useMyAgentsStore((state) => state.agents);
  const members = useRoomMembers(roomId);
  const isGone = useIsGone(roomId);
  useEffect(() => {
    const { load } = useMyAgentsStore.getState();
    void load();
    const timer = setInterval(() => void load(), RELOAD_MS);
    return () => clearInterval(timer);
  }, []);

  return agents.map((agent) => {
    const own = myAgents.find(({ userId }) => userId === agent.userId);
    const member = members.find(({ userId }) => userId === agent.userId);
    const gone = isGone(agent.userId);
    return {
      ...agent,
      gone,
      mine: !gone && (agent.made || own !== undefined),
      signedIn: own?.signedIn ?? false,
      joined: member?.membership === KnownMembership.Join,
    };
  });
}
