/*
 * Shows a saved message with its menu, and below it, when asked, the earlier versions that it
 * replaced. `SavedItem` builds the menu entries and hands them to `SavedItemBubble`. Jumping and
 * citing go up to the host, while removal is sent to the room from here.
 */
import { FlagOff, Link, MessageCircle, RotateCcwClock } from "lucide-react";
import { useState } from "react";
import { buildGoalUnsavedContent, SOME_MESSAGE } from "../../../../model/goals/buildGoalContent.ts";
import type { SavedGoalItem } from "../../../../model/goals/goalRecord.ts";
import { translate } from "../../../../text/translate.ts";
import { sendGoalChange } from "../../sendGoalChange.ts";
import { SavedItemBubble } from "./SavedItemBubble.tsx";
import type { SavedItemActions } from "./SavedItemList.tsx";
import type { SavedItemEntry } from "./SavedItemMenu.tsx";

interface SavedItemProps extends SavedItemActions {
  roomId: string;
  rootId: string;
  item: SavedGoalItem;
}

/** A saved message, and on demand the versions that it replaced. */
export function SavedItem({ roomId, rootId, item, onJump, onCite }: SavedItemProps) {
  // Kept for each item, so several can show their earlier versions at once.
  const [open, setOpen] = useState(false);
  const { eventId, earlier } = item;

  // Each version gets entries bound to its own id, so an earlier one is opened or cited as itself.
  // The test id tells its cite button from that of the current message.
  const entriesFor = (id: string, citeTestId: string): SavedItemEntry[] => [
    {
      icon: MessageCircle,
      label: translate("goals.saved.inChat"),
      testId: "button-saved-in-chat",
      run: () => onJump(id),
    },
    { icon: Link, label: translate("goals.saved.cite"), testId: citeTestId, run: () => onCite(id) },
  ];
  const versions: SavedItemEntry = {
    icon: RotateCcwClock,
    label: open
      ? translate("goals.saved.hideEarlier")
      : translate("goals.saved.earlierVersions", { count: earlier.length }),
    testId: "button-earlier-versions",
    run: () => setOpen(!open),
  };
  // Offered for the current message only; earlier versions have no removal of their own.
  const remove: SavedItemEntry = {
    icon: FlagOff,
    label: translate("goals.saved.remove"),
    testId: "button-remove-saved",
    danger: true,
    // Not awaited, and a failure is swallowed so that it doesn't become an unhandled rejection.
    run() {
      // Still there afterwards, the item says itself that it hasn't gone.
      void sendGoalChange(roomId, rootId, buildGoalUnsavedContent(eventId, SOME_MESSAGE)).catch(() => undefined);
    },
  };

  // The list below checks the count as well as `open`, which can still be true after the last
  // earlier version has gone.
  return (
    <li data-testid="saved-item">
      <SavedItemBubble
        roomId={roomId}
        eventId={eventId}
        earlier={earlier.length}
        onJump={onJump}
        menu={[...entriesFor(eventId, "button-cite"), ...(earlier.length > 0 ? [versions] : []), remove]}
      />
      {open && earlier.length > 0 && (
        <ul className="saved-items">
          {earlier.map((id) => (
            <li key={id}>
              <SavedItemBubble
                roomId={roomId}
                eventId={id}
                onJump={onJump}
                menu={entriesFor(id, "button-cite-earlier")}
                testId="saved-earlier"
              />
            </li>
          ))}
        </ul>
      )}
    </li>
  );
}
