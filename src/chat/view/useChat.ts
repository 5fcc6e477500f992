import { useEffect, useState } from "react";
import { useStore } from "zustand";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { markRoomOpenedForPreviews } from "../../messages/linkPreviews/roomVisits.ts";
import { openChatRoomIds } from "../../model/rooms/openChatRoomIds.ts";
import { type ChatProgress, createChatProgress } from "../room/openChat.ts";
import { attachRoomTimeline } from "../room/opening/attachRoomTimeline.ts";
import { watchRoomArrival } from "../room/opening/watchRoomArrival.ts";

/** Opens a room's chat for as long as the view stands. The view is made anew for another room. */
export function useChat(roomId: string): ChatProgress {
  const clientReady = useSessionStore((state) => state.clientReady);
  const [progress] = useState(() => {
    // Before the first bubble is drawn: it asks whether its message is new since then.
    markRoomOpenedForPreviews(roomId);
    return createChatProgress(roomId);
  });

  useEffect(() => {
    const client = clientReady ? getClient() : undefined;
    if (!client) return undefined;
    const visit = new AbortController();
    openChatRoomIds.add(roomId);
    const stopWatching = watchRoomArrival(client, roomId, {
      onArrival: (room) => attachRoomTimeline(room, progress, visit.signal),
      onNotFound: () => progress.setState({ roomNotFound: true }),
    });
    return () => {
      stopWatching();
      visit.abort();
      openChatRoomIds.delete(roomId);
      progress.setState({ chat: undefined });
    };
  }, [roomId, clientReady, progress]);

  return useStore(progress);
}
