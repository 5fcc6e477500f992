/*
 * Sends an edit and a message through a client whose answers are mocked and whose echoes don't
 * arrive, then emits syncs by hand to see when the sent row settles.
 */
import { ClientEvent, SyncState } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { rebuildTimeline } from "../room/rebuildTimeline.ts";
import { edit, ME, testRoom, text } from "../room/testRoom.ts";
import { startSending } from "./startSending.ts";
import { submitMessage } from "./submitMessage.ts";

test("what the server took and the syncs skipped doesn't wait for its echo for ever", async () => {
  const { room, roomId, arrive, rows, open } = testRoom();
  const { client } = room;
  const sync = () => client.emit(ClientEvent.Sync, SyncState.Syncing, SyncState.Syncing);
  const sends = vi.spyOn(client, "sendMessage");
  // Answers are used up in order: the edit, submitted first, gets $2 and the message $3.
  sends.mockResolvedValueOnce({ event_id: "$2" }).mockResolvedValueOnce({ event_id: "$3" });
  await arrive(text(1, "First", {}, { sender: ME }));
  const chat = await open();
  startSending(client);
  sync();

  submitMessage({ roomId, text: { body: "From here" }, editing: rows()[0] });
  submitMessage({ roomId, text: { body: "Skipped" } });
  await vi.waitUntil(() => rows()[1]?.sendStatus === "sent");
  // This one may have begun before the answer.
  sync();
  expect(rows()[1]?.sendStatus).toBe("sent");
  // The second sync after the answer settles the row: it takes the server's ID and loses its send
  // status.
  sync();
  expect(rows()[1]).toMatchObject({ eventId: "$3" });
  expect(rows()[1]?.sendStatus).toBeUndefined();

  // A later edit must show after a rebuild, so the settled "From here" may not go on covering it.
  await arrive(edit(4, 1, "From the phone", { sender: ME }));
  rebuildTimeline(chat);
  expect(rows()[0]?.editedContent?.body).toBe("From the phone");
});
