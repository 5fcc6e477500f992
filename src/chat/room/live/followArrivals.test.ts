/*
 * Checks that followArrivals announces a text but not a call invite.
 */
import { EventType, SyncState } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { BO, event, text } from "../../../model/rooms/testRoom.ts";
import { testChat } from "../testChat.ts";
import { followArrivals } from "./followArrivals.ts";

test("what somebody writes is told, and not that they call", async () => {
  const { room, arrive, open } = testChat();
  // Must precede followArrivals, which ignores events until it has seen Syncing.
  vi.spyOn(room.client, "getSyncState").mockReturnValue(SyncState.Syncing);
  const tell = vi.fn();
  followArrivals(await open(), tell);
  await arrive(event(1, EventType.CallInvite, { call_id: "1" }, { sender: BO }), text(2, "Ahoy"));
  // Gathering alone takes 1000 ms, which is waitFor's default limit.
  await vi.waitFor(() => expect(tell).toHaveBeenCalledWith("bo: Ahoy"), 2000);
});
