import type { MatrixClient } from "matrix-js-sdk";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";

/** Ask after every wait: what was begun for a client that has been replaced, or a user who has signed out, is dropped. */
export function isInService(client: MatrixClient): boolean {
  return getClient() === client && useSessionStore.getState().userId === client.getUserId();
}
