/*
 * Draws one thread as a button in a list: its first message, the time of its last activity, its
 * reply count with an unread badge, and its last reply. The row is given only a summary and a
 * click handler; names, avatars and counts are looked up through hooks by the ids in that summary.
 * The first message is swapped for a placeholder before any of its fields are used, so name,
 * avatar and text follow the swap together.
 */
import { memo } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { Avatar } from "../../../app/ui/Avatar.tsx";
import { classNames } from "../../../app/ui/classNames.ts";
import { formatRowTime } from "../../../app/values/formatRowTime.ts";
import { useGoal } from "../../../model/goals/useGoals.ts";
import { useIsUserIgnored } from "../../../model/people/ignoredUsers.ts";
import { useMember } from "../../../model/people/roomMembers.ts";
import { useShownReplies } from "../../../model/threads/shownReplies.ts";
import { lastActivityOf, type ThreadSummary, UNKNOWN_SENDER } from "../../../model/threads/threadSummary.ts";
import { useThreadUnread } from "../../../model/threads/unread/threadUnreadStore.ts";
import { translate } from "../../../text/translate.ts";

interface ThreadListRowProps {
  thread: ThreadSummary;
  onClick: (rootId: string) => void;
}

/** As for a first message that the server doesn't give out. */
const UNAVAILABLE = { sender: UNKNOWN_SENDER, body: translate("shared.previews.threadUnavailable") };

/**
 * memo compares both props by identity, so a redraw is spared only while the parent hands over the
 * same summary object and the same onClick.
 */
export const ThreadListRow = memo(function ThreadListRow({ thread, onClick }: ThreadListRowProps) {
  const { roomId, rootEventId, lastReply } = thread;
  const isRootBlocked = useIsUserIgnored(thread.rootMessage.sender);
  // From here on the sender is read from rootMessage and not from the summary: for a blocked
  // sender the member lookup, the name and the avatar's color all get UNKNOWN_SENDER.
  const rootMessage = isRootBlocked ? UNAVAILABLE : thread.rootMessage;
  const unread = useThreadUnread(roomId, rootEventId);
  // Of a goal, its changes aren't counted.
  const shownReplies = useShownReplies(roomId, rootEventId, thread.replyCount);
  // A goal's number wins even when it is 0, as ?? passes on only null and undefined: 0 messages
  // and 5 shown replies give 0.
  const replyCount = useGoal(roomId, rootEventId)?.messages ?? shownReplies;
  const writer = useMember(roomId, rootMessage.sender);
  // A hook can't be skipped, so without a last reply an empty id is looked up. The result isn't
  // drawn then, because the block that uses it needs lastReply.
  const replier = useMember(roomId, lastReply?.sender ?? "");
  const name = writerName(rootMessage.sender, writer.name);

  return (
    <button type="button" className="thread-row" onClick={() => onClick(rootEventId)}>
      <Avatar src={writer.avatarUrl} alt={name} fallbackText={writer.name} colorSeed={rootMessage.sender} />
      <span className="lines">
        <span className="first">
          <b className="cut">{name}</b>
          <time>{formatRowTime(lastActivityOf(thread))}</time>
        </span>
        <PreviewLine text={rootMessage.body} />
        <span className="first replies">
          {translate("widgets.thread.replies", { count: replyCount })}
          {unread > 0 && (
            <span
              className="count push"
              role="img"
              aria-label={translate("widgets.thread.newReplies", { count: unread })}
              data-testid="thread-unread-badge"
            >
              {unread}
            </span>
          )}
        </span>
        {lastReply && (
          <span className={classNames("first", unread > 0 && "newest")}>
            <Avatar
              src={replier.avatarUrl}
              alt={replier.name}
              size={22}
              fallbackText={replier.name}
              colorSeed={lastReply.sender}
            />
            <PreviewLine text={lastReply.body} />
          </span>
        )}
      </span>
    </button>
  );
});

function writerName(sender: string, name: string): string {
  if (sender === getClient()?.getUserId()) return translate("widgets.thread.you");
  return sender === UNKNOWN_SENDER ? translate("widgets.message.unknownSender") : name;
}

/** The texts of an encrypted room aren't kept on the device: a pale shape holds their place until they come. */
function PreviewLine({ text }: { text: string }) {
  return text ? <span className="cut">{text}</span> : <span className="bone" />;
}
