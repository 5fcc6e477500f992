import { createClient, Direction, type IPushRules, MatrixEvent, Room } from "matrix-js-sdk";
import { afterEach, expect, test, vi } from "vitest";
import { noteServerCounts } from "../../../app/client/roomStore/serverCounts.ts";
import { newOwnMessage, ownMessages } from "../../../media/sending/own/ownMessages.ts";
import { useInvitesStore } from "../../../model/rooms/invitesStore.ts";
import { useRoomsStore } from "../../../model/rooms/roomsStore.ts";
import { followTouches, touchDueRooms } from "../../../model/rooms/touchedRooms.ts";
import { startReadingRoom } from "../../readState/roomBeingRead.ts";
import { holdKeptRows, releaseKeptRows } from "../kept/keptRows.ts";
import { readKeptChats } from "../kept/readKeptChats.ts";
import { rebuildChatList } from "./rebuildChatList.ts";

const ME = "@me:hs";
const rows = () => useRoomsStore.getState().rooms;
const MESSAGES_NOTIFY = {
  global: {
    underride: [
      {
        rule_id: ".m.rule.message",
        conditions: [{ kind: "event_match", key: "type", pattern: "m.room.message" }],
        actions: ["notify"],
        default: true,
        enabled: true,
      },
    ],
  },
} as unknown as IPushRules;

/** As a sync tells them. */
const serverCounts = (roomId: string, notification_count: number, highlight_count = 0) =>
  noteServerCounts({ [roomId]: { unread_notifications: { notification_count, highlight_count } } } as never);

/** A real client that never talks to a server. */
function account(fetchFn?: typeof fetch) {
  const client = createClient({ baseUrl: "http://localhost", userId: ME, timelineSupport: true, fetchFn });
  client.setPushRules(MESSAGES_NOTIFY);
  let time = 0;
  const event = (room: Room, type: string, content: object, more = {}) => {
    time += 1;
    return new MatrixEvent({
      room_id: room.roomId,
      event_id: `$${time}`,
      origin_server_ts: time,
      sender: "@bo:hs",
      type,
      content,
      ...more,
    });
  };
  const addRoom = (roomId: string, membership = "join", { inviter = "@bo:hs", direct = false } = {}) => {
    const room = new Room(roomId, client, ME, { timelineSupport: true });
    const content = { membership, is_direct: direct };
    room.currentState.setStateEvents([event(room, "m.room.member", content, { state_key: ME, sender: inviter })]);
    room.updateMyMembership(membership);
    client.store.storeRoom(room);
    return room;
  };
  const say = (room: Room, body: string) =>
    room.addLiveEvents([event(room, "m.room.message", { msgtype: "m.text", body })], { addToState: false });
  return { client, addRoom, say, event };
}

afterEach(() => {
  useRoomsStore.setState(useRoomsStore.getInitialState());
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test("a run tells the views once, and what is unchanged stays the same object", async () => {
  const { client, addRoom, say } = account();
  const [one, two] = [addRoom("!one"), addRoom("!two")];
  await Promise.all([say(one, "First"), say(two, "Second")]);
  const told = vi.fn();
  const stop = useRoomsStore.subscribe(told);
  rebuildChatList(client, "all");
  const before = rows();
  rebuildChatList(client, "all");
  stop();
  expect(told).toHaveBeenCalledOnce();

  serverCounts("!one", 3);
  await say(two, "Not asked for");
  rebuildChatList(client, new Set(["!one"]));
  expect(rows()["!one"]?.unreadCount).toBe(3);
  expect(rows()["!one"]?.lastMessage).toBe(before["!one"]?.lastMessage);
  expect(rows()["!two"]).toBe(before["!two"]);
});

test("a room that fails holds up neither the others nor the invitations", () => {
  const { client, addRoom } = account();
  vi.spyOn(console, "error").mockImplementation(() => {});
  vi.spyOn(addRoom("!bad"), "getMxcAvatarUrl").mockImplementation(() => {
    throw new TypeError("Not a text");
  });
  addRoom("!good");
  addRoom("!older", "invite", { direct: true });
  addRoom("!newer", "invite", { direct: true });
  addRoom("!group", "invite");
  addRoom("!other", "invite", { direct: true, inviter: "@cy:hs" });
  rebuildChatList(client, "all");
  expect(Object.keys(rows())).toEqual(["!good"]);
  expect(Object.keys(useInvitesStore.getState().incomingInvites)).toEqual(["!newer", "!group", "!other"]);
});

test("until the server has answered, rows keep the flags of the kept list and count no more than it did", () => {
  const { client, addRoom } = account();
  addRoom("!one");
  serverCounts("!one", 0, 2);
  rebuildChatList(client, "all");
  holdKeptRows(Object.values(rows()).map((row) => ({ ...row, isPinned: true, mentionsMe: true })));

  serverCounts("!one", 5);
  rebuildChatList(client, "all");
  expect(rows()["!one"]).toMatchObject({ unreadCount: 2, isPinned: true, mentionsMe: true });
  const stopReading = startReadingRoom("!one");
  rebuildChatList(client, "all");
  expect(rows()["!one"]).toMatchObject({ unreadCount: 0, isPinned: true });
  stopReading();
  rebuildChatList(client, new Set(releaseKeptRows()));
  expect(rows()["!one"]).toMatchObject({ unreadCount: 5, isPinned: false });
});

test("what comes into the chat before the user's eyes counts only if they leave it unread", () => {
  const { client, addRoom } = account();
  addRoom("!one");
  const stopReading = startReadingRoom("!one");
  serverCounts("!one", 1);
  rebuildChatList(client, "all");
  expect(rows()["!one"]?.unreadCount).toBe(0);
  const stop = followTouches((touched) => rebuildChatList(client, touched));
  vi.useFakeTimers();
  stopReading();
  vi.runAllTimers();
  expect(rows()["!one"]?.unreadCount).toBe(1);
  stop();
});

test("what was deleted isn't unread, and a deleted topic needs nobody, though the server goes on counting", async () => {
  const { client, addRoom, event } = account();
  const room = addRoom("!one");
  room.currentState.setJoinedMemberCount(3);
  const mention = { body: "", "m.mentions": { user_ids: [ME] } };
  const topic = event(room, "m.room.message", { body: "T", "com.wyndlark.topic": { title: "T" } });
  const update = event(room, "m.room.message", {
    ...mention,
    "m.relates_to": { rel_type: "m.thread", event_id: topic.getId() },
    "com.wyndlark.topic_update": { status: "needs", needs: ME },
  });
  const message = event(room, "m.room.message", mention);
  await room.addLiveEvents([topic, update, message], { addToState: false });
  const read = { [String(topic.getId())]: { "m.read": { [ME]: { ts: topic.getTs() } } } };
  room.addReceipt(event(room, "m.receipt", read));
  serverCounts("!one", 1);
  const shown = () => {
    rebuildChatList(client, "all");
    return rows()["!one"];
  };
  const remove = (target: MatrixEvent) =>
    room.addLiveEvents([event(room, "m.room.redaction", {}, { redacts: target.getId() })], { addToState: false });

  expect(shown()).toMatchObject({ unreadCount: 2, mentionsMe: true });
  await remove(message);
  expect(shown()).toMatchObject({ unreadCount: 1, mentionsMe: true });
  await remove(topic);
  expect(shown()).toMatchObject({ unreadCount: 0, mentionsMe: false });
});

test("a mention that only this device can read stays marked over a restart, until the user has read on", async () => {
  const { client, addRoom, say, event } = account();
  // Later than the messages: the user has read them only in part.
  const readUpTo = (room: Room, eventId: string, ts = 100) =>
    room.addReceipt(event(room, "m.receipt", { [eventId]: { "m.read": { [ME]: { ts } } } }));
  const shown = () => {
    rebuildChatList(client, "all");
    return rows()["!one"];
  };
  const before = addRoom("!one");
  await say(before, "Read");
  const mention = event(before, "m.room.message", { body: "", "m.mentions": { user_ids: [ME] } });
  await before.addLiveEvents([mention], { addToState: false });
  readUpTo(before, "$2");
  expect(shown()).toMatchObject({ unreadCount: 1, mentionsMe: true });

  const restart = () => {
    const kept = readKeptChats(JSON.parse(JSON.stringify(Object.values(rows()))));
    useRoomsStore.setState({ rooms: Object.fromEntries(kept.map((row) => [row.roomId, row])) });
    const room = addRoom("!one");
    readUpTo(room, "$2");
    serverCounts("!one", 40);
    return room;
  };
  const { event_id, origin_server_ts } = mention.event;
  const undecrypted = event(before, "m.room.encrypted", {}, { event_id, origin_server_ts });
  for (const loaded of [[undecrypted], [mention], []]) {
    const room = restart();
    await room.addLiveEvents(loaded, { addToState: false });
    await say(room, "Later");
    expect(shown()).toMatchObject({ unreadCount: 40, mentionsMe: true });
  }
  const room = restart();
  await say(room, "Last but one");
  readUpTo(room, room.getLiveTimeline().getEvents()[0]?.getId() ?? "", 200);
  await say(room, "Last");
  expect(shown()).toMatchObject({ unreadCount: 1, mentionsMe: false });
});

test("a text on its way stays the last message, and one that failed until somebody else writes", async () => {
  const { client, addRoom, say, event } = account();
  const room = addRoom("!one");
  const shown = () => {
    rebuildChatList(client, "all");
    return rows()["!one"]?.lastMessage?.text;
  };
  const content = { msgtype: "m.text", body: "Mine" };
  const message = newOwnMessage("m1.1", { roomId: "!one", sender: ME, content, timestamp: 3 });
  ownMessages.set(message.txnId, message);
  await say(room, "Theirs");
  await say(room, "Later");
  expect(shown()).toBe("Mine");

  message.row = { ...message.row, sendStatus: "failed" };
  await room.addLiveEvents([event(room, "m.room.tombstone", {}, { state_key: "" })], { addToState: true });
  expect(shown()).toBe("Mine");
  await say(room, "Last");
  expect(shown()).toBe("Last");
  ownMessages.clear();
});

test("a replaced chat stays listed while words wait there that may not go on in the new one", () => {
  const { client, addRoom, event } = account();
  const setState = (room: Room, type: string, content: object) =>
    room.currentState.setStateEvents([event(room, type, content, { state_key: "" })]);
  setState(addRoom("!old"), "m.room.tombstone", { replacement_room: "!new" });
  setState(addRoom("!new"), "m.room.create", { predecessor: { room_id: "!old" } });
  const message = newOwnMessage("m1.1", { roomId: "!old", sender: ME, content: { body: "Mine" }, timestamp: 3 });
  ownMessages.set(message.txnId, message);
  rebuildChatList(client, "all");
  expect(Object.keys(rows())).toEqual(["!old", "!new"]);
  ownMessages.clear();
  rebuildChatList(client, new Set(["!old"]));
  expect(Object.keys(rows())).toEqual(["!new"]);
});

test.each<[string, (room: Room) => void]>([
  ["further back", (room) => room.getLiveTimeline().setPaginationToken("earlier", Direction.Backward)],
  ["behind a gap", (room) => room.getUnfilteredTimelineSet().addTimeline()],
])("a last message that lies %s is asked for again after a failure", async (roomId, prepare) => {
  vi.useFakeTimers();
  const message = { event_id: "$old", type: "m.room.message", sender: "@bo:hs", content: { body: "Found" } };
  const server = vi
    .fn<typeof fetch>()
    .mockResolvedValueOnce(Response.json({}, { status: 502 }))
    .mockResolvedValueOnce(Response.json({ chunk: [{ ...message, room_id: roomId, origin_server_ts: 1 }] }));
  const { client, addRoom } = account(server);
  client.clientRunning = true;
  prepare(addRoom(roomId));
  const stop = followTouches((touched) => rebuildChatList(client, touched));
  rebuildChatList(client, "all");
  await vi.advanceTimersByTimeAsync(29_000);
  expect(server).toHaveBeenCalledOnce();

  touchDueRooms();
  await vi.advanceTimersByTimeAsync(2000);
  await vi.waitFor(() => expect(rows()[roomId]?.lastMessage?.text).toBe("Found"));
  stop();
});
