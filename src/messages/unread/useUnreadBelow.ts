import { useStore } from "zustand";
import { getClient } from "../../app/client/clientState.ts";
import { useChatListRoom } from "../../model/rooms/roomsStore.ts";
import { unreadOutsideOfThreads } from "../../rooms/list/building/unreadCount.ts";
import { loadPendingReads } from "../../rooms/readState/pendingReads.ts";
import type { ListController } from "../list/scrolling/listController.ts";

/** How many messages wait at the end of a chat for whoever reads further up. */
export function useUnreadBelow(roomId: string, { store }: ListController): number {
  const atLatest = useStore(store, (state) => state.atLatest);
  // The chat's row is built anew whenever the number changes.
  const unread = useChatListRoom(roomId)?.unreadCount;
  const room = getClient()?.getRoom(roomId);
  if (atLatest || !unread || !room) return 0;
  return unreadOutsideOfThreads(room.client, room, loadPendingReads(room.myUserId)[roomId]);
}
