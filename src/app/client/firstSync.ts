import type { MatrixClient } from "matrix-js-sdk";
import { withTimeout } from "../withTimeout.ts";
import { getClient } from "./clientState.ts";

/** Outlasts the slowest start of the encryption that is still waited for. */
const ROOMS_WAIT_MS = 180_000;

const clientsWithRooms = new WeakSet<MatrixClient>();
const waiting = new Set<(client: MatrixClient) => void>();

/** Called at a client's first sync, saved or live. */
export function markRoomsLoaded(client: MatrixClient): void {
  clientsWithRooms.add(client);
  for (const resolve of waiting) resolve(client);
  waiting.clear();
}

/**
 * A client that has just started knows neither rooms nor account data, though views may be ready already. Whatever
 * goes through all rooms, or writes account data back, waits for this; it fails when the rooms don't come.
 */
export async function whenRoomsLoaded(): Promise<MatrixClient> {
  const client = getClient();
  if (client && clientsWithRooms.has(client)) return client;
  return await withTimeout(new Promise((resolve) => waiting.add(resolve)), ROOMS_WAIT_MS, "Loading the chats");
}
