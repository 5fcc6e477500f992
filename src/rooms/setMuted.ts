import type { MatrixClient } from "matrix-js-sdk";
import { isMuted, mutingRules } from "../model/threads/unread/notifyLevel.ts";

/** Settles when the client holds the result. Whichever app has muted the chat, it is loud again afterwards. */
export async function setMuted(client: MatrixClient, roomId: string, muted: boolean): Promise<void> {
  if (muted === isMuted(client, roomId)) return;
  if (muted) return await client.setRoomMutePushRule("global", roomId, true);
  for (const { kind, id } of mutingRules(client, roomId)) await client.deletePushRule("global", kind, id);
  await client.getPushRules();
}
