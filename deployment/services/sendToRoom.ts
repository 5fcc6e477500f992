import { callHomeserver, type HomeserverAccess } from "../homeserver/callHomeserver.ts";

export const roomPath = (roomId: string) => `/_matrix/client/v3/rooms/${encodeURIComponent(roomId)}`;

/** Sends an event in clear, as the system user unless another is named. */
export async function sendToRoom(
  homeserver: HomeserverAccess,
  roomId: string,
  type: string,
  content: object,
  as?: string,
): Promise<void> {
  const path = `${roomPath(roomId)}/send/${type}/${crypto.randomUUID()}`;
  await callHomeserver(homeserver, path, { method: "PUT", body: content, as });
}
