/*
 * Draws one chat of the list as a button with two lines, and redraws it when a prop changes. The
 * first line holds the name, its marks and the time; the second holds a mention mark, the latest
 * news and a trailing mark. Gestures on the button end in the shared `RowActions`, to which the
 * row adds its own room, while a swipe only sets local state that mounts the quick buttons beside
 * it. The frame around both ties them together: the gestures use it to tell a press inside the row
 * from one outside.
 */
import { BellOff, Pin } from "lucide-react";
import { memo, useRef } from "react";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { classNames } from "../../../app/ui/classNames.ts";
import { TeamBadge } from "../../../app/ui/TeamBadge.tsx";
import { formatRowTime } from "../../../app/values/formatRowTime.ts";
import { IdentityBadge } from "../../../model/agents/IdentityBadge.tsx";
import { AgentStatusLabel } from "../../../model/agents/status/AgentStatusLabel.tsx";
import { useAgentStatusLine } from "../../../model/agents/status/useAgentStatusLine.ts";
import { useSoleAgent } from "../../../model/agents/useSoleAgent.ts";
import { type ChatListRoom, isUnread } from "../../../model/rooms/chatListRoom.ts";
import { translate } from "../../../text/translate.ts";
import { ChatAvatar } from "./ChatAvatar.tsx";
import { describeLastMessage, senderPrefix } from "./describeLastMessage.ts";
import { QuickButtons } from "./QuickButtons.tsx";
import { useRowGestures } from "./useRowGestures.ts";

/** Of a longer name the badge's word would take the end, which is what tells the agents of a team apart. */
const SHORT_NAME_CHARS = 8;

/** One set for all rows, so that a row is drawn again only when its chat changes. */
export interface RowActions {
  onOpen(room: ChatListRoom): void;
  /**
   * `row` is the pressed button itself, handed on from the gesture's event.
   */
  onAction(room: ChatListRoom, row: HTMLElement): void;
  /**
   * Here `row` is the frame around button and quick buttons, read from a ref, and a ref is null
   * while nothing is mounted.
   */
  onDelete(room: ChatListRoom, row: HTMLElement | null): void;
  /**
   * `value` is the state wanted, not the present one.
   */
  onQuickAction(room: ChatListRoom, flag: "muted" | "pinned", value: boolean): void;
}

interface ChatListRowProps {
  room: ChatListRoom;
  active: boolean;
  now: number;
  actions: RowActions;
}

/**
 * `memo` compares the props one by one by identity, so `actions` has to stay the same object
 * between draws of the list. A new `now` redraws the row too, which keeps its time current.
 */
export const ChatListRow = memo(function ChatListRow({ room, active, now, actions }: ChatListRowProps) {
  const frame = useRef<HTMLDivElement>(null);
  const { swiped, closeButtons, handlers } = useRowGestures(
    frame,
    () => actions.onOpen(room),
    (row) => actions.onAction(room, row),
  );
  // With `||` a timestamp of 0 counts as none, just like a missing message, and the last activity
  // steps in. If that is 0 as well, the time element stays empty.
  const time = room.lastMessage?.timestamp || room.lastActivity;
  return (
    <div ref={frame} className={classNames("row-frame", swiped && "swiped")}>
      <button
        type="button"
        className={classNames("chat-row", isUnread(room) && "unread")}
        aria-current={active ? "page" : undefined}
        data-testid={`room-${room.roomId}`}
        {...handlers}
      >
        <ChatAvatar room={room} />
        <span className="lines">
          <span className="first">
            <span className="name cut">{room.name}</span>
            {room.isPinned && <Pin className="icon s12" role="img" aria-label={translate("chats.list.pinnedChat")} />}
            {room.partnerId && (
              <IdentityBadge
                userId={room.partnerId}
                displayName={room.name}
                compact={room.name.length > SHORT_NAME_CHARS}
              />
            )}
            {room.isTeam && <TeamBadge />}
            <time data-testid="text-chat-time">{time ? formatRowTime(time, now) : ""}</time>
          </span>
          <span className="second">
            {room.mentionsMe && (
              <span className="mention" data-testid="chat-mentions-you">
                {translate("chats.list.mentionsYou")}
              </span>
            )}
            <LatestNews room={room} />
            <TrailingMark room={room} />
          </span>
        </span>
      </button>
      {swiped && (
        <QuickButtons
          room={room}
          onFlag={(flag, value) => actions.onQuickAction(room, flag, value)}
          onDelete={() => actions.onDelete(room, frame.current)}
          onDone={closeButtons}
        />
      )}
    </div>
  );
});

/** While an agent works or waits, that says more than its last message. */
function LatestNews({ room }: { room: ChatListRoom }) {
  const status = useAgentStatusLine(useSoleAgent(room.roomId), room.roomId);
  // Any other kind of status, or none at all, leaves the last message in place.
  const isBusy = status?.kind === "working" || status?.kind === "waiting";
  return isBusy ? <AgentStatusLabel status={status} /> : <LastMessage room={room} />;
}

function LastMessage({ room }: { room: ChatListRoom }) {
  // Before the user's ID is known, the empty string matches no real sender, so no message is
  // marked as the user's own.
  const me = useSessionStore((state) => state.userId) ?? "";
  const { text, icon: Icon, missed } = describeLastMessage(room, me);
  return (
    <span className="cut">
      {senderPrefix(room, me)}
      <span className={missed ? "missed" : undefined}>
        {Icon && <Icon className="icon s12" aria-hidden />}
        {text}
      </span>
    </span>
  );
}

function TrailingMark({ room }: { room: ChatListRoom }) {
  // Muting wins over unread: a muted chat with 3 unread messages shows the bell and no number.
  if (room.isMuted) return <BellOff className="icon s14 muted" role="img" aria-label={translate("chats.list.muted")} />;
  if (!isUnread(room)) return null;
  // A chat can be unread with a count of 0. The count then becomes an empty string, which turns
  // the mark into a plain dot, and `trim` takes the loose space off its label.
  const count = room.unreadCount || "";
  return (
    <span
      className={classNames("count", !count && "dot")}
      role="img"
      aria-label={`${translate("chats.list.unread")} ${count}`.trim()}
    >
      {count}
    </span>
  );
}
