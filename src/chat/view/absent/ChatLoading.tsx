/*
 * Stands in for a chat until its rows are there, with header, messages and composer in their usual
 * places so that little moves when the real ones come. The header takes name and picture from the
 * chat list, or shows blank shapes if the list has no name. The skeleton gives way to a notice
 * only when the connection is down, the client doesn't know the room yet and the delay has passed.
 */
import { CloudOff } from "lucide-react";
import { useRef } from "react";
import { useConnectionStatusStore } from "../../../app/client/connectionStatusStore.ts";
import { BackToChats } from "../../../app/ui/BackToChats.tsx";
import { HeaderBar } from "../../../app/ui/HeaderBar.tsx";
import { useIsMobileLayout } from "../../../app/ui/useIsMobileLayout.ts";
import { useSlow } from "../../../app/waiting/useSlow.ts";
import { FileDropOverlay } from "../../../media/composer/attach/FileDropOverlay.tsx";
import { MessageComposer } from "../../../media/composer/MessageComposer.tsx";
import { useFileDrop } from "../../../media/composer/useFileDrop.ts";
import { useChatListRoom } from "../../../model/rooms/roomsStore.ts";
import { ChatAvatar } from "../../../rooms/list/rows/ChatAvatar.tsx";
import type { AttachHandIn } from "../../../model/unsent/composed.ts";
import { translate } from "../../../text/translate.ts";
import { TimelineSkeleton } from "../TimelineSkeleton.tsx";

/** A connection that is back within this time needs no words. */
const OFFLINE_NOTICE_DELAY_MS = 3000;

/**
 * The composer is disabled here, so its required handler has nothing to do.
 */
const sendNothing = () => undefined;

interface ChatLoadingProps {
  roomId: string;
  /** The client knows the room: its rows need no connection. */
  roomReady: boolean;
}

/** The shape of a chat, until its rows are there. */
export function ChatLoading({ roomId, roomReady }: ChatLoadingProps) {
  const phone = useIsMobileLayout();
  // Comes from the chat list and not from the room, so a name can show before the room is ready.
  const listed = useChatListRoom(roomId);
  // Reconnecting counts as cut off as well. It matters only without the room: offline with
  // roomReady set still shows the skeleton.
  const cutOff = useConnectionStatusStore(({ status }) => status === "offline" || status === "reconnecting");
  const attach = useRef<AttachHandIn>(null);
  // They wait for the composer that comes.
  const drop = useFileDrop((files) => attach.current?.(files));
  return (
    <section className="chat" {...drop.handlers}>
      <HeaderBar>
        {phone && <BackToChats />}
        {listed?.name ? (
          <>
            <ChatAvatar room={listed} size={32} groupMark={false} />
            <h2 className="chat-name cut pr-3" data-testid="chat-title-loading">
              {listed.name}
            </h2>
          </>
        ) : (
          <>
            <i className="bone face size-8 rounded-full" />
            <i className="bone h-3 w-32" />
          </>
        )}
      </HeaderBar>
      {cutOff && !roomReady ? <OfflineLoadingNotice /> : <TimelineSkeleton />}
      <MessageComposer roomId={roomId} onSend={sendNothing} disabled attachRef={attach} />
      {drop.dragging && (
        <FileDropOverlay
          label={translate("chats.view.dropFile", { name: listed?.name ?? translate("chats.roomSettings.chat") })}
        />
      )}
    </section>
  );
}

/**
 * Mounted only while cut off, so the wait belongs to one outage. With 3000 ms to go, a connection
 * back after 2000 ms removes this again and the user has seen nothing but the skeleton.
 */
function OfflineLoadingNotice() {
  // The condition is simply true, because being mounted already means that the wait is on.
  if (!useSlow(true, OFFLINE_NOTICE_DELAY_MS)) return <TimelineSkeleton />;
  return (
    <p className="chat-offline" role="status" data-testid="chat-unavailable-offline">
      <CloudOff className="icon s16" aria-hidden />
      {translate("chats.view.offlineWait")}
    </p>
  );
}
