/*
 * Lists a room's threads from the threads store, latest activity first, while a hook brings that
 * store up to date from the server for as long as the list is shown.
 */
import { MessagesSquare } from "lucide-react";
import { EmptyState } from "../../../app/ui/EmptyState.tsx";
import { PageSpinner } from "../../../app/ui/settings/PageSpinner.tsx";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import { useThreadsStore } from "../../../model/threads/threadsStore.ts";
import { lastActivityOf } from "../../../model/threads/threadSummary.ts";
import { useTopicsStore } from "../../../model/topics/topicsStore.ts";
import { translate } from "../../../text/translate.ts";
import { useListedThreads } from "../loading/useListedThreads.ts";
import { ThreadListRow } from "./ThreadListRow.tsx";

interface ThreadListProps {
  roomId: string;
  /**
   * Gets the event id of the thread's first message.
   */
  onThreadClick: (rootId: string) => void;
}

/** The topics have a list of their own. A thread whose replies were all deleted is none. */
export function ThreadList({ roomId, onThreadClick }: ThreadListProps) {
  const topics = useTopicsStore((state) => recordsOf(state.byRoom, roomId));
  const all = useThreadsStore((state) => state.getThreads(roomId));
  const threads = all.filter(({ rootEventId, replyCount }) => replyCount > 0 && !topics.has(rootEventId));
  // Goes back to false when the room changes, until that room's load has ended.
  const answered = useListedThreads(roomId);

  // Threads already known are shown without waiting. With none, "empty" may only be said after the
  // load, or it would flash up before the first answer.
  if (threads.length === 0) {
    if (!answered) return <PageSpinner />;
    return (
      <EmptyState
        icon={MessagesSquare}
        title={translate("widgets.thread.emptyTitle")}
        description={translate("widgets.thread.emptyHint")}
      />
    );
  }
  // With activities at 100 and 300 the comparison gives 300 - 100 = 200, so the later one comes
  // first.
  return (
    <div className="thread-list" data-testid="threads-list">
      {threads
        .toSorted((one, other) => lastActivityOf(other) - lastActivityOf(one))
        .map((thread) => (
          <ThreadListRow key={thread.rootEventId} thread={thread} onClick={onThreadClick} />
        ))}
    </div>
  );
}
