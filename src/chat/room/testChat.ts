import { onTestFinished, vi } from "vitest";
import { type RawEvent, testRoom } from "../../model/rooms/testRoom.ts";
import { createChatProgress } from "./openChat.ts";
import { attachRoomTimeline } from "./opening/attachRoomTimeline.ts";

/** A test room that can be looked into as the chat view does. */
export function testChat(history?: RawEvent[]) {
  const made = testRoom(history);
  let visit = new AbortController();
  return {
    ...made,
    leave: () => visit.abort(),
    async open() {
      visit = new AbortController();
      onTestFinished(() => visit.abort());
      const chat = attachRoomTimeline(made.room, createChatProgress(made.roomId), visit.signal);
      await vi.waitUntil(() => !chat.progress.getState().attaching, { interval: 2 });
      return chat;
    },
  };
}
