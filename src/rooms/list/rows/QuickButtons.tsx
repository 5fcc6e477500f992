/*
 * Draws three buttons, for muting, pinning and deleting, and passes each press on to the parent.
 * The first two show the opposite of the chat's present state, so an unmuted chat offers to mute.
 */
import { Bell, BellOff, type LucideIcon, Pin, PinOff, Trash } from "lucide-react";
import type { ChatListRoom } from "../../../model/rooms/chatListRoom.ts";
import type { TextKey } from "../../../text/catalogue.ts";
import { translate } from "../../../text/translate.ts";

interface QuickButtonsProps {
  room: ChatListRoom;
  /**
   * `value` is the new state: pressing the button of a pinned chat sends `"pinned", false`.
   */
  onFlag(flag: "muted" | "pinned", value: boolean): void;
  onDelete(): void;
  onDone(): void;
}

/** What a swipe uncovers behind a row. */
export function QuickButtons({ room: { isMuted, isPinned }, onFlag, onDelete, onDone }: QuickButtonsProps) {
  const button = (kind: string, Icon: LucideIcon, label: TextKey, act: () => void) => (
    <button
      type="button"
      className={kind}
      onClick={() => {
        // The action comes first and isn't awaited, so the buttons close while its work may still
        // be going on.
        act();
        onDone();
      }}
    >
      <Icon className="icon" aria-hidden />
      {translate(label)}
    </button>
  );
  return (
    <div className="quick-buttons">
      {isMuted
        ? button("mute", Bell, "chats.list.swipeUnmute", () => onFlag("muted", false))
        : button("mute", BellOff, "chats.list.swipeMute", () => onFlag("muted", true))}
      {isPinned
        ? button("pin", PinOff, "chats.list.swipeUnpin", () => onFlag("pinned", false))
        : button("pin", Pin, "chats.list.swipePin", () => onFlag("pinned", true))}
      {button("delete", Trash, "chats.delete", onDelete)}
    </div>
  );
}
