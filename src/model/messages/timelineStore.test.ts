/*
 * Checks the order of rows, then adding to and updating the lists of the timeline store. All tests
 * share the one store of the module, so its lists are emptied before each. Most look at the
 * resulting order or rows, and some subscribe to prove that a call without effect notifies nobody.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { orderTimelineEvents } from "./orderTimelineEvents.ts";
import type { TimelineEvent } from "./timelineEvent.ts";
import { useTimelineStore } from "./timelineStore.ts";

const ROOM = "!room:server";
/**
 * Must keep the form that LOCAL_ECHO_ID captures: m, digits, a dot, digits.
 */
const TXN = "m1700000000000.1234567";

function row(eventId: string, timestamp: number, fields: Partial<TimelineEvent> = {}): TimelineEvent {
  return { eventId, timestamp, roomId: ROOM, sender: "@a:server", type: "m.room.message", content: {}, ...fields };
}

/**
 * Taken once: setState merges, so emptying the lists leaves these functions in place.
 */
const { addEvent, setTimeline, updateTimelineEvent, updateTimelineEvents } = useTimelineStore.getState();
const rows = () => useTimelineStore.getState().getTimeline(ROOM);
const order = () => rows().map(({ eventId }) => eventId);

beforeEach(() => useTimelineStore.setState({ timelines: {} }));

// Queued and sending rows ignore time: q at 5 stays before s at 1, and both follow $a at 9.
test.each<[string, TimelineEvent[], string[]]>([
  ["by time, equal times as they were", [row("$c", 2), row("$a", 1), row("$b", 1)], ["$a", "$b", "$c"]],
  [
    "messages on their way last, as they were written",
    [row("q", 5, { sendStatus: "queued" }), row("s", 1, { sendStatus: "sending" }), row("$a", 9)],
    ["$a", "q", "s"],
  ],
  [
    "sent and failed ones by time",
    [row("$a", 3), row("f", 1, { sendStatus: "failed" }), row("s", 2, { sendStatus: "sent" })],
    ["f", "s", "$a"],
  ],
])("orders rows %s", (_, events, expected) => {
  expect(orderTimelineEvents(events).map(({ eventId }) => eventId)).toEqual(expected);
});

describe("adding", () => {
  test("a row from the server finds its place before what waits to be sent", () => {
    addEvent(ROOM, row("$b", 20));
    addEvent(ROOM, row("q", 10, { sendStatus: "queued" }));
    // Has no send status, so the whole list is ordered again: 15 goes before 20, and q stays last
    // despite its 10.
    addEvent(ROOM, row("$a", 15));
    expect(order()).toEqual(["$a", "$b", "q"]);
  });

  test("a known row changes nothing and tells nobody", () => {
    addEvent(ROOM, row("$a", 1, { stableId: TXN }));
    const heard = vi.fn();
    const stop = useTimelineStore.subscribe(heard);
    addEvent(ROOM, row("$a", 2));
    // Another event ID, but the same transaction, which is enough to count as known.
    addEvent(ROOM, row("$other", 2, { stableId: TXN }));
    stop();
    expect(heard).not.toHaveBeenCalled();
    expect(rows()).toHaveLength(1);
  });
});

describe("updating", () => {
  test("the server's echo settles an own message without moving it", () => {
    setTimeline(ROOM, [row("$a", 10)]);
    addEvent(ROOM, row(`~${ROOM}:${TXN}`, 11, { stableId: TXN, sendStatus: "sending", content: { body: "hi", x: 1 } }));
    addEvent(ROOM, row("later", 12, { sendStatus: "queued" }));
    // Without preservePosition the new time 5 would move the row above $a at 10.
    updateTimelineEvent(
      ROOM,
      TXN,
      { eventId: "$own", timestamp: 5, sendStatus: undefined, sender: undefined, content: { body: "hey" } },
      { preservePosition: true },
    );
    // Strict equality also tells a missing field from an undefined one, so sendStatus must really
    // be gone. The undefined sender falls back to the old one, and x survives because contents are
    // merged.
    expect(rows()[1]).toStrictEqual(row("$own", 5, { stableId: TXN, content: { body: "hey", x: 1 } }));
  });

  test("finds a row by the transaction inside a local echo's ID", () => {
    // No stableId here, so only the pattern on the event ID can match.
    setTimeline(ROOM, [row(`~${ROOM}:${TXN}`, 1)]);
    // An empty string counts as a value; only null or undefined would keep the old sender.
    updateTimelineEvent(ROOM, TXN, { sender: "" });
    expect(rows()[0]?.sender).toBe("");
  });

  test("only a new time moves a row, and other chats keep their lists", () => {
    setTimeline(ROOM, [row("$a", 1), row("$b", 2)]);
    setTimeline("!other", [row("$c", 1)]);
    const other = useTimelineStore.getState().timelines["!other"];
    updateTimelineEvents(ROOM, [
      { eventId: "$a", updates: { decryptionError: "Decrypting..." } },
      { eventId: "$b", updates: { timestamp: 0 } },
    ]);
    expect(order()).toEqual(["$b", "$a"]);
    // The same object, so a view that selects this list has no reason to render.
    expect(useTimelineStore.getState().timelines["!other"]).toBe(other);
  });

  test("warns of what it can't find, changes nothing and tells nobody", () => {
    const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
    setTimeline(ROOM, [row("$a", 1)]);
    const heard = vi.fn();
    const stop = useTimelineStore.subscribe(heard);
    updateTimelineEvent("!unknown", "$a", { sender: "@b:server" });
    updateTimelineEvents("!unknown", [{ eventId: "$a", updates: {} }]);
    updateTimelineEvent(ROOM, "$gone", { sender: "@b:server" });
    stop();
    // The batch for an unknown chat returns silently; the single update and the missing row each
    // warn.
    expect(warn).toHaveBeenCalledTimes(2);
    expect(heard).not.toHaveBeenCalled();
  });
});
