import { isRecord } from "../../../src/app/values/isRecord.ts";
import { callHomeserver, type HomeserverAccess } from "../../homeserver/callHomeserver.ts";
import { MatrixError } from "../../homeserver/matrixError.ts";
import { unlessMissing } from "../accounts.ts";
import { roomPath, sendToRoom } from "../sendToRoom.ts";
import { type Agent, type AgentName, note } from "./register.ts";

/** The agent makes an encrypted direct chat and invites its owner. */
export async function makeChat(homeserver: HomeserverAccess, agent: AgentName): Promise<string> {
  const { room_id } = await callHomeserver(homeserver, "/_matrix/client/v3/createRoom", {
    method: "POST",
    as: agent.userId,
    body: {
      preset: "trusted_private_chat",
      is_direct: true,
      invite: [agent.owner],
      initial_state: [{ type: "m.room.encryption", state_key: "", content: { algorithm: "m.megolm.v1.aes-sha2" } }],
    },
  });
  await note(homeserver, agent, "chat", String(room_id));
  return String(room_id);
}

/**
 * Sends the owner a message in the agent's name, and gives the chat that it went into. An owner who left the old chat is
 * asked back, since the agent's keys stand in it. An agent that left it or gave up its rights there gets a new one, or it
 * could never be moved.
 */
export async function tellOwner(homeserver: HomeserverAccess, agent: Agent, message: object): Promise<string> {
  const as = agent.userId;
  const sendInto = async (chat: string) => {
    const ownerEntry = memberEntry(chat, agent.owner);
    const { membership } = await callHomeserver(homeserver, ownerEntry, { as });
    if (membership !== "join" && membership !== "invite") {
      const body = { membership: "invite", is_direct: true };
      await callHomeserver(homeserver, ownerEntry, { method: "PUT", as, body });
    }
    await sendToRoom(homeserver, chat, "m.room.message", message, as);
    return chat;
  };
  const oldChat = agent.chat && (await sendInto(agent.chat).catch(throwUnlessForbidden));
  return oldChat || (await sendInto(await makeChat(homeserver, agent)));
}

/** An invitation of the agent's would stay in its owner's list for good, and lead into an empty room. */
export async function declineInvitations(homeserver: HomeserverAccess, { userId: as, owner }: AgentName) {
  const { joined_rooms } = await callHomeserver(homeserver, "/_matrix/client/v3/joined_rooms", { as });
  const decline = async (ownerEntry: string) => {
    const event = await unlessMissing(callHomeserver(homeserver, `${ownerEntry}?format=event`, { as }));
    if (event?.sender !== as || !isRecord(event.content) || event.content.membership !== "invite") return;
    // In the owner's name: the agent can't withdraw it from somebody of its own rank.
    await callHomeserver(homeserver, ownerEntry, { method: "PUT", as: owner, body: { membership: "leave" } });
  };
  for (const roomId of Array.isArray(joined_rooms) ? joined_rooms : []) {
    // A room that has become closed to the agent meanwhile doesn't hold up its deletion.
    await decline(memberEntry(String(roomId), owner)).catch(throwUnlessForbidden);
  }
}

function memberEntry(roomId: string, userId: string): string {
  return `${roomPath(roomId)}/state/m.room.member/${encodeURIComponent(userId)}`;
}

function throwUnlessForbidden(error: unknown): undefined {
  if (!(error instanceof MatrixError && error.status === 403)) throw error;
}
