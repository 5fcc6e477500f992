/*
 * Carries out what is done to chats from the list and holds the open sheet, the busy state and the
 * last error. Flags and deletions go through `run`, which queues them by room, waits for a client
 * and does the work. Success closes the sheet of that room, failure turns into an error text. The
 * commands are made once, so they reach changing values through refs and state updaters.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { useLayoutEffect, useMemo, useRef, useState } from "react";
import { useNavigate } from "react-router";
import { nextClient } from "../../../app/client/sending/clientFor.ts";
import { chatPath } from "../../../app/links/chatPath.ts";
import { oneAfterAnother } from "../../../app/waiting/oneAfterAnother.ts";
import type { ChatListRoom } from "../../../model/rooms/chatListRoom.ts";
import { useRoomsStore } from "../../../model/rooms/roomsStore.ts";
import type { TextKey } from "../../../text/catalogue.ts";
import { translate } from "../../../text/translate.ts";
import { deleteChat } from "../../deleteChat.ts";
import { type RoomFlag, setRoomFlag } from "../../setRoomFlag.ts";

interface Sheet {
  roomId: string;
  /** The row that it stands beside. */
  anchor: HTMLElement | null;
  deleting: boolean;
}

export type ChatActions = ReturnType<typeof useChatActions>;

/** What the user does to chats from the list, for each of them one thing after another. `commands` never changes. */
export function useChatActions() {
  const [sheet, setSheet] = useState<Sheet>();
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState("");
  // A count, since actions on several chats can overlap: with two running, the end of the first
  // leaves 1 and the list stays busy. As a ref it can also be read by commands made at the first
  // render.
  const running = useRef(0);
  // The router gives a new one with every page.
  const navigate = useNavigate();
  // The commands would otherwise keep the `navigate` of the first render.
  const goTo = useRef(navigate);
  useLayoutEffect(() => {
    goTo.current = navigate;
  });

  const commands = useMemo(() => {
    const inTurn = oneAfterAnother();

    async function run(
      { roomId }: ChatListRoom,
      work: (client: MatrixClient) => Promise<void>,
      failure: TextKey,
    ): Promise<void> {
      // Goes up before anything is awaited, so `closeSheet` already knows of the action.
      running.current += 1;
      setBusy(true);
      setError("");
      try {
        // The kept list shows before there is a client.
        await inTurn(roomId, async () => work(await nextClient()));
        // By now the sheet may belong to another chat, and that one has to stay open.
        setSheet((open) => (open?.roomId === roomId ? undefined : open));
      } catch (cause) {
        console.warn("[ChatList] An action failed:", cause);
        setError(translate(failure));
      }
      // Failures are caught above, so the count goes down after them too, and callers can drop the
      // promise.
      running.current -= 1;
      setBusy(running.current > 0);
    }

    const setFlag = (room: ChatListRoom, flag: RoomFlag, value: boolean) =>
      void run(room, (client) => setRoomFlag(client, room.roomId, flag, value), "chats.folders.saveFailed");

    return {
      onOpen(room: ChatListRoom) {
        // Before the client has its rooms, the chat's first receipt takes the mark away.
        if (room.isMarkedUnread && useRoomsStore.getState().built) setFlag(room, "unread", false);
        void goTo.current(chatPath(room.roomId));
      },
      onAction: ({ roomId }: ChatListRoom, anchor: HTMLElement) => setSheet({ roomId, anchor, deleting: false }),
      onDelete: ({ roomId }: ChatListRoom, anchor: HTMLElement | null) => setSheet({ roomId, anchor, deleting: true }),
      onQuickAction: setFlag,
      setFlag,
      // Without an open sheet this changes nothing.
      setDeleting: (deleting: boolean) => setSheet((open) => open && { ...open, deleting }),
      confirmDelete: (room: ChatListRoom) =>
        void run(
          room,
          async (client) => {
            // The page changes only after the deletion has succeeded; a failure leaves the user
            // where they were.
            await deleteChat(client, room);
            await goTo.current("/chats");
          },
          "chats.list.deleteFailed",
        ),
      closeSheet() {
        // While something runs, the sheet stays, so that a failure can still be shown in it.
        if (!running.current) setSheet(undefined);
      },
      setError,
    };
  }, []);

  return { sheet, busy, error, commands };
}
