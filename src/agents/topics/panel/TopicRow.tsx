/*
 * Draws one topic as a button: title, time and unread count, then its status with the people and
 * note, then a newer reply if there is one. The record comes in ready made, while the unread count
 * and last reply are looked up by room and root. One naming function serves the whole row, so the
 * user is called the same everywhere in it. A topic with an owner shows them, and only one without
 * falls back to a person chosen by its status.
 */
import { memo } from "react";
import { formatRowTime } from "../../../app/values/formatRowTime.ts";
import { nameInRoom } from "../../../model/people/nameInRoom.ts";
import { useFromMembers } from "../../../model/people/roomMembers.ts";
import { useThreadUnread } from "../../../model/threads/unread/threadUnreadStore.ts";
import { useLastReply } from "../../../model/threads/useThreadInfo.ts";
import type { TopicRecord } from "../../../model/topics/foldTopic.ts";
import { translate } from "../../../text/translate.ts";
import { TopicStatusChip } from "../TopicStatusChip.tsx";

interface TopicRowProps {
  roomId: string;
  topic: TopicRecord;
  me: string | null;
  /**
   * Gets the topic's rootId. The row is memoised and compares this by identity, so a new function
   * on each render of the parent would draw the row again too.
   */
  onOpen: (rootId: string) => void;
}

const YOU = translate("chats.you");
const OWNER = translate("chats.topics.owner");

export const TopicRow = memo(function TopicRow({ roomId, topic, me, onOpen }: TopicRowProps) {
  const { rootId, title, at, note, owner, by, on, needs } = topic;
  const unread = useThreadUnread(roomId, rootId);
  // Its text is shown only when it is later than the topic's last change: with `at` 50, a reply at
  // 50 stays hidden and one at 51 is shown.
  const lastReply = useLastReply(roomId, rootId);
  const nameOf = (userId: string) => (userId === me ? YOU : nameInRoom(roomId, userId));
  // The names are joined into one string because strings compare by value, whereas an array would
  // be a new one each time. Who is missing adds an empty line.
  useFromMembers(() => [owner, by, on, needs, lastReply?.sender].map((userId) => userId && nameOf(userId)).join("\n"));
  return (
    <button
      type="button"
      className="topic-row"
      onClick={() => onOpen(rootId)}
      data-testid="topic-row"
      data-root-id={rootId}
    >
      <span className="first">
        <b className="cut">{title}</b>
        <time>{formatRowTime(at)}</time>
        {unread > 0 && (
          <span
            className="count"
            role="img"
            aria-label={translate("chats.topics.unread", { count: unread })}
            data-testid="topic-row-unread"
          >
            {unread}
          </span>
        )}
      </span>
      <span className="first">
        <TopicStatusChip topic={topic} me={me} nameOf={nameOf} />
        <span className="cut">
          {owner ? (
            <span className={note && "beside-note"} data-testid="topic-row-owner">
              {OWNER} <b>{nameOf(owner)}</b>
            </span>
          ) : (
            whoOfTopic(topic, nameOf)
          )}
          {note && ` · ${note}`}
        </span>
      </span>
      {lastReply && lastReply.timestamp > at && lastReply.body && (
        <span className="cut">
          {translate("chats.nameAndText", { name: nameOf(lastReply.sender), text: lastReply.body })}
        </span>
      )}
    </button>
  );
});

/** Of a topic without an owner. */
function whoOfTopic({ status, by, on }: TopicRecord, nameOf: (userId: string) => string): string {
  // A working topic without `on` gives an empty string, as does a done one, and only the note can
  // follow then. There is no default, so under strict checks a new status without a case is a type
  // error.
  switch (status) {
    case "working":
      return on ? nameOf(on) : "";
    case "needs":
      return translate("chats.topics.askedBy", { name: nameOf(by) });
    case "open":
      return translate("chats.topics.startedBy", { name: nameOf(by) });
    case "done":
      return "";
  }
}
