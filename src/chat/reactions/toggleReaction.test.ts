import { EventType } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { event, ME, relating, text } from "../../model/rooms/testRoom.ts";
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
  await Promise.resolve();
  expect(rows()[0]?.reactions?.map(({ key, reacted }) => [key, reacted])).toEqual([
    ["a", true],
    ["b", true],
  ]);

  await arrive(event(2, EventType.Reaction, relating("m.annotation", 1, "b"), { sender: ME }));
  client.clientRunning = true;
  await Promise.all(toggles);
  expect(send.mock.calls.map(([, , content]) => content)).toMatchObject([relating("m.annotation", 1, "a")]);
  expect(redact).not.toHaveBeenCalled();
  expect(failed).not.toHaveBeenCalled();
  expect(rows()[0]?.reactions?.every(({ reacted }) => reacted)).toBe(true);
});
