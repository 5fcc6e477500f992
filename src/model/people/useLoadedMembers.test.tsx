/*
 * Checks that a member load which fails under one client is tried again with the client active by
 * then. Both clients store a room with the same ID, so the mounted hook's query fits either, and
 * each room's loading method is replaced to control its outcome.
 */
import { createClient, Room } from "matrix-js-sdk";
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { setActiveClient } from "../../app/client/clientState.ts";
import { useLoadedMembers } from "./useLoadedMembers.ts";

function startClient(load: () => Promise<boolean>) {
  const client = createClient({ baseUrl: "https://x", userId: "@me:x" });
  const room = new Room("!r:x", client, "@me:x");
  client.store.storeRoom(room);
  setActiveClient(client);
  return vi.spyOn(room, "loadMembersIfNeeded").mockImplementation(load);
}

function Names() {
  useLoadedMembers("!r:x");
  return null;
}

test("what a client didn't get to load before another took over, that one loads", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const first = Promise.withResolvers<boolean>();
  startClient(() => first.promise);
  const root = createRoot(document.createElement("div"));
  await act(async () => root.render(<Names />));
  const next = startClient(async () => true);
  // Rejected only once the second client is active, so that the retry finds the second room.
  first.reject(new TypeError("Another client has taken over"));
  // The retry may come after a delay, hence the polling for up to 3000 ms.
  await vi.waitFor(() => expect(next).toHaveBeenCalled(), 3000);
  await act(async () => root.unmount());
});
