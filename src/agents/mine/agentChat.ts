import type { MatrixClient } from "matrix-js-sdk";
import { waitForInitialSync } from "../../app/client/waitForInitialSync.ts";
import { directInvitesFrom, isExpectedIn } from "../../model/rooms/findDirectChats.ts";
import { joinRoom } from "../../rooms/direct/acceptInvite.ts";
import { recordDMInMDirect } from "../../rooms/direct/changeDirectChats.ts";
import { chatWith } from "../../rooms/direct/chatWith.ts";
import { joinedDirectRooms } from "../../rooms/membership/membershipRules.ts";

/** The user's chat with an agent. An invitation to it is accepted first. */
export async function findAgentChat(client: MatrixClient, agentUserId: string): Promise<string | undefined> {
  // Before that, neither the list of direct chats nor an invitation need be there.
  await waitForInitialSync(client);
  const joined = chatWith(client, agentUserId);
  if (joined) return joined.roomId;
  const [invitation] = directInvitesFrom(client, agentUserId);
  if (invitation) {
    await joinAgentChat(client, agentUserId, invitation.roomId);
    return invitation.roomId;
  }
  // Also with others in it, it's where the agent asks its owner.
  return joinedDirectRooms(client, agentUserId).find((room) => isExpectedIn(room, agentUserId))?.roomId;
}

/** Where the ID of the chat got lost, the agent's invitation leads there. */
export async function joinAgentChat(client: MatrixClient, agentUserId: string, roomId?: string): Promise<void> {
  if (!roomId) return void (await findAgentChat(client, agentUserId));
  await joinRoom(client, roomId);
  await recordDMInMDirect(client, roomId, agentUserId);
}
