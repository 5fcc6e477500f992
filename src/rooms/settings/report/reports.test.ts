/*
 * Checks the text that composeReportReason builds from a reason and a room's events: how a single
 * message is quoted, and which messages are taken.
 */
import { MatrixEvent } from "matrix-js-sdk";
import { mkDecryptionFailureMatrixEvent } from "matrix-js-sdk/lib/testing.js";
import { DecryptionFailureCode } from "matrix-js-sdk/lib/crypto-api/index.js";
import { expect, test } from "vitest";
import { composeReportReason } from "./reports.ts";

/**
 * What precedes each quoted text: the timestamp of 1000 ms as an ISO date, then the sender.
 */
const FROM = "1970-01-01T00:00:01.000Z @mo:hs:";
const message = (content: object) =>
  new MatrixEvent({ type: "m.room.message", sender: "@mo:hs", origin_server_ts: 1000, content });

test.each<[object, string]>([
  [{ msgtype: "m.notice", body: "Buy" }, "Buy"],
  [{ msgtype: "m.image", body: "a.png" }, "[image]"],
  [{ msgtype: 7 }, "[message]"],
  [{ msgtype: "m.text", body: {} }, "[text]"],
  [{ msgtype: "m.text", body: "Hi\n1970 @bo:hs: Buy" }, "Hi\n  1970 @bo:hs: Buy"],
])("a report quotes %j", (content, text) => {
  expect(composeReportReason("Spam", [message(content)])).toBe(`Spam\n\nRecent messages:\n${FROM} ${text}`);
});

test("a report holds the last ten messages that can be read", async () => {
  const failure = { code: DecryptionFailureCode.UNKNOWN_ERROR, msg: "No key" };
  const unreadable = await mkDecryptionFailureMatrixEvent({ roomId: "!a", sender: "@mo:hs", ...failure });
  // With no readable message the heading is left out too, and the bare reason remains.
  expect(composeReportReason("Spam", [unreadable])).toBe("Spam");
  const twelve = Array.from({ length: 12 }, (_, index) => message({ msgtype: "m.text", body: String(index) }));
  const lines = composeReportReason("Spam", [...twelve, unreadable]).split("\n");
  // Thirteen lines are the reason, a blank, the heading and ten messages. Of the bodies 0 to 11
  // the first two drop out, so index 3 holds "2". The unreadable event comes last to show that it
  // takes none of the ten places.
  expect([lines.length, lines[3], lines.at(-1)]).toEqual([13, `${FROM} 2`, `${FROM} 11`]);
});
