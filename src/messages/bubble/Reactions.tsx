/*
 * Draws the reactions to a message as buttons, each with its count and a tooltip telling who
 * reacted. A press hands the event ID and the reaction's key to the handler, and the counts shown
 * come from the row itself.
 */
import { Tooltip } from "radix-ui";
import { getClient } from "../../app/client/clientState.ts";
import { classNames } from "../../app/ui/classNames.ts";
import { guardPresses } from "../../app/ui/guardPresses.ts";
import { TooltipContent } from "../../app/ui/Tooltip.tsx";
import { cutText } from "../../app/values/cutText.ts";
import type { ReactionSummary, TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { displayNameOrLocalpart } from "../../model/people/shortUserId.ts";
import { joinNames } from "../../text/nameList.ts";
import { translate } from "../../text/translate.ts";
import type { MessageHandlers } from "./bubbleProps.ts";

/**
 * How many people a tooltip names before it merely counts the rest.
 */
const NAMED_SENDERS = 3;
/** A reaction can be any text at all. */
const KEY_MAX_CHARS = 64;

export function Reactions({ row, onReact }: { row: TimelineEvent } & Pick<MessageHandlers, "onReact">) {
  // Only the label is cut. The element key, the button's value and the call to `onReact` carry the
  // whole text, so two long reactions that begin alike stay apart.
  return (
    <Tooltip.Provider delayDuration={400} disableHoverableContent>
      <div className="reactions" {...guardPresses()}>
        {row.reactions?.map((reaction) => (
          <Tooltip.Root key={reaction.key}>
            <Tooltip.Trigger
              className={classNames("reaction", reaction.reacted && "mine")}
              type="button"
              value={reaction.key}
              aria-pressed={reaction.reacted}
              onClick={() => onReact?.(row.eventId, reaction.key)}
            >
              <b className="cut">{cutText(reaction.key, KEY_MAX_CHARS)}</b>
              {reaction.count}
            </Tooltip.Trigger>
            <TooltipContent side="top" sideOffset={4} className="reaction-tip">
              <WhoReacted roomId={row.roomId} reaction={reaction} />
            </TooltipContent>
          </Tooltip.Root>
        ))}
      </div>
    </Tooltip.Provider>
  );
}

function WhoReacted({ roomId, reaction: { key, count, senders } }: { roomId: string; reaction: ReactionSummary }) {
  const client = getClient();
  // The user's own ID becomes the word for "you". For others, the name comes from the room's
  // member list, and is undefined there when the room or the member isn't known.
  const nameOf = (userId: string) =>
    userId === client?.getUserId()
      ? translate("widgets.message.you")
      : displayNameOrLocalpart(userId, client?.getRoom(roomId)?.getMember(userId)?.name);
  const names = joinNames(senders.slice(0, NAMED_SENDERS).map(nameOf));
  // Five senders give three names and 2 others. With two senders this is -1, and the names stand
  // alone.
  const others = senders.length - NAMED_SENDERS;
  return (
    <>
      <p>
        <b>{cutText(key, KEY_MAX_CHARS)}</b> {count}
      </p>
      {others > 0 ? translate("widgets.message.reactedOthers", { names, count: others }) : names}
    </>
  );
}
