/*
 * Checks that a wait for the first sync fails once another client is the active one.
 */
import { createClient } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { useSessionStore } from "../session/sessionStore.ts";
import { setActiveClient } from "./clientState.ts";
import { waitForInitialSync } from "./waitForInitialSync.ts";

test("nobody goes on waiting for a client that another has replaced", async () => {
  const [first, second] = [createClient({ baseUrl: "https://x" }), createClient({ baseUrl: "https://x" })];
  setActiveClient(first);
  const waiting = waitForInitialSync(first);
  setActiveClient(second);
  // The wait compares clients when the session store changes; this change ends it long before its
  // 30 seconds.
  useSessionStore.setState({ clientReady: true });
  await expect(waiting).rejects.toThrow("syncing");
});
