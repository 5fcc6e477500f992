/*
 * Checks toggleReaction against a test chat in two races: taps made before the client runs, and
 * quick taps whose server echoes come at awkward times. Both look at the requests that go out as
 * well as at the reactions the row ends up with.
 */
import { EventType } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { deletion, event, ME, relating, text } from "../../model/rooms/testRoom.ts";
import { testChat } from "../room/testChat.ts";
import { toggleReaction } from "./toggleReaction.ts";

test("a reaction shows at once while the client still starts, and goes out unless another tab has sent it", async () => {
  const { room, roomId, arrive, rows, open } = testChat();
  const { client } = room;
  const send = vi.spyOn(client, "sendEvent").mockResolvedValue({ event_id: "$9" });
  const redact = vi.spyOn(client, "redactEvent");
  useSessionStore.setState({ userId: ME });
  await arrive(text(1));
  await open();

  const failed = vi.fn();
  const toggles = ["a", "b"].map((key) => toggleReaction(roomId, "$1", key, failed));
  // Waits a single microtask turn, with the client not running yet: both reactions must already
  // stand in the row.
  await Promise.resolve();
  expect(rows()[0]?.reactions?.map(({ key, reacted }) => [key, reacted])).toEqual([
    ["a", true],
    ["b", true],
  ]);

  // The user's own "b" comes in from elsewhere while both toggles still wait. Only "a" is then
  // left to send, and "b" must not be taken back.
  await arrive(event(2, EventType.Reaction, relating("m.annotation", 1, "b"), { sender: ME }));
  client.clientRunning = true;
  await Promise.all(toggles);
  expect(send.mock.calls.map(([, , content]) => content)).toMatchObject([relating("m.annotation", 1, "a")]);
  expect(redact).not.toHaveBeenCalled();
  expect(failed).not.toHaveBeenCalled();
  expect(rows()[0]?.reactions?.every(({ reacted }) => reacted)).toBe(true);
});

test("of three quick taps each counts, though the first deletion comes back before the client has the new reaction", async () => {
  const { room, roomId, arrive, rows, open } = testChat();
  const { client } = room;
  const sent: string[] = [];
  vi.spyOn(client.http, "authedRequest").mockImplementation((_method, path) => {
    // Notes only the kind of request, so the order can be compared below. A path with neither word
    // adds nothing.
    sent.push(...(/send|redact/.exec(path) ?? []));
    return Promise.resolve({ event_id: `$sent${sent.length}` });
  });
  // Bound before the spy replaces the method, so that the mock can still run the real sending.
  const send = client.sendEvent.bind(client);
  vi.spyOn(client, "sendEvent").mockImplementation(async (...args: unknown[]) => {
    // Brings in the deletion of the first reaction just before the new one is handed to the
    // client.
    await arrive(deletion(3, 2));
    return await Reflect.apply(send, client, args);
  });
  useSessionStore.setState({ userId: ME });
  client.clientRunning = true;
  await arrive(text(1), event(2, EventType.Reaction, relating("m.annotation", 1, "a"), { sender: ME }));
  await open();

  const failed = vi.fn();
  await Promise.all([1, 2, 3].map(() => toggleReaction(roomId, "$1", "a", failed)));
  // The user's reaction stands at the start, so the three taps remove, add and remove it, and none
  // is left.
  expect(sent).toEqual(["redact", "send", "redact"]);
  expect(rows()[0]?.reactions).toEqual([]);
  expect(failed).not.toHaveBeenCalled();
});
