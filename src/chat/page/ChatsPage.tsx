import { useLayoutEffect } from "react";
import { Navigate, useLocation, useParams } from "react-router";
import { roomIdOfPath } from "../../app/links/chatPath.ts";
import { useCloseOnBack } from "../../app/native/useCloseOnBack.ts";
import { ChatView } from "../view/ChatView.tsx";
import { ChatsEmptyPane } from "./ChatsEmptyPane.tsx";
import { ChatSplit } from "./ChatSplit.tsx";
import { SidePane } from "./SidePane.tsx";
import { bringSidePaneTo, closeSidePane, openSidePane, toggleThreadList, useSidePaneStore } from "./sidePaneStore.ts";

/** What stands beside the chat list, or on a phone in its place. */
export function ChatsPage() {
  const roomId = roomIdOfPath(useLocation().pathname);
  const namesSomething = Boolean(useParams()["*"]);
  if (roomId) return <ChatWithSidePane roomId={roomId} />;
  return namesSomething ? <Navigate to="/chats" replace /> : <ChatsEmptyPane />;
}

function ChatWithSidePane({ roomId }: { roomId: string }) {
  // Until the pane has come over, the open thread is still that of the chat before.
  const open = useSidePaneStore((pane) => pane.roomId === roomId && pane.open);
  useLayoutEffect(() => bringSidePaneTo(roomId), [roomId]);
  useCloseOnBack(open, closeSidePane);
  return (
    <ChatSplit
      chat={
        <ChatView
          key={roomId}
          roomId={roomId}
          threadsOpen={open}
          onToggleThreads={toggleThreadList}
          onOpenThreads={openSidePane}
        />
      }
      side={open && <SidePane key={roomId} roomId={roomId} />}
    />
  );
}
