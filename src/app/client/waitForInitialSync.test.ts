import { ClientEvent, createClient, SyncState } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { useSessionStore } from "../session/sessionStore.ts";
import { setActiveClient } from "./clientState.ts";
import { waitForInitialSync } from "./waitForInitialSync.ts";

test("whoever waits for a client that another has replaced waits for that one", async () => {
  const [first, second] = [createClient({ baseUrl: "https://x" }), createClient({ baseUrl: "https://x" })];
  setActiveClient(first);
  const synced = vi.fn();
  const waiting = waitForInitialSync(first).then(synced);
  setActiveClient(second);
  useSessionStore.setState({ clientReady: true });
  await Promise.resolve();
  expect(synced).not.toHaveBeenCalled();
  vi.spyOn(second, "getSyncState").mockReturnValue(SyncState.Syncing);
  second.emit(ClientEvent.Sync, SyncState.Syncing, null);
  await waiting;

  const left = waitForInitialSync(first);
  setActiveClient(undefined);
  useSessionStore.setState({ clientReady: false });
  await expect(left).rejects.toThrow("syncing");
});
