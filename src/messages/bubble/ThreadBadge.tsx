import { MessagesSquare } from "lucide-react";
import { useMemo } from "react";
import { getThreadInfo } from "../../chat/threads/getThreadInfo.ts";
import { useThreadsStore } from "../../chat/threads/threadsStore.ts";
import type { ThreadSummary } from "../../chat/threads/threadSummary.ts";
import { useThreadUnread } from "../../notifications/threads/threadUnreadStore.ts";
import { translate } from "../../text/translate.ts";
import { MemberFace } from "./Sender.tsx";

const FACES = 3;

interface ThreadBadgeProps {
  roomId: string;
  rootId: string;
  onClick: () => void;
}

/** The way into the thread under a message; nothing while it has no replies. */
export function ThreadBadge({ roomId, rootId, onClick }: ThreadBadgeProps) {
  const summary = useThreadsStore((state) => summaryIn(state.threads[roomId], rootId));
  const { replyCount, participants } = useMemo(
    () => summary ?? getThreadInfo(roomId, rootId),
    [summary, roomId, rootId],
  );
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

function NewReplies({ roomId, rootId }: Omit<ThreadBadgeProps, "onClick">) {
  const count = useThreadUnread(roomId, rootId);
  return count > 0 && <b>{translate("widgets.thread.new", { count })}</b>;
}

/** Every bubble asks at every change of any thread. */
const indexes = new WeakMap<readonly ThreadSummary[], Map<string, ThreadSummary>>();

function summaryIn(threads: readonly ThreadSummary[] | undefined, rootId: string): ThreadSummary | undefined {
  if (!threads) return undefined;
  if (!indexes.has(threads)) indexes.set(threads, new Map(threads.map((thread) => [thread.rootEventId, thread])));
  return indexes.get(threads)?.get(rootId);
}
