import { LoaderCircle, MessageCircle } from "lucide-react";
import { getClient } from "../../app/client/clientState.ts";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { useIsDirectChat } from "../../model/rooms/isDirectChat.ts";
import { useChatListRoom } from "../../model/rooms/roomsStore.ts";
import { translate } from "../../text/translate.ts";
import { EarlierChat } from "./EarlierChat.tsx";
import { OlderRowsUnavailable } from "./OlderRowsLine.tsx";

interface NoRowsProps {
  roomId: string;
  /** The chat's history may still hold something to show. */
  searching: boolean;
  failed: boolean;
  /** Whether there is anything to write with. */
  writable: boolean;
}

export function NoRows({ roomId, searching, failed, writable }: NoRowsProps) {
  const listed = useChatListRoom(roomId);
  const room = getClient()?.getRoom(roomId);
  const isDirect = useIsDirectChat(roomId, room);
  if (searching) {
    return (
      <div className="empty" role="status">
        {failed ? (
          <OlderRowsUnavailable />
        ) : (
          <p className="timeline-note" data-testid="timeline-loading-history">
            <LoaderCircle className="icon s14 spin" aria-hidden />
            {translate("widgets.timeline.loadingEarlier")}
          </p>
        )}
      </div>
    );
  }
  const name = listed?.name || room?.name || translate("widgets.timeline.thisRoom");
  const hint = isDirect && !listed?.isSelf ? "widgets.timeline.emptyDirect" : "widgets.timeline.emptyGroup";
  return (
    <>
      <EarlierChat roomId={roomId} />
      <EmptyState
        icon={MessageCircle}
        title={translate("widgets.timeline.empty")}
        description={writable ? translate(hint, { name }) : undefined}
      />
    </>
  );
}
