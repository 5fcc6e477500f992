import { type Account, callApi, makeRoom } from "./accounts.ts";

export interface RoomOptions {
  name?: string;
  encrypted?: boolean;
  /** A chat of two, noted as such in both accounts. */
  direct?: boolean;
  /** More for the request that makes the room, such as a topic or power levels. */
  create?: { initial_state?: object[]; [field: string]: unknown };
}

const ENCRYPTION = { type: "m.room.encryption", state_key: "", content: { algorithm: "m.megolm.v1.aes-sha2" } };

export const roomPath = (roomId: string) => `/rooms/${encodeURIComponent(roomId)}`;

/** Makes a room as its first member, lets the others join, and gives its ID. */
export async function makeRoomOf(
  origin: string,
  [creator, ...others]: [Account, ...Account[]],
  { name, encrypted = true, direct = false, create }: RoomOptions = {},
): Promise<string> {
  const roomId = await makeRoom(origin, creator, {
    name,
    preset: direct ? "trusted_private_chat" : "private_chat",
    is_direct: direct,
    invite: others.map(({ userId }) => userId),
    ...create,
    initial_state: [...(encrypted ? [ENCRYPTION] : []), ...(create?.initial_state ?? [])],
  });
  for (const other of others) {
    await callApi(origin, `${roomPath(roomId)}/join`, { token: other.accessToken });
    if (!direct) continue;
    await noteAsDirect(origin, creator, other, roomId);
    await noteAsDirect(origin, other, creator, roomId);
  }
  return roomId;
}

async function noteAsDirect(origin: string, owner: Account, partner: Account, roomId: string): Promise<void> {
  const path = `/user/${encodeURIComponent(owner.userId)}/account_data/m.direct`;
  const token = owner.accessToken;
  // The server answers with an error until there is a first such chat.
  const chats: Record<string, string[]> = await callApi<Record<string, string[]>>(origin, path, {
    method: "GET",
    token,
  }).catch(() => ({}));
  const body = { ...chats, [partner.userId]: [...(chats[partner.userId] ?? []), roomId] };
  await callApi(origin, path, { method: "PUT", token, body });
}
