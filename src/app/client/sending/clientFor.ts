import type { MatrixClient } from "matrix-js-sdk";
import { pause } from "../../waiting/pause.ts";
import { getClient, getStartUnderWay } from "../clientState.ts";
import { isSilenced } from "../dropClient.ts";
import { requireClient } from "../requireClient.ts";
import { SendNotReadyError } from "./sendGuard.ts";

const START_MS = 15_000;
const STEP_MS = 100;

export const canSendTo = (client: MatrixClient, roomId: string): boolean =>
  client.clientRunning && client.getRoom(roomId) !== null;

/**
 * The client that sends what the user presses. Whoever comes back from another tab sees everything as before, while this
 * tab's next client is still starting.
 */
export async function clientFor(roomId: string): Promise<MatrixClient> {
  for (const end = Date.now() + START_MS; Date.now() < end; await pause(STEP_MS)) {
    const client = getClient();
    if (client && canSendTo(client, roomId)) return client;
  }
  throw new SendNotReadyError();
}

/** The same where no room is asked for yet. It may still be starting: whatever needs the rooms waits for the first sync. */
export async function nextClient(): Promise<MatrixClient> {
  for (const end = Date.now() + START_MS; isSilenced() && Date.now() < end;) await pause(STEP_MS);
  return getClient() ?? (await getStartUnderWay()) ?? requireClient();
}
