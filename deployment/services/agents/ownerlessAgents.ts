import type { HomeserverAccess } from "../../homeserver/callHomeserver.ts";
import { deleteAgent, isClosed } from "./agentAccount.ts";
import { agentsOf, ownersOfAgents } from "./register.ts";

/** Nobody could stop an agent whose owner's account is gone. What fails here, the next start does. */
export async function deleteAgentsOf(homeserver: HomeserverAccess, owner: string): Promise<void> {
  try {
    for (const agent of await agentsOf(homeserver, owner)) await deleteAgent(homeserver, agent);
  } catch (error) {
    console.error(`Agents of ${owner} stay until the next start, though their owner is gone: ${error}`);
  }
}

/** For the start: an account can end while the directory is away. */
export async function deleteOwnerlessAgents(homeserver: HomeserverAccess): Promise<void> {
  for (const owner of await ownersOfAgents(homeserver)) {
    if (await isClosed(homeserver, owner)) await deleteAgentsOf(homeserver, owner);
  }
}
