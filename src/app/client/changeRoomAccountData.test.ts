/*
 * Drives changeRoomAccountData with a real room and a stubbed server call, while the test itself
 * decides when an echo arrives.
 */
import { createClient, EventType, MatrixEvent, Room } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { changeRoomAccountData } from "./changeRoomAccountData.ts";

const TYPE = EventType.MarkedUnread;

test("each change starts from the one before, whenever its echo comes, and from another device's", async () => {
  const client = createClient({ baseUrl: "http://localhost", userId: "@ann:x" });
  const room = new Room("!a:x", client, "@ann:x");
  const written = vi.spyOn(client, "setRoomAccountData").mockResolvedValue({});
  const set = (key: string) =>
    changeRoomAccountData(client, room, TYPE, (held) => ({ ...held, unread: true, [key]: 1 }));
  const arrive = (content: object) => room.addAccountData([new MatrixEvent({ type: TYPE, content })]);

  await Promise.all([set("a"), set("b")]);
  // The late echo of the first write takes b out of the room again. It equals a recent write, so
  // the change for c starts from the last one, which has both a and b.
  arrive({ a: 1, unread: true });
  await set("c");
  expect(written.mock.lastCall?.[2]).toEqual({ unread: true, a: 1, b: 1, c: 1 });

  // Equals no recent write, so the next change starts from it, without a, b and c. The failed
  // write is neither remembered nor put into the room, so d doesn't carry it.
  arrive({ elsewhere: 1 });
  written.mockRejectedValueOnce(new Error("Offline"));
  await expect(set("lost")).rejects.toThrow("Offline");
  await set("d");
  expect(room.getAccountData(TYPE)?.getContent()).toEqual({ unread: true, elsewhere: 1, d: 1 });
});
