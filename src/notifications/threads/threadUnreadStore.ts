import { create } from "zustand";
import { NO_THREAD_COUNTS, type ThreadCounts } from "./countThreadUnread.ts";

interface ThreadUnreadState {
  /** By room ID, for the chats that were open in this page. */
  counts: Readonly<Record<string, ThreadCounts>>;
  setCounts(roomId: string, counts: ThreadCounts): void;
}

export const useThreadUnreadStore = create<ThreadUnreadState>()((set) => ({
  counts: {},
  setCounts: (roomId, counts) => set((state) => ({ counts: { ...state.counts, [roomId]: counts } })),
}));

export function useRoomThreadUnread(roomId: string): ThreadCounts {
  return useThreadUnreadStore((state) => state.counts[roomId] ?? NO_THREAD_COUNTS);
}

export function useThreadUnread(roomId: string, rootId: string): number {
  return useThreadUnreadStore((state) => state.counts[roomId]?.get(rootId) ?? 0);
}

/** Over all threads of a room. */
export function useThreadUnreadCount(roomId: string): number {
  return useThreadUnreadStore((state) => [...(state.counts[roomId]?.values() ?? [])].reduce((sum, n) => sum + n, 0));
}
