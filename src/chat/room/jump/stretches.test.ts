/*
 * Checks how addStretch merges runs of events that share an id, and which server token each end
 * keeps. The ranges go in order into one array, which addStretch changes in place, and the tests
 * compare what is left.
 */
import { EventType } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { texts } from "../../../model/rooms/testRoom.ts";
import { addStretch, type Stretch } from "./stretches.ts";

/**
 * The tokens carry the numbers of their range, so a token that lands on the wrong end shows.
 */
const add = (stretches: Stretch[], from: number, to: number) =>
  addStretch(stretches, texts(from, to), { start: `before ${from}`, end: `after ${to}` });

test.each<[string, [from: number, to: number][], string[]]>([
  [
    "apart",
    [
      [10, 20],
      [40, 50],
    ],
    ["10-20", "40-50"],
  ],
  [
    "read on downwards",
    [
      [10, 20],
      [20, 30],
    ],
    ["10-30"],
  ],
  [
    "read on upwards",
    [
      [10, 20],
      [5, 10],
    ],
    ["5-20"],
  ],
  [
    "around another",
    [
      [10, 20],
      [5, 30],
    ],
    ["5-30"],
  ],
  [
    "inside another",
    [
      [10, 20],
      [12, 15],
    ],
    ["10-20"],
  ],
  [
    "between two",
    [
      [10, 20],
      [40, 50],
      [20, 45],
    ],
    ["10-50"],
  ],
])("stretches %s: each knows where the server goes on", (_, added, expected) => {
  const stretches: Stretch[] = [];
  for (const [from, to] of added) add(stretches, from, to);
  const ends = stretches.map(({ oldest, newest }) => [oldest, newest].map(({ id }) => id.slice(1)).join("-"));
  expect(ends).toEqual(expected);
  for (const { oldest, newest } of stretches) {
    // With 10-20 and then 20-30, $20 is already known, so the oldest end becomes $10 with "before
    // 10", while $30 keeps its own "after 30".
    expect([oldest.token, newest.token]).toEqual([`before ${oldest.id.slice(1)}`, `after ${newest.id.slice(1)}`]);
  }
});

test("nothing is asked for before the start of the room", () => {
  const stretches: Stretch[] = [];
  add(stretches, 10, 20);
  const start = { type: EventType.RoomCreate, event_id: "$0", origin_server_ts: 0 };
  // The shared $10 joins both ranges, and the create event at the front discards the token "before
  // 0".
  addStretch(stretches, [start, ...texts(1, 10)], { start: "before 0" });
  expect(stretches[0]?.oldest).toEqual({ id: "$0", time: 0, token: undefined });
});
