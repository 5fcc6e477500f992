import type { MatrixClient } from "matrix-js-sdk";
import { fewAtATime } from "../../app/waiting/fewAtATime.ts";
import { waitForBackgroundFetchGate } from "../../app/waiting/backgroundFetchGate.ts";
import { threadRootOfContent } from "../../model/threads/threadReplies.ts";

const AT_ONCE = 3;

/**
 * Finds the thread of a reply that isn't at hand: only the server can tell it. Each is asked for once, since an agent can
 * edit the same reply every second.
 */
export function threadFinder(client: MatrixClient): (roomId: string, eventId: string) => Promise<string | undefined> {
  const found = new Map<string, Promise<string | undefined>>();
  const inTurn = fewAtATime(AT_ONCE);

  async function ask(roomId: string, eventId: string): Promise<string | undefined> {
    try {
      await waitForBackgroundFetchGate();
      const { content } = await client.fetchRoomEvent(roomId, eventId);
      return threadRootOfContent(content ?? {});
    } catch (error) {
      found.delete(eventId);
      console.warn("[threads] Couldn't find the thread of an edited reply", error);
      return undefined;
    }
  }

  return (roomId, eventId) => {
    const asked = found.get(eventId) ?? inTurn(() => ask(roomId, eventId));
    found.set(eventId, asked);
    return asked;
  };
}
