import type { MatrixClient } from "matrix-js-sdk";
import { useLayoutEffect, useMemo, useRef, useState } from "react";
import { useNavigate } from "react-router";
import { getClient } from "../../../app/client/clientState.ts";
import { chatPath } from "../../../app/links/chatPath.ts";
import type { TextKey } from "../../../text/catalogue.ts";
import { translate } from "../../../text/translate.ts";
import { deleteChat } from "../../deleteChat.ts";
import { type RoomFlag, setRoomFlag } from "../../setRoomFlag.ts";
import type { ChatListRoom } from "../chatListRoom.ts";
import { useRoomsStore } from "../roomsStore.ts";

interface Sheet {
  roomId: string;
  /** The row that it stands beside. */
  anchor?: HTMLElement;
  deleting: boolean;
}

export type ChatActions = ReturnType<typeof useChatActions>;

/** What the user does to a chat from the list, one thing at a time. `commands` never changes. */
export function useChatActions() {
  const [sheet, setSheet] = useState<Sheet>();
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState("");
  const running = useRef(false);
  // The router gives a new one with every page.
  const navigate = useNavigate();
  const goTo = useRef(navigate);
  useLayoutEffect(() => {
    goTo.current = navigate;
  });

  const commands = useMemo(() => {
    async function run(work: (client: MatrixClient) => Promise<void>, failure: TextKey): Promise<void> {
      const client = getClient();
      if (!client || running.current) return;
      running.current = true;
      setBusy(true);
      setError("");
      try {
        await work(client);
        setSheet(undefined);
      } catch (cause) {
        console.warn("[ChatList] An action failed:", cause);
        setError(translate(failure));
      }
      running.current = false;
      setBusy(false);
    }

    const setFlag = ({ roomId }: ChatListRoom, flag: RoomFlag, value: boolean) =>
      void run((client) => setRoomFlag(client, roomId, flag, value), "chats.folders.saveFailed");

    return {
      onOpen(room: ChatListRoom) {
        // Before the client has its rooms, the chat's first receipt takes the mark away.
        if (room.isMarkedUnread && useRoomsStore.getState().built) setFlag(room, "unread", false);
        void goTo.current(chatPath(room.roomId));
      },
      onAction: ({ roomId }: ChatListRoom, anchor: HTMLElement) => setSheet({ roomId, anchor, deleting: false }),
      onDelete: ({ roomId }: ChatListRoom) => setSheet({ roomId, deleting: true }),
      onQuickAction: setFlag,
      setFlag,
      setDeleting: (deleting: boolean) => setSheet((open) => open && { ...open, deleting }),
      confirmDelete: (room: ChatListRoom) =>
        void run(async (client) => {
          await deleteChat(client, room);
          await goTo.current("/chats");
        }, "chats.list.deleteFailed"),
      closeSheet() {
        if (!running.current) setSheet(undefined);
      },
      setError,
    };
  }, []);

  return { sheet, busy, error, commands };
}
