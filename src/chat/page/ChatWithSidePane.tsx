import { useEffect, useLayoutEffect } from "react";
import { useCloseOnBack } from "../../app/native/useCloseOnBack.ts";
import { useFileViewerStore } from "../../media/viewer/fileViewerStore.ts";
import { ChatView } from "../view/ChatView.tsx";
import { ChatSplit } from "./ChatSplit.tsx";
import { SideContent } from "./SideContent.tsx";
import { bringSidePaneTo, closeSidePane, openSidePane, toggleThreadList, useSidePaneStore } from "./sidePaneStore.ts";

const closeViewer = useFileViewerStore.getState().close;

/** They would open unseen under a file. */
function showThreads(): void {
  closeViewer();
  openSidePane();
}

export function ChatWithSidePane({ roomId }: { roomId: string }) {
  // Until the pane has come over, the open thread is still that of the chat before.
  const open = useSidePaneStore((pane) => pane.roomId === roomId && pane.open);
  useLayoutEffect(() => bringSidePaneTo(roomId), [roomId]);
  useCloseOnBack(open, closeSidePane);

  const file = useFileViewerStore((viewer) => (viewer.file?.roomId === roomId ? viewer.file : null));
  const wide = useFileViewerStore((viewer) => viewer.wide);
  useCloseOnBack(file !== null, closeViewer);
  useEffect(
    () => () => {
      if (useFileViewerStore.getState().file?.roomId === roomId) closeViewer();
    },
    [roomId],
  );

  return (
    <ChatSplit
      chat={
        <ChatView
          key={roomId}
          roomId={roomId}
          threadsOpen={open && !file}
          onToggleThreads={file ? showThreads : toggleThreadList}
          onOpenThreads={showThreads}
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
