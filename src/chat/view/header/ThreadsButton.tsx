/*
 * Draws the toggle for the threads pane with an unread badge. The room's topics are looked up
 * first and handed to the unread count, and that one number feeds both the badge and the spoken
 * label, so the two can't disagree. Whether the pane is open is decided by the owner and only
 * reflected here.
 */
import { MessagesSquare } from "lucide-react";
import { CountBadge } from "../../../app/ui/CountBadge.tsx";
import { IconButton } from "../../../app/ui/IconButton.tsx";
import { leaveFocus } from "../../../media/composer/leaveFocus.ts";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import { useThreadUnreadCount } from "../../../model/threads/unread/threadUnreadStore.ts";
import { useTopicsStore } from "../../../model/topics/topicsStore.ts";
import { translate } from "../../../text/translate.ts";

interface ThreadsButtonProps {
  roomId: string;
  /** The threads are shown already. */
  selected: boolean;
  onToggle: () => void;
}

/** Opens a chat's threads. Topics, which are threads too, have a button of their own. */
export function ThreadsButton({ roomId, selected, onToggle }: ThreadsButtonProps) {
  const topics = useTopicsStore((state) => recordsOf(state.byRoom, roomId));
  const count = useThreadUnreadCount(roomId, topics);
  // With a count of 3, this phrase is set into the unread label. At 0 it goes unused, and the
  // label is the plain title.
  const replies = translate("widgets.thread.newReplies", { count });
  return (
    <IconButton
      icon={MessagesSquare}
      label={count > 0 ? translate("chats.view.threadsUnread", { replies }) : translate("chats.threads.title")}
      aria-pressed={selected}
      onMouseDown={leaveFocus}
      onClick={onToggle}
      data-testid="button-toggle-threads"
    >
      <CountBadge count={count} testId="threads-unread-count" />
    </IconButton>
  );
}
