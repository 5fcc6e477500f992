import { create } from "zustand";
import { threadKey } from "../messages/timelineEvent.ts";
import { rebuildThreadList } from "./mergeThreads.ts";
import type { ThreadSummary } from "./threadSummary.ts";

/** "latest" while the older replies of a long thread are still on their way. */
export type ThreadFetchStatus = "idle" | "loading" | "latest" | "loaded" | "error";

interface ThreadsState {
  /** By room ID, in the order in which they are shown. */
  threads: Readonly<Record<string, readonly ThreadSummary[]>>;
  /** The thread open in the side panel. */
  activeThreadId: string | null;
  /** It was opened from the list in that panel, which then leads back there. */
  threadOpenedFromList: boolean;
  /** It stood beside its chat before, and is there again because the user came back to that. */
  threadCameBack: boolean;
  /** How far the replies of a thread are loaded, by thread key. */
  fetchStatus: Readonly<Record<string, ThreadFetchStatus>>;
  /** Takes the threads that the chat view found, and keeps what was known of them before. */
  setThreads(roomId: string, threads: readonly ThreadSummary[]): void;
  /** For a list that is merged already, and may count fewer replies than before. */
  replaceThreads(roomId: string, threads: readonly ThreadSummary[]): void;
  addThread(roomId: string, thread: ThreadSummary): void;
  updateThread(roomId: string, rootEventId: string, changes: Partial<ThreadSummary>): void;
  getThreads(roomId: string): readonly ThreadSummary[];
  getThread(roomId: string, rootEventId: string): ThreadSummary | undefined;
  setActiveThread(rootEventId: string | null, openedFromList?: boolean): void;
  getFetchStatus(roomId: string, rootEventId: string): ThreadFetchStatus;
  setFetchStatus(roomId: string, rootEventId: string, status: ThreadFetchStatus): void;
  /** Replies may have been missed: no thread of the room counts as loaded any more. */
  forgetLoads(roomId: string): void;
}

const NO_THREADS: readonly ThreadSummary[] = [];

/** Chats rebuild their threads with every change of their rows; mostly nothing is new. */
function isSameList(one: readonly ThreadSummary[], other: readonly ThreadSummary[]): boolean {
  return (
    one.length === other.length &&
    one.every((thread, index) => thread === other[index] || JSON.stringify(thread) === JSON.stringify(other[index]))
  );
}

export const useThreadsStore = create<ThreadsState>()((set, get) => {
  const store = (roomId: string, threads: readonly ThreadSummary[]) =>
    set((state) => ({ threads: { ...state.threads, [roomId]: threads } }));

  return {
    threads: {},
    activeThreadId: null,
    threadOpenedFromList: false,
    threadCameBack: false,
    fetchStatus: {},

    setThreads(roomId, threads) {
      const current = get().threads[roomId];
      const next = rebuildThreadList(threads, current ?? []);
      if (!current || !isSameList(current, next)) store(roomId, next);
    },

    replaceThreads: store,

    addThread(roomId, thread) {
      const threads = get().getThreads(roomId);
      if (!threads.some(({ rootEventId }) => rootEventId === thread.rootEventId)) store(roomId, [...threads, thread]);
    },

    updateThread(roomId, rootEventId, changes) {
      const threads = get().getThreads(roomId);
      store(
        roomId,
        threads.map((thread) => (thread.rootEventId === rootEventId ? { ...thread, ...changes } : thread)),
      );
    },

    getThreads: (roomId) => get().threads[roomId] ?? NO_THREADS,

    getThread: (roomId, rootId) => get().threads[roomId]?.find((thread) => thread.rootEventId === rootId),

    setActiveThread: (activeThreadId, threadOpenedFromList = false) =>
      set({ activeThreadId, threadOpenedFromList, threadCameBack: false }),

    getFetchStatus: (roomId, rootEventId) => get().fetchStatus[threadKey(roomId, rootEventId)] ?? "idle",

    setFetchStatus: (roomId, rootEventId, status) =>
      set((state) => ({ fetchStatus: { ...state.fetchStatus, [threadKey(roomId, rootEventId)]: status } })),

    forgetLoads(roomId) {
      const others = Object.entries(get().fetchStatus).filter(([key]) => !key.startsWith(threadKey(roomId, "")));
      set({ fetchStatus: Object.fromEntries(others) });
    },
  };
});
