/*
 * Checks that the choices catch up when the hook is first rendered without a client and the room
 * arrives later. The room has no agents, so the user is expected as the sole choice.
 */
import { ClientEvent, createClient, MatrixEvent, Room } from "matrix-js-sdk";
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { setActiveClient } from "../../../app/client/clientState.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { useGoalKeeperChoices } from "./useGoalKeeperChoices.ts";

const ME = "@ann:x";
/**
 * The result is rendered as JSON, so the test can read it back from the page's text.
 */
const Sheet = () => JSON.stringify(useGoalKeeperChoices("!room"));

test("a goal that is written before the client has started finds its keeper once it has", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  useSessionStore.setState({ userId: ME });
  const page = document.createElement("div");
  await act(async () => createRoot(page).render(<Sheet />));

  const client = createClient({ baseUrl: "https://x", userId: ME });
  const room = new Room("!room", client, ME);
  const content = { membership: "join", displayname: "Ann" };
  const member = { type: "m.room.member", state_key: ME, sender: ME, room_id: "!room", event_id: "$ann", content };
  room.currentState.setStateEvents([new MatrixEvent(member)]);
  // Stubbed so that loading members asks no server; the one member comes from the state set above.
  vi.spyOn(room, "loadMembersIfNeeded").mockResolvedValue(false);
  client.store.storeRoom(room);
  // The room is stored and the client set before the two signals below, so whatever recomputes on
  // them finds both.
  setActiveClient(client);
  await act(async () => useSessionStore.getState().setClientReady(true));
  await act(async () => void client.emit(ClientEvent.Room, room));
  expect(JSON.parse(page.textContent)).toMatchObject({ choices: [{ userId: ME, name: "Ann" }], preferred: ME });
});
