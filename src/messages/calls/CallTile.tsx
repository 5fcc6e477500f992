import { Check } from "lucide-react";
import { getRoomMemberName } from "../../app/client/memberNames.ts";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { classNames } from "../../app/ui/classNames.ts";
import type { TimelineEvent } from "../../chat/timeline/timelineEvent.ts";
import { useRoomsStore } from "../../rooms/list/roomsStore.ts";
import { messageClasses } from "../bubble/bubbleProps.ts";
import { formatMessageTime } from "../text/timeText.ts";
import { summarizeCallEvent } from "./summarizeCallEvent.ts";

interface CallTileProps {
  event: TimelineEvent;
  roomId: string;
  isOwn: boolean;
}

/** A call never joins a run of messages, so in a group it always says whose it is. */
export function CallTile({ event, roomId, isOwn }: CallTileProps) {
  const isDirect = useRoomsStore((state) => state.rooms[roomId]?.isDirect ?? false);
  const { icon: Icon, label, duration, missed } = summarizeCallEvent({ ...event, isOwn });
  const name = isOwn || isDirect ? undefined : getRoomMemberName(roomId, event.sender);
  return (
    <div className={messageClasses(isOwn, "standalone")}>
      <div className="column of-call">
        {name && <Avatar alt={name} fallbackText={name} colorSeed={event.sender} size={32} />}
        <div className="content">
          {name && <span className="sender cut">{name}</span>}
          <div className={classNames("bubble call", missed && "missed")} data-testid={`call-event-${event.eventId}`}>
            <Icon className="icon s16" aria-hidden />
            <span className="cut">{label}</span>
            {duration && <small>{duration}</small>}
          </div>
          <p className="meta">
            {formatMessageTime(event.timestamp)}
            {isOwn && <Check className="icon s12" aria-hidden />}
          </p>
        </div>
      </div>
    </div>
  );
}
