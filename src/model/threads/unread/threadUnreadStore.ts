import { create } from "zustand";
import { NO_THREAD_COUNTS, type ThreadCounts } from "./countThreadUnread.ts";

interface ThreadUnreadState {
  /** By room ID, for the chats that were open in this page. */
  counts: Readonly<Record<string, ThreadCounts>>;
  setCounts(roomId: string, counts: ThreadCounts): void;
}

interface Roots {
  has(rootId: string): boolean;
}

const NO_ROOTS: Roots = new Set<string>();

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

/** Over all threads of a room but those of the given roots, or over these alone. */
export function useThreadUnreadCount(roomId: string, roots: Roots = NO_ROOTS, areWanted = false): number {
  return useThreadUnreadStore((state) => {
    let sum = 0;
    for (const [rootId, count] of state.counts[roomId] ?? NO_THREAD_COUNTS) {
      if (roots.has(rootId) === areWanted) sum += count;
    }
    return sum;
  });
}
