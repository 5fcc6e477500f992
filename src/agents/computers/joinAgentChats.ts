import type { MatrixClient } from "matrix-js-sdk";
import { directInviterOf } from "../../model/rooms/findDirectChats.ts";
import { joinAgentChat } from "../mine/agentChat.ts";

const joining = new Set<string>();

/**
 * An agent asks its owner through their chat. It is made with the agent, and asks back an owner who has left it; without
 * the owner in it, the agent could never be connected.
 */
export function joinAgentChats(client: MatrixClient, isMyAgent: (userId: string) => boolean): void {
  for (const room of client.getRooms()) {
    const { roomId } = room;
    const inviter = directInviterOf(room);
    if (!inviter || !isMyAgent(inviter) || joining.has(roomId)) continue;
    joining.add(roomId);
    joinAgentChat(client, inviter, roomId)
      // The next look tries again.
      .catch((error: unknown) => console.warn("[Agents] Joining an agent's chat failed:", error))
      .finally(() => joining.delete(roomId));
  }
}
