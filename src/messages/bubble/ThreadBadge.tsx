/*
 * Draws the button under a message that leads into its thread, with some faces, the number of
 * replies and the number of new ones.
 */
import { MessagesSquare } from "lucide-react";
import { MemberFace } from "../../model/people/Sender.tsx";
import { useThreadUnread } from "../../model/threads/unread/threadUnreadStore.ts";
import { useThreadInfo } from "../../model/threads/useThreadInfo.ts";
import { translate } from "../../text/translate.ts";

/**
 * With five participants, three faces are drawn and then "+2".
 */
const FACES = 3;

interface ThreadBadgeProps {
  roomId: string;
  rootId: string;
  onClick: () => void;
}

/** The way into the thread under a message; nothing while it has no replies. */
export function ThreadBadge({ roomId, rootId, onClick }: ThreadBadgeProps) {
  const { replyCount, participants } = useThreadInfo(roomId, rootId);
  // No replies means no badge at all. The hook above still runs, so the badge can appear with the
  // first reply.
  if (replyCount === 0) return null;
  return (
    <button type="button" className="thread-badge" onClick={onClick} data-testid="thread-badge">
      <span className="faces" aria-hidden>
        {participants.slice(0, FACES).map((userId) => (
          <MemberFace key={userId} roomId={roomId} userId={userId} size={18} />
        ))}
        {participants.length > FACES && <span className="avatar others">+{participants.length - FACES}</span>}
      </span>
      <MessagesSquare className="icon s14" aria-hidden />
      {translate("widgets.thread.replies", { count: replyCount })}
      <NewReplies roomId={roomId} rootId={rootId} />
    </button>
  );
}

/**
 * Reads the unread count in a component of its own, so a change to that count alone doesn't redraw
 * the faces.
 */
function NewReplies({ roomId, rootId }: Omit<ThreadBadgeProps, "onClick">) {
  const count = useThreadUnread(roomId, rootId);
  // The comparison gives false at zero, which React leaves out; a bare 0 would be printed.
  return count > 0 && <b>{translate("widgets.thread.new", { count })}</b>;
}
