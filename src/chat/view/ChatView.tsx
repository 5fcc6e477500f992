import { useEffect } from "react";
import { useRoomGoalsWatch } from "../../agents/goals/reading/useRoomGoalsWatch.ts";
import { useRoomTopicWatch } from "../../agents/topics/reading/useRoomTopicWatch.ts";
import { useThreadUnreadTracking } from "../../notifications/threads/useThreadUnreadTracking.ts";
import { closeSidePane } from "../page/sidePaneStore.ts";
import { ChatLoading } from "./absent/ChatLoading.tsx";
import { ChatUnavailable } from "./absent/ChatUnavailable.tsx";
import { useRoomExitReason } from "./absent/useRoomExitReason.ts";
import { type ChatViewProps, Conversation } from "./Conversation.tsx";
import { useChat } from "./useChat.ts";

/** The chat of one room, or why it can't be shown. Give it the room's ID as its key. */
export function ChatView(props: ChatViewProps) {
  const progress = useChat(props.roomId);
  const room = progress.chat?.room;
  const exitReason = useRoomExitReason(room);
  useThreadUnreadTracking(room?.roomId);
  useRoomTopicWatch(props.roomId);
  useRoomGoalsWatch(props.roomId);
  useEffect(() => {
    // Nothing can be written there any more, and on a phone it would hide why.
    if (exitReason) closeSidePane();
  }, [exitReason]);

  if (exitReason) return <ChatUnavailable reason={exitReason} name={room?.name} />;
  if (progress.roomNotFound) return <ChatUnavailable reason="notFound" />;
  if (progress.loading) return <ChatLoading roomId={props.roomId} roomReady={room !== undefined} />;
  return <Conversation {...props} progress={progress} />;
}
