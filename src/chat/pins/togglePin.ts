import { EventType, type MatrixClient, MatrixError } from "matrix-js-sdk";
import { withRateLimitRetry } from "../../app/client/rateLimit.ts";
import { clientFor } from "../../app/client/sending/clientFor.ts";
import { oneAfterAnother } from "../../app/waiting/oneAfterAnother.ts";
import { readPinnedIds, usePinnedEventsStore } from "./pinnedEventsStore.ts";

const inTurn = oneAfterAnother();

/** Pins a message, or unpins a pinned one. A message that the server doesn't have yet can't be pinned. */
export async function togglePin(roomId: string, eventId: string): Promise<void> {
  if (usePinnedEventsStore.getState().isPinned(roomId, eventId)) await unpinEvent(roomId, eventId);
  else if (eventId.startsWith("$")) await changePins(roomId, (ids) => [...new Set([...ids, eventId])]);
}

async function unpinEvent(roomId: string, eventId: string): Promise<void> {
  await changePins(roomId, (ids) => ids.filter((id) => id !== eventId));
}

/** The list is written whole, so each change starts from the server's, after the change before it. */
async function changePins(roomId: string, change: (eventIds: readonly string[]) => string[]): Promise<void> {
  await inTurn(roomId, async () => {
    const client = await clientFor(roomId);
    const before = await fetchPins(client, roomId);
    const pinned = change(before);
    if (pinned.length !== before.length) {
      await withRateLimitRetry(() => client.sendStateEvent(roomId, EventType.RoomPinnedEvents, { pinned }));
    }
    usePinnedEventsStore.getState().setPinnedEvents(roomId, pinned);
  });
}

async function fetchPins(client: MatrixClient, roomId: string): Promise<string[]> {
  try {
    return readPinnedIds(await withRateLimitRetry(() => client.getStateEvent(roomId, EventType.RoomPinnedEvents, "")));
  } catch (error) {
    if (error instanceof MatrixError && error.errcode === "M_NOT_FOUND") return [];
    throw error;
  }
}
