import { create } from "zustand";
import { useFileViewerStore } from "../../model/files/fileViewerStore.ts";
import { useThreadsStore } from "../../model/threads/threadsStore.ts";

interface PaneView {
  open: boolean;
  kind: "threads" | "topics";
  /** The topic that was opened from the list of topics: its thread leads back there. */
  topicId?: string;
}

interface SidePaneState extends PaneView {
  /** The chat that the pane, and the open thread, belong to. */
  roomId?: string;
  /** The pane, or a file in its place, hides the chat for want of room beside it. */
  covers?: boolean;
}

const CLOSED: PaneView = { open: false, kind: "threads", topicId: undefined };

export const useSidePaneStore = create<SidePaneState>()(() => CLOSED);

/** How each chat was left. */
const paneMemory = new Map<string, PaneView & { threadId: string | null }>();

/** Puts the pane of the chat before away, and brings this chat's back as it was. */
export function bringSidePaneTo(roomId: string): void {
  const { roomId: leaving, open, kind, topicId } = useSidePaneStore.getState();
  const { activeThreadId, setActiveThread } = useThreadsStore.getState();
  if (leaving) paneMemory.set(leaving, { open, kind, topicId, threadId: activeThreadId });
  const { threadId, ...view } = paneMemory.get(roomId) ?? { ...CLOSED, threadId: null };
  setActiveThread(threadId);
  useThreadsStore.setState({ threadCameBack: true });
  useSidePaneStore.setState({ roomId, ...view });
}

/** For the thread that has just been made the open one. */
export const showOpenThread = (): void =>
  useSidePaneStore.setState({ open: true, kind: "threads", topicId: undefined });

export const closeSidePane = (): void => useSidePaneStore.setState({ open: false });

/** For something in the chat itself that is to be seen. */
export function uncoverChat(): void {
  if (!useSidePaneStore.getState().covers) return;
  useFileViewerStore.getState().close();
  closeSidePane();
}

/** The button of a list leads there, from an open thread too; on the list it closes the pane. */
export function toggleList(kind: PaneView["kind"]): void {
  const { activeThreadId, setActiveThread } = useThreadsStore.getState();
  const pane = useSidePaneStore.getState();
  if (pane.open && pane.kind === kind && !activeThreadId) return closeSidePane();
  setActiveThread(null);
  useSidePaneStore.setState({ open: true, kind, topicId: undefined });
}

/** The same while something lies over the pane: it never closes what can't be seen. */
export function showList(kind: PaneView["kind"]): void {
  const pane = useSidePaneStore.getState();
  if (!pane.open || pane.kind !== kind) toggleList(kind);
}

/** Shows the thread of a topic, with the way back to the list of topics. */
export function showTopic(topicId: string): void {
  useThreadsStore.getState().setActiveThread(topicId);
  useSidePaneStore.setState({ open: true, kind: "threads", topicId });
}

export function backToTopics(): void {
  useThreadsStore.getState().setActiveThread(null);
  useSidePaneStore.setState({ kind: "topics", topicId: undefined });
}
