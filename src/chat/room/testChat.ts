import { onTestFinished, vi } from "vitest";
import { type RawEvent, testRoom } from "../../model/rooms/testRoom.ts";
import { createChatProgress } from "./openChat.ts";
import { attachRoomTimeline } from "./opening/attachRoomTimeline.ts";

/** A test room that can be looked into as the chat view does. With the ID of another, it is that room in a new client. */
export function testChat(history?: RawEvent[], roomId?: string) {
  const made = testRoom(history, roomId);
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
