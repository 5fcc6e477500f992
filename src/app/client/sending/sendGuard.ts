import type { MatrixClient } from "matrix-js-sdk";
import { isRecord } from "../../values/isRecord.ts";
import { pause } from "../../waiting/pause.ts";
import type { EventStep, RequestStep } from "../outgoingSteps.ts";

const ENCRYPTION_WAIT_MS = 15_000;
const ENCRYPTION_POLL_MS = 200;

/** They carry nothing worth hiding, or must arrive before any key does. */
const CLEAR_EVENT_TYPES = new Set([
  "m.room.encrypted",
  "m.reaction",
  "com.wyndlark.agent_status",
  "im.wyndlark.call.ring",
  "im.wyndlark.call.end",
]);

/** The server's word on a room. Only "plain" lets an unencrypted message out. */
type RoomEncryption = "encrypted" | "plain" | "unknown";

/** A message that would have left the device unencrypted. The chat sends it again later. */
export class SendNotReadyError extends Error {
  override name = "SendNotReadyError";
  /** "Too early": the library's queue would repeat the same clear text for half a minute otherwise, and hold up all other chats. */
  readonly httpStatus = 425;
  constructor() {
    super("This chat isn't ready to send to yet. Try again in a moment.");
  }
}

/**
 * The client library sends unencrypted into a room that it doesn't know yet, or doesn't know to be encrypted. So every
 * message waits a little for the encryption.
 */
export const awaitEncryption: EventStep =
  (client, pass) =>
  async (...args) => {
    const [roomId] = args;
    const answer = await waitForRoomEncryption(client, roomId).catch(() => undefined);
    const forget = answer && recentAnswers.keep(roomId, answer);
    try {
      return await pass(...args);
    } finally {
      forget?.();
    }
  };

/** No clear message leaves unless the server calls its room plain. */
export const refuseClearText: RequestStep =
  (client, pass) =>
  async (...args) => {
    const roomId = clearSendTarget(args[0], args[1]);
    if (roomId !== undefined) {
      const encryption = recentAnswers.take(roomId) ?? (await roomEncryptionState(client, roomId));
      if (encryption !== "plain") throw new SendNotReadyError();
    }
    return await pass(...args);
  };

/** The room that a request sends a readable event into; nothing for all other requests. */
function clearSendTarget(method: string, path: string): string | undefined {
  const [, roomId, type] = (method === "PUT" && /^\/rooms\/([^/]+)\/send\/([^/]+)\/[^/]+$/.exec(path)) || [];
  if (!roomId || !type || CLEAR_EVENT_TYPES.has(decodeURIComponent(type))) return undefined;
  return decodeURIComponent(roomId);
}

async function roomEncryptionState(client: MatrixClient, roomId: string): Promise<RoomEncryption> {
  try {
    const content: unknown = await client.getStateEvent(roomId, "m.room.encryption", "");
    return isRecord(content) && typeof content.algorithm === "string" ? "encrypted" : "plain";
  } catch (error) {
    // Only in the homeserver's own words: a proxy's "not found" must not open an encrypted room to clear text.
    return isRecord(error) && error.errcode === "M_NOT_FOUND" ? "plain" : "unknown";
  }
}

/**
 * Waits until the client would encrypt for the room. Where it doesn't get that far, the answer is what
 * the server said about the room.
 */
export async function waitForRoomEncryption(client: MatrixClient, roomId: string): Promise<RoomEncryption | undefined> {
  if (await encryptsFor(client, roomId)) return undefined;
  const encryption = await roomEncryptionState(client, roomId);
  if (encryption !== "encrypted") return encryption;
  const end = Date.now() + ENCRYPTION_WAIT_MS;
  while (Date.now() < end) {
    if (await encryptsFor(client, roomId)) return undefined;
    await pause(ENCRYPTION_POLL_MS);
  }
  return encryption;
}

/** It needs the room itself too: without it nothing gets encrypted, whatever the crypto module knows. */
async function encryptsFor(client: MatrixClient, roomId: string): Promise<boolean> {
  if (!client.getRoom(roomId)) return false;
  return (await client.getCrypto()?.isEncryptionEnabledInRoom(roomId)) ?? false;
}

/** The server's answers of the last seconds, so that one send asks only once. Each serves one request. */
class RecentAnswers {
  private readonly kept = new Set<{ roomId: string; encryption: RoomEncryption; until: number }>();

  keep(roomId: string, encryption: RoomEncryption): () => void {
    const answer = { roomId, encryption, until: Date.now() + ENCRYPTION_WAIT_MS };
    this.kept.add(answer);
    return () => void this.kept.delete(answer);
  }

  take(roomId: string): RoomEncryption | undefined {
    for (const answer of this.kept) {
      if (answer.roomId !== roomId) continue;
      this.kept.delete(answer);
      if (answer.until >= Date.now()) return answer.encryption;
    }
    return undefined;
  }
}

const recentAnswers = new RecentAnswers();
