/*
 * Lists the pinned messages of a room in an overlay, where one can be chosen or, with the right to
 * do so, unpinned. The sheet holds no state: it passes choices to its callbacks, and each row
 * looks up its own message by ID.
 */
import { PinOff, X } from "lucide-react";
import { EventType } from "matrix-js-sdk";
import { getClient } from "../../app/client/clientState.ts";
import { memberNameAndAvatar } from "../../app/client/memberNames.ts";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { guardPresses } from "../../app/ui/guardPresses.ts";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { Overlay } from "../../app/ui/Overlay.tsx";
import { formatRowTime } from "../../app/values/formatRowTime.ts";
import { translate } from "../../text/translate.ts";
import { pinnedSenderName, pinnedText } from "./pinnedWords.ts";
import { usePinnedMessage } from "./usePinnedMessage.ts";

interface PinnedSheetProps {
  roomId: string;
  /**
   * Shown in the order given. The IDs are also the React keys, so each may occur only once.
   */
  eventIds: readonly string[];
  onChoose: (eventId: string) => void;
  /**
   * Doesn't close the sheet: the row goes when the caller hands in a list without that ID.
   */
  onUnpin: (eventId: string) => void;
  onClose: () => void;
}

export function PinnedSheet({ roomId, eventIds, onChoose, onUnpin, onClose }: PinnedSheetProps) {
  const room = getClient()?.getRoom(roomId);
  // Unpinning rewrites the room's pin state, so the right to send that state event decides.
  // Without a client or room this is undefined, and the buttons stay hidden.
  const mayUnpin = room?.currentState.maySendStateEvent(EventType.RoomPinnedEvents, room.myUserId);
  return (
    <Overlay open onClose={onClose} title={translate("widgets.pinned.title")}>
      <header className="flex shrink-0 items-center justify-between pt-3 pr-3 pl-5">
        <h2 className="type-heading">{translate("widgets.pinned.heading", { count: eventIds.length })}</h2>
        <IconButton icon={X} label={translate("widgets.pinned.close")} onClick={onClose} />
      </header>
      <ul className="min-h-0 overflow-y-auto px-3 pt-1 pb-3">
        {eventIds.map((eventId) => (
          <li key={eventId} className="found-message pr-0" {...guardPresses(eventId)}>
            <Pinned roomId={roomId} eventId={eventId} onChoose={() => onChoose(eventId)} />
            {mayUnpin && (
              <IconButton icon={PinOff} label={translate("widgets.pinned.unpin")} onClick={() => onUnpin(eventId)} />
            )}
          </li>
        ))}
      </ul>
    </Overlay>
  );
}

/**
 * One component for each row, because the message hook can't be called in a loop over a list that
 * changes its length.
 */
function Pinned({ roomId, eventId, onChoose }: { roomId: string; eventId: string; onChoose: () => void }) {
  // While this is undefined the row still stands, without name and time but with the fallback
  // words, so such a pin can be chosen or unpinned too.
  const message = usePinnedMessage(roomId, eventId);
  const member = message && memberNameAndAvatar(message.sender, roomId);
  return (
    <>
      <Avatar
        src={member?.avatarUrl}
        alt={translate("widgets.pinned.sender")}
        size={32}
        fallbackText={member?.name}
        colorSeed={message?.sender}
      />
      <button type="button" className="lines" onClick={onChoose}>
        {message && (
          <span className="first">
            <b className="cut">{pinnedSenderName(message, roomId)}</b>
            <span className="where shrink-0">{` · ${formatRowTime(message.timestamp)}`}</span>
          </span>
        )}
        <span className="line-clamp-4">{pinnedText(message)}</span>
      </button>
    </>
  );
}
