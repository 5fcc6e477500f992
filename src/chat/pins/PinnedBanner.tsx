/*
 * Shows the newest pin of a room above its chat and opens a sheet with all of them. The pinned IDs
 * come from the parent, which also carries out unpinning and jumping; the only state kept here is
 * whether the sheet is open.
 */
import { Pin } from "lucide-react";
import { useEffect, useState } from "react";
import { followMessage } from "../../model/messages/followMessage.ts";
import { useFromMembers } from "../../model/people/roomMembers.ts";
import { translate } from "../../text/translate.ts";
import { PinnedSheet } from "./PinnedSheet.tsx";
import { pinnedSenderName, pinnedText } from "./pinnedWords.ts";
import { usePinnedMessage } from "./usePinnedMessage.ts";

interface PinnedBannerProps {
  roomId: string;
  /** Oldest pin first. */
  pinnedEventIds: readonly string[];
  onUnpin: (roomId: string, eventId: string) => void;
  onJumpToMessage: (eventId: string) => void;
}

/** The message that was pinned last, above a chat, and the way to all the others. */
export function PinnedBanner({ roomId, pinnedEventIds, onUnpin, onJumpToMessage }: PinnedBannerProps) {
  const [listing, setListing] = useState(false);
  const newestId = pinnedEventIds.at(-1);
  // A hook can't be skipped, so without pins it gets an empty ID, and the early return below
  // leaves its result unused.
  const newest = usePinnedMessage(roomId, newestId ?? "");
  // The list of all shows their words at once, and without a line too.
  useEffect(() => {
    // Nothing is done with the updates here: following each pin is the whole point, and the
    // cleanup stops them all when the list or room changes.
    const stops = pinnedEventIds.map((eventId) => followMessage(roomId, eventId, () => {}));
    return () => stops.forEach((stop) => stop());
  }, [roomId, pinnedEventIds]);
  const name = useFromMembers(() => (newest ? pinnedSenderName(newest, roomId) : ""));
  if (!newestId) {
    // Without this reset the sheet would spring open by itself when the next message is pinned.
    // The condition keeps the state change during render from looping.
    if (listing) setListing(false);
    return null;
  }
  // For the pins $a, $b, $c the banner shows $c and 1/3, and the sheet lists $c, $b, $a, so the
  // banner's message is the first there.
  const count = pinnedEventIds.length;

  return (
    <div className="pinned" data-testid="pinned-banner">
      <Pin className="icon s16" aria-hidden />
      <button type="button" onClick={() => onJumpToMessage(newestId)}>
        <strong className="cut">
          {name ? translate("widgets.pinned.labelFrom", { name }) : translate("widgets.pinned.label")}
        </strong>
        <span className="cut">{pinnedText(newest)}</span>
      </button>
      <button
        type="button"
        className="small-button"
        aria-label={translate("widgets.pinned.viewAll", { count })}
        onClick={() => setListing(true)}
      >
        {`1/${count}`}
      </button>
      {listing && (
        <PinnedSheet
          roomId={roomId}
          eventIds={pinnedEventIds.toReversed()}
          onClose={() => setListing(false)}
          onUnpin={(eventId) => onUnpin(roomId, eventId)}
          onChoose={(eventId) => {
            setListing(false);
            onJumpToMessage(eventId);
          }}
        />
      )}
    </div>
  );
}
