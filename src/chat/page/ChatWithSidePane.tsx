/*
 * Joins a chat to the pane at its side, which shows threads, topics or an opened file. What is
 * open lives in stores, and this component narrows it to its own room before passing it to the
 * split. A file lies over the pane's list or thread, so the header buttons first put the file away
 * and then act on what was under it.
 */
import { useEffect, useLayoutEffect } from "react";
import { useCloseOnBack } from "../../app/native/useCloseOnBack.ts";
import { useFileViewerStore } from "../../model/files/fileViewerStore.ts";
import { recordsOf } from "../../model/threads/recordsByRoom.ts";
import { useThreadsStore } from "../../model/threads/threadsStore.ts";
import { useTopicsStore } from "../../model/topics/topicsStore.ts";
import { ChatView } from "../view/ChatView.tsx";
import { ChatSplit } from "./ChatSplit.tsx";
import { SideContent } from "./SideContent.tsx";
import {
  bringSidePaneTo,
  closeSidePane,
  showList,
  showOpenThread,
  toggleList,
  useSidePaneStore,
} from "./sidePaneStore.ts";
import { useTopicOnArrival } from "./useTopicOnArrival.ts";

const closeViewer = useFileViewerStore.getState().close;

/** It would open unseen under a file. */
function openThreads(): void {
  closeViewer();
  showOpenThread();
}

function pressList(kind: "threads" | "topics"): void {
  // Has to be read before the viewer closes, as it asks what the user saw when pressing.
  const isCovered = useFileViewerStore.getState().file !== null;
  closeViewer();
  // Under a file the list may already be open unseen. Toggling would then close it, while the
  // press meant to see it.
  if (isCovered) showList(kind);
  else toggleList(kind);
}

const toggleThreads = () => pressList("threads");
const toggleTopics = () => pressList("topics");

export function ChatWithSidePane({ roomId }: { roomId: string }) {
  // Until the pane has come over, the open thread is still that of the chat before.
  const open = useSidePaneStore((pane) => pane.roomId === roomId && pane.open);
  // A layout effect, so that the pane changes rooms before the browser paints.
  useLayoutEffect(() => bringSidePaneTo(roomId), [roomId]);
  useTopicOnArrival(closeViewer);
  useCloseOnBack(open, closeSidePane);

  // A file of another room counts as none here.
  const file = useFileViewerStore((viewer) => (viewer.file?.roomId === roomId ? viewer.file : null));
  const wide = useFileViewerStore((viewer) => viewer.wide);
  useCloseOnBack(file !== null, closeViewer);
  useEffect(
    () => () => {
      // Asks the store at cleanup time, with the room being left: a file already opened for the
      // next chat stays open.
      if (useFileViewerStore.getState().file?.roomId === roomId) closeViewer();
    },
    [roomId],
  );
  const showsTopics = useShowsTopics(roomId);

  return (
    <ChatSplit
      chat={
        <ChatView
          key={roomId}
          roomId={roomId}
          threadsOpen={open && !file && !showsTopics}
          topicsOpen={open && !file && showsTopics}
          onToggleThreads={toggleThreads}
          onOpenTopics={toggleTopics}
          onOpenThreads={openThreads}
        />
      }
      renderSide={
        open || file
          ? (beside) => <SideContent key={roomId} roomId={roomId} paneOpen={open} file={file} beside={beside} />
          : undefined
      }
      wide={wide}
    />
  );
}

/** Whether the pane holds the topics of a chat, or the thread of one. */
function useShowsTopics(roomId: string): boolean {
  const kind = useSidePaneStore((pane) => pane.kind);
  const threadId = useThreadsStore((state) => state.activeThreadId);
  // A topic is a thread whose ID is among the room's topic records, so the open thread decides
  // even when the kind is threads.
  const isTopic = useTopicsStore((state) => threadId !== null && recordsOf(state.byRoom, roomId).has(threadId));
  return kind === "topics" || isTopic;
}
