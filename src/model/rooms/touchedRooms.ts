import { useRoomsStore } from "./roomsStore.ts";

/*
 * Which rows of the chat list may no longer be right. They are built again together, a moment later: a burst of events
 * costs one run, and a run costs only the rooms that it is about.
 */

export type Touched = ReadonlySet<string> | "all";

const REBUILD_DELAY_MS = 50;

let touched: Set<string> | "all" = new Set();
let timer: ReturnType<typeof setTimeout> | undefined;
let rebuild: ((rooms: Touched) => void) | undefined;
/** Rows that go stale by the clock alone, and when. */
const dueTimes = new Map<string, number>();

export function touchRoom(roomId: string | undefined): void {
  if (!roomId) return;
  if (touched !== "all") touched.add(roomId);
  scheduleChatListRebuild();
}

export function touchAllRooms(): void {
  touched = "all";
  scheduleChatListRebuild();
}

/** With the first sync after that time; syncs come at least every half minute. */
export function touchRoomAt(roomId: string, time: number): void {
  dueTimes.set(roomId, Math.min(time, dueTimes.get(roomId) ?? time));
}

export function touchDueRooms(): void {
  for (const [roomId, time] of dueTimes) {
    if (time > Date.now()) continue;
    dueTimes.delete(roomId);
    touchRoom(roomId);
  }
}

/** For a preview that was written ahead of the server and turned out wrong, such as that of a text that was never sent. */
export function refreshPreview(roomId: string): void {
  useRoomsStore.getState().updateRoom(roomId, { lastMessage: { text: "", sender: "", timestamp: 0 } });
  touchRoom(roomId);
}

/** Hands the touched rooms to the builder until the answer is called. */
export function followTouches(build: (rooms: Touched) => void): () => void {
  rebuild = build;
  return () => {
    clearTimeout(timer);
    timer = undefined;
    rebuild = undefined;
  };
}

function scheduleChatListRebuild(): void {
  if (!rebuild) return;
  timer ??= setTimeout(() => {
    const rooms = touched;
    timer = undefined;
    touched = new Set();
    rebuild?.(rooms);
  }, REBUILD_DELAY_MS);
}
