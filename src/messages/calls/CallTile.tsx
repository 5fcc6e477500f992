/*
 * Draws a call in the timeline as a tile with icon, label, duration and time. In a direct chat
 * with a person the tile is a button that calls back; anywhere else the same content stands in a
 * plain element. Whether it can be pressed is decided by the hook at the end, which returns either
 * the action or undefined.
 */
import { Check } from "lucide-react";
import { getClient } from "../../app/client/clientState.ts";
import { getRoomMemberName } from "../../app/client/memberNames.ts";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { classNames } from "../../app/ui/classNames.ts";
import { formatMessageTime } from "../../app/values/timeText.ts";
import { useIsAgent } from "../../model/agents/useIsAgent.ts";
import { isVideoCall, summarizeCallEvent } from "../../model/calls/summarizeCallEvent.ts";
import { messageClasses } from "../../model/messages/groupPosition.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { partnerOf } from "../../model/rooms/partnerOf.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";
import { placeCall } from "../../notifications/calls/callManager.ts";
import { translate } from "../../text/translate.ts";

interface CallTileProps {
  event: TimelineEvent;
  roomId: string;
  isOwn: boolean;
}

/** A call never joins a run of messages, so in a group it always says whose it is. */
export function CallTile({ event, roomId, isOwn }: CallTileProps) {
  // A room that the store doesn't know counts as a group, so there is no calling back from it.
  const isDirect = useRoomsStore((state) => state.rooms[roomId]?.isDirect ?? false);
  const { icon: Icon, label, duration, missed } = summarizeCallEvent({ ...event, isOwn });
  const callBack = useCallBack(event, roomId, isDirect);
  // Shared by the button and the plain element, so that look, test ID and content are the same
  // whether or not the tile can be pressed.
  const tile = {
    className: classNames("bubble call", missed && "missed"),
    "data-testid": `call-event-${event.eventId}`,
    children: (
      <>
        <Icon className="icon s16" aria-hidden />
        <span className="cut">{label}</span>
        {duration && <small>{duration}</small>}
      </>
    ),
  };
  // Picture and name both hang on this, so own calls and direct chats show neither.
  const name = isOwn || isDirect ? undefined : getRoomMemberName(roomId, event.sender);
  // The button's `aria-label` replaces its content for screen readers, so it has to repeat the
  // label, and the duration where there is one.
  return (
    <div className={messageClasses(isOwn, "standalone")}>
      <div className="column of-call">
        {name && <Avatar alt={name} fallbackText={name} colorSeed={event.sender} size={32} />}
        <div className="content">
          {name && <span className="sender cut">{name}</span>}
          {callBack ? (
            <button
              {...tile}
              type="button"
              aria-label={
                duration
                  ? translate("widgets.calls.callBackAfter", { label, duration })
                  : translate("widgets.calls.callBack", { label })
              }
              onClick={callBack}
            />
          ) : (
            <div {...tile} />
          )}
          <p className="meta">
            {formatMessageTime(event.timestamp)}
            {isOwn && <Check className="icon s12" aria-hidden />}
          </p>
        </div>
      </div>
    </div>
  );
}

/** What a press does, in a direct chat with a person. */
function useCallBack({ type, content }: TimelineEvent, roomId: string, isDirect: boolean): (() => void) | undefined {
  // In a group no room is looked up, hence no partner is found and no action is returned.
  const room = isDirect ? getClient()?.getRoom(roomId) : undefined;
  const partner = room ? partnerOf(room) : undefined;
  // Called even without a partner, since a hook can't sit behind a condition; the check for both
  // follows below.
  const isAgent = useIsAgent(partner?.userId, partner?.name);
  if (!partner || isAgent) return undefined;
  // Calls back in kind: video for a video call, voice otherwise. Nothing waits for the promise, so
  // a failure is caught and logged here.
  return () =>
    void placeCall(roomId, isVideoCall(content, type) ? "video" : "voice").catch((error: unknown) =>
      console.error("[Call] Failed to call back:", error),
    );
}
