import { type Account, callApi } from "./accounts.ts";
import { askToSignIn } from "./agentSignin.ts";
import { callDirectory, makeAgent } from "./directory.ts";
import { test as base } from "./journey.ts";
import { roomPath } from "./room.ts";
import { ScriptedAgent } from "./scriptedAgent.ts";

interface AgentFixtures {
  /** An agent's computer asks to be let in. Once the owner has allowed `number`, `running()` gives the agent. */
  connect(
    agentId: string,
    computer?: string,
  ): Promise<{ requestId: string; number: number; running(): Promise<ScriptedAgent> }>;
  /** A new agent that runs, made and allowed without the owner's screens. */
  agent(owner: Account, name: string): Promise<ScriptedAgent>;
}

export const test = base.extend<AgentFixtures>({
  // Once signed in, an agent goes past the front like any peer.
  connect: async ({ front, homeserver }, provide) => {
    const agents: ScriptedAgent[] = [];
    await provide(async (agentId, computer = "Workbench") => {
      const { requestId, number, session } = await askToSignIn(front.origin, agentId, computer);
      const running = async () => {
        const agent = await ScriptedAgent.run(front.origin, await session(), homeserver.url);
        agents.push(agent);
        return agent;
      };
      return { requestId, number, running };
    });
    for (const agent of agents) agent.stop();
  },
  agent: async ({ front, homeserver, connect }, provide) => {
    await provide(async (owner, name) => {
      const { userId, roomId } = await makeAgent(front.origin, owner, name);
      await callApi(homeserver.url, `${roomPath(roomId)}/join`, { token: owner.accessToken });
      const { requestId, number, running } = await connect(userId);
      await callDirectory(front.origin, "signin/answer", { request_id: requestId, allow: true, number }, owner);
      return await running();
    });
  },
});
