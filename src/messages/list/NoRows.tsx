import { LoaderCircle, MessageCircle } from "lucide-react";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { useChatListRoom } from "../../model/rooms/roomsStore.ts";
import { translate } from "../../text/translate.ts";
import { OlderRowsUnavailable } from "./OlderRowsLine.tsx";

interface NoRowsProps {
  roomId: string;
  /** The chat's history may still hold something to show. */
  searching: boolean;
  failed: boolean;
}

export function NoRows({ roomId, searching, failed }: NoRowsProps) {
  const room = useChatListRoom(roomId);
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
  const name = room?.name || translate("widgets.timeline.thisRoom");
  const hint = room?.isDirect && !room.isSelf ? "widgets.timeline.emptyDirect" : "widgets.timeline.emptyGroup";
  return (
    <EmptyState
      icon={MessageCircle}
      title={translate("widgets.timeline.empty")}
      description={translate(hint, { name })}
    />
  );
}
