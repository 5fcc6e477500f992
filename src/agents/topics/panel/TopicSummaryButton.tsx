/*
 * Draws the button for a room's topics, with a count of unread replies and a dot while any topic
 * is active. The room's records from the store are counted by status as seen by the signed-in
 * user. Those counts give the words of the label and also decide whether the dot is there and how
 * strong it looks.
 */
import { ListTodo } from "lucide-react";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { CountBadge } from "../../../app/ui/CountBadge.tsx";
import { IconButton } from "../../../app/ui/IconButton.tsx";
import { leaveFocus } from "../../../media/composer/leaveFocus.ts";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import { useThreadUnreadCount } from "../../../model/threads/unread/threadUnreadStore.ts";
import { useTopicsStore } from "../../../model/topics/topicsStore.ts";
import { translate } from "../../../text/translate.ts";
import { countTopicsByStatus } from "../countTopicsByStatus.ts";

interface TopicSummaryButtonProps {
  roomId: string;
  /** The topics are shown already. */
  selected: boolean;
  onOpen: () => void;
}

/** Opens a chat's topics, and tells of those that ask for something. */
export function TopicSummaryButton({ roomId, selected, onOpen }: TopicSummaryButtonProps) {
  const me = useSessionStore((state) => state.userId);
  const topics = useTopicsStore((state) => recordsOf(state.byRoom, roomId));
  const unread = useThreadUnreadCount(roomId, topics, true);
  const counts = countTopicsByStatus(topics.values(), me);
  // The order here is the order in the label. Sections without topics are left out: with none for
  // the user, two working and one open, two phrases are joined. With no active topic this is an
  // empty string, which also keeps the dot away.
  const words = (["needsYou", "working", "open"] as const)
    .filter((section) => counts[section] > 0)
    .map((section) => translate(`widgets.topics.summary.${section}`, { count: counts[section] }))
    .join(translate("widgets.topics.summary.separator"));
  // The fallback goes only into the label. The dot below tests `words` itself, so putting the
  // fallback there would show a dot for a room where nothing is active.
  const summary = { words: words || translate("widgets.topics.summary.noneActive") };
  const replies = translate("widgets.thread.newReplies", { count: unread });
  // Serves as name and tooltip alike, so the unread replies are told in words too, and left out
  // when there are none.
  const label =
    unread > 0
      ? translate("widgets.topics.summary.labelWithReplies", { ...summary, replies })
      : translate("widgets.topics.summary.label", summary);
  return (
    <IconButton
      icon={ListTodo}
      label={label}
      title={label}
      aria-pressed={selected}
      onMouseDown={leaveFocus}
      onClick={onOpen}
      data-testid="topic-summary"
    >
      <CountBadge count={unread} testId="topics-unread-count" />
      {words && (
        <i
          className={counts.needsYou > 0 ? "attention" : "attention quiet"}
          data-needs-you={counts.needsYou > 0 || undefined}
          data-testid="topics-active-dot"
        />
      )}
    </IconButton>
  );
}
