import type { IContent, MatrixClient } from "matrix-js-sdk";
import { withRateLimitRetry } from "../../app/client/rateLimit.ts";
import { findOwnRoom } from "./findOwnRoom.ts";

interface NewRoom {
  roomId: string;
  invited: readonly string[];
  /** The rooms that the user had before it. */
  before: ReadonlySet<string>;
  isIt(contentOf: (type: string) => IContent | undefined): boolean;
}

/**
 * Where the line breaks before the answer, Chromium repeats the request by itself, and the server makes the room again.
 * Gives the one that stays.
 */
export async function keepOneRoom(client: MatrixClient, { roomId, invited, before, isIt }: NewRoom): Promise<string> {
  const made = new Set([roomId]);
  const findTwin = () => findOwnRoom(client, (id) => before.has(id) || made.has(id), isIt).catch(() => undefined);
  for (let twin = await findTwin(); twin; twin = await findTwin()) made.add(twin);
  // One can also be another device's, made at the same moment: both devices keep the same.
  const [kept = roomId, ...extra] = [...made].toSorted();
  for (const id of extra) void takeBack(client, id, invited);
  return kept;
}

async function takeBack(client: MatrixClient, roomId: string, invited: readonly string[]): Promise<void> {
  try {
    for (const userId of invited) await withRateLimitRetry(() => client.kick(roomId, userId));
    await withRateLimitRetry(() => client.leave(roomId));
  } catch (error) {
    // It stays in the list, where the user can delete it.
    console.warn("[NewChat] Couldn't take back a second room:", error);
  }
}
