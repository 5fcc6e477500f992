import { createClient, KnownMembership, MatrixEvent, Room } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { dropDuplicateDMs } from "./duplicateChats.ts";

const ME = "@me:hs";
const BO = "@bo:hs";

async function answer(address: unknown): Promise<Response> {
  const [path] = String(address).split("?");
  if (path?.includes("/state/")) return Response.json({ membership: path.includes("entered") ? "join" : "invite" });
  return Response.json({ chunk: path?.includes("written") ? [{ type: "m.room.encrypted" }] : [] });
}

test("of the chats that waited for somebody, those go where nobody wrote or has just come in", async () => {
  const client = createClient({ baseUrl: "http://localhost", userId: ME, fetchFn: answer });
  for (const roomId of ["!empty", "!written", "!entered", "!deserted", "!kept"]) {
    const room = new Room(roomId, client, ME);
    const event = (type: string, content: object, state_key: string) =>
      new MatrixEvent({ type, content, state_key, sender: ME, room_id: roomId, event_id: `$${type}${state_key}` });
    room.currentState.setStateEvents([
      event("m.room.create", { tamsel_pending_invitee: BO }, ""),
      event("m.room.member", { membership: "join" }, ME),
      event("m.room.member", { membership: roomId === "!deserted" ? "leave" : "invite" }, BO),
    ]);
    room.updateMyMembership(KnownMembership.Join);
    client.store.storeRoom(room);
  }
  const leave = vi.spyOn(client, "leave").mockResolvedValue({});
  vi.spyOn(client, "isInitialSyncComplete").mockReturnValue(true);

  await dropDuplicateDMs(client, BO, "!kept");
  expect(leave.mock.calls).toEqual([["!empty"], ["!deserted"]]);
});
