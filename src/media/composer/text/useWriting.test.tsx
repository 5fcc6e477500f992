/*
 * Renders a component that does nothing but call the hook, then feeds new versions of the edited
 * message through the real timeline store. What the box shows after each version tells whether the
 * words from outside were taken up or held back.
 */
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { useTimelineStore } from "../../../model/messages/timelineStore.ts";
import { getEditDraft } from "../../../model/unsent/drafts.ts";
import { newOwnMessage, ownMessages } from "../../sending/own/ownMessages.ts";
import { useWriting } from "./useWriting.ts";
import type { Writing } from "./writing.ts";

const ROOM = "!a:s";
const row = { eventId: "$a", roomId: ROOM, sender: "@me:s", type: "m.room.message", timestamp: 1 } as TimelineEvent;
const sent = { ...row, content: { msgtype: "m.text", body: "Six" } };
const editedTo = (body: string): TimelineEvent => ({ ...sent, editedContent: { body, editedAt: 2, unsent: false } });

const writings: Writing[] = [];
function Composer() {
  writings.push(
    useWriting("@me:s", { roomId: ROOM, keepDraft: true, editingEvent: sent, onSend() {} }, { current: null }),
  );
  return null;
}

test("a box that was opened before a message's last edit had come takes its words, but not over the user's own", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const come = (now: TimelineEvent) => act(async () => useTimelineStore.getState().setTimeline(ROOM, [now]));
  await come(sent);
  await act(async () => createRoot(document.createElement("div")).render(<Composer />));
  const [writing] = writings;
  expect(writing?.shown().text).toBe("Six");

  // While an own edit of the same message is still listed, arriving words are passed over. The
  // words last offered stay "Six", so "Seven" can still replace them later.
  const content = { "m.relates_to": { rel_type: "m.replace", event_id: "$a" } };
  ownMessages.set("later", newOwnMessage("later", { ...row, content }));
  await come(editedTo("Sicks"));
  expect(writing?.shown().text).toBe("Six");
  ownMessages.clear();
  await come(editedTo("Seven"));
  expect(writing?.shown().text).toBe("Seven");
  // Taking up words from outside must not count as an unfinished edit of the user's.
  expect(getEditDraft("@me:s", ROOM)).toBeUndefined();

  // An emptied box leaves no edit draft behind, so there only the comparison with the words last
  // offered holds "Eight" back.
  for (const typed of ["Seven, perhaps", ""]) {
    await act(async () => writing?.type(typed, typed.length));
    await come(editedTo("Eight"));
    expect(writing?.shown().text).toBe(typed);
  }
});
