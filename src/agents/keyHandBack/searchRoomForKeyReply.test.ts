/*
 * Runs the search against a test room whose only key reply is its oldest event, so that it must
 * page back through the history. A spy on the client's HTTP request counts the pages and, where a
 * test needs it, replaces an answer. The cases cover a lost line, repeated searches, leaving the
 * room and a server that doesn't move on.
 */
import { KnownMembership, MatrixEvent } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { pause } from "../../app/waiting/pause.ts";
import { BO, event, ME, testRoom, texts } from "../../model/rooms/testRoom.ts";
import { searchRoomForKeyReply } from "./searchRoomForKeyReply.ts";

const SIGNING = "com.wyndlark.agent_signing_keys";
const MESSAGES = 1000;

/** A chat that began with the agent's keys. */
function chatWithAgent() {
  const { room } = testRoom([event(1, SIGNING, { bundle: { master: "m" } }), ...texts(2, MESSAGES)]);
  useSessionStore.setState({ userId: ME });
  // The search asks for a page just while the user is joined; otherwise it ends with nothing.
  room.updateMyMembership(KnownMembership.Join);
  const request = new MatrixEvent({ event_id: `$${room.roomId}`, type: `${SIGNING}_request`, sender: BO, content: {} });
  return {
    room,
    asking: vi.spyOn(room.client.http, "authedRequest"),
    search: () => searchRoomForKeyReply(room.client, room, request),
  };
}

test("keys that stand at the beginning of a long chat are found, also over a lost line", async () => {
  const { asking, search } = chatWithAgent();
  asking.mockRejectedValueOnce(new Error("Offline"));
  expect(await search()).toMatchObject({ type: SIGNING, content: { bundle: { master: "m" } } });
});

test("the history is read once, however often an agent asks, and again after a gap", async () => {
  const { room, asking, search } = chatWithAgent();
  // Two at once: the second waits its turn and then finds what the first has read. Side by side
  // they would fetch the same pages twice.
  await Promise.all([search(), search()]);
  const once = asking.mock.calls.length;
  expect(await search()).toBeDefined();
  expect(asking).toHaveBeenCalledTimes(once);
  // 1000 / 100 = 10 requests, with the page size that the search uses.
  expect(once).toBe(MESSAGES / 100);

  // The history is kept by live timeline. A new timeline has none yet, so another 10 requests make
  // 20.
  room.resetLiveTimeline("back", "forward");
  expect(await search()).toBeDefined();
  expect(asking).toHaveBeenCalledTimes(2 * once);
});

test("a chat that is left is read no further", async () => {
  const { room, asking, search } = chatWithAgent();
  asking.mockImplementationOnce(async () => {
    room.updateMyMembership(KnownMembership.Leave);
    // The end names a further page, so it is the membership that stops the search, not the
    // beginning of the chat.
    return { chunk: texts(2, 3), end: "1" };
  });
  expect(await search()).toBeUndefined();
  expect(asking).toHaveBeenCalledTimes(1);
});

test("a server that gives the same messages again and again isn't asked for ever", async () => {
  const { asking, search } = chatWithAgent();
  asking.mockImplementation(async () => {
    await pause(0);
    // The same end each time: the search can stop only when placeAfter, given the places it has
    // been to, names no next one.
    return { chunk: texts(2, 3), end: "again" };
  });
  expect(await search()).toBeUndefined();
});
