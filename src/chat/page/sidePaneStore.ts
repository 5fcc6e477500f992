import { create } from "zustand";
import { useThreadsStore } from "../threads/threadsStore.ts";

interface SidePaneState {
  /** The chat that the pane, and the open thread, belong to. */
  roomId?: string;
  open: boolean;
}

export const useSidePaneStore = create<SidePaneState>()(() => ({ open: false }));

/** How each chat was left. */
const paneMemory = new Map<string, { open: boolean; threadId: string | null }>();

/** Puts the pane of the chat before away, and brings this chat's back as it was. */
export function bringSidePaneTo(roomId: string): void {
  const leaving = useSidePaneStore.getState();
  const { activeThreadId, openOnArrival, setActiveThread } = useThreadsStore.getState();
  if (leaving.roomId) paneMemory.set(leaving.roomId, { open: leaving.open, threadId: activeThreadId });
  const asked = openOnArrival?.roomId === roomId ? { open: true, threadId: openOnArrival.threadId } : undefined;
  if (asked) useThreadsStore.setState({ openOnArrival: null });
  const arriving = asked ?? paneMemory.get(roomId);
  setActiveThread(arriving?.threadId ?? null);
  useSidePaneStore.setState({ roomId, open: arriving?.open ?? false });
}

export const openSidePane = (): void => useSidePaneStore.setState({ open: true });

export const closeSidePane = (): void => useSidePaneStore.setState({ open: false });

/** The threads button leads to the list, from an open thread too; on the list it closes the pane. */
export function toggleThreadList(): void {
  const { activeThreadId, setActiveThread } = useThreadsStore.getState();
  if (useSidePaneStore.getState().open && !activeThreadId) return closeSidePane();
  setActiveThread(null);
  openSidePane();
}
