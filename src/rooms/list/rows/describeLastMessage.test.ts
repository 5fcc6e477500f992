/*
 * Checks the sender's prefix and the message text joined together, as a row shows them, for
 * groups, direct chats and the user's own notes.
 */
import { expect, test } from "vitest";
import type { RoomPreview } from "../../../model/rooms/chatListRoom.ts";
import { describeLastMessage, senderPrefix } from "./describeLastMessage.ts";

const ME = "@me:hs";

// Durations are in milliseconds and come out in whole seconds: 65,400 reads 1:05, and 3,599,600 is
// rounded up to 60:00, with no hours split off. A duration of 0 adds nothing.
test.each<[Partial<RoomPreview>, { isDirect?: boolean; isSelf?: boolean }, string]>([
  [{ senderName: "Bo <b>" }, {}, "Bo <b>: Hi"],
  [{ senderName: "Bartholomew Maximilian" }, {}, "Bartholomew Max…: Hi"],
  [{}, {}, "bo: Hi"],
  [{}, { isDirect: true }, "Hi"],
  [{ sender: ME }, { isDirect: true }, "You: Hi"],
  [{ sender: ME }, { isDirect: true, isSelf: true }, "Hi"],
  [{ sender: "", text: "" }, {}, ""],
  [{ msgtype: "m.audio", durationMs: 65_400 }, {}, "bo: Voice message · 1:05"],
  [{ msgtype: "m.video", durationMs: 3_599_600 }, {}, "bo: Video · 60:00"],
  [{ msgtype: "m.video", durationMs: 0 }, {}, "bo: Video"],
  [{ msgtype: "m.file", text: "" }, {}, "bo: File"],
  [{ call: { type: "m.call.hangup", content: { duration: 61_000 } } }, {}, "bo: Voice call · 1:01"],
])("%j in %j reads %j", (preview, kind, expected) => {
  // The spread comes last, so each case overrides only the fields it names; the rest is "Hi" from
  // Bo in a group.
  const lastMessage = { text: "Hi", sender: "@bo:hs", timestamp: 1, ...preview };
  const room = { isDirect: false, isSelf: false, ...kind, lastMessage };
  expect(senderPrefix(room, ME) + describeLastMessage(room, ME).text).toBe(expected);
});
