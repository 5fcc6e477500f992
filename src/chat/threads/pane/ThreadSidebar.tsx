/*
 * Shows the pane beside a chat: the list of threads, or the one whose id the threads store holds
 * as active. A click in the list sets that id together with a mark that it came from there, and
 * the pane then draws OpenThread instead. That mark, or the caller's onBackToTopics, decides where
 * the back arrow leads. Both views share one head, which OpenThread gets as a function so that it
 * can put in its own title.
 */
import { ArrowLeft, X } from "lucide-react";
import type { ReactNode } from "react";
import { useCloseOnBack } from "../../../app/native/useCloseOnBack.ts";
import { IconButton } from "../../../app/ui/IconButton.tsx";
import { useIsMobileLayout } from "../../../app/ui/useIsMobileLayout.ts";
import { useChatListRoom } from "../../../model/rooms/roomsStore.ts";
import { useThreadsStore } from "../../../model/threads/threadsStore.ts";
import { translate } from "../../../text/translate.ts";
import { OpenThread } from "./OpenThread.tsx";
import { ThreadList } from "./ThreadList.tsx";

interface ThreadSidebarProps {
  roomId: string;
  onClose: () => void;
  /** For a topic that was opened from the list of topics. */
  onBackToTopics?: () => void;
}

const { setActiveThread } = useThreadsStore.getState();

/**
 * Defined outside the component, so its identity stays the same across redraws, which memoized
 * rows depend on.
 */
const openFromList = (rootId: string) => setActiveThread(rootId, true);

/** The pane beside a chat: the list of its threads, or one of them. */
export function ThreadSidebar({ roomId, onClose, onBackToTopics }: ThreadSidebarProps) {
  const rootId = useThreadsStore((state) => state.activeThreadId);
  const fromList = useThreadsStore((state) => state.activeThreadId !== null && state.threadOpenedFromList);
  const phone = useIsMobileLayout();
  // The step back that doesn't close the pane: to the topics if the caller offers them, else to
  // the list if the thread came from it. If neither holds it is undefined, and the arrow closes
  // the pane on a phone and is left out elsewhere.
  const toList = onBackToTopics ?? (fromList ? () => setActiveThread(null) : undefined);
  useCloseOnBack(toList !== undefined, () => toList?.());

  // The active thread is kept in the store, which outlives the pane, so it has to be reset along
  // with closing.
  function close(): void {
    setActiveThread(null);
    onClose();
  }

  const head = (title: ReactNode) => (
    <header className="head">
      <div className="bar">
        {(toList || phone) && (
          <IconButton
            icon={ArrowLeft}
            label={translate(
              `chats.threads.${onBackToTopics ? "backToTopics" : fromList ? "backToThreads" : "backToChat"}`,
            )}
            onClick={toList ?? close}
            data-testid="button-thread-back"
          />
        )}
        {title}
        {!phone && (
          <IconButton
            icon={X}
            label={translate(rootId ? "chats.threads.closePanel" : "chats.close")}
            onClick={close}
            data-testid="button-thread-close"
          />
        )}
      </div>
    </header>
  );

  // The key mounts a new OpenThread for another root id, so no local state of the thread before is
  // carried over.
  if (rootId) return <OpenThread key={rootId} roomId={roomId} rootId={rootId} head={head} />;
  return (
    <section className="side threads" aria-label={translate("chats.threads.title")}>
      {head(
        <>
          <h2 className="mr-auto">{translate("chats.threads.title")}</h2>
          {phone && <RoomName roomId={roomId} />}
        </>,
      )}
      <ThreadList roomId={roomId} onThreadClick={openFromList} />
    </section>
  );
}

function RoomName({ roomId }: { roomId: string }) {
  return <span className="room-name cut">{useChatListRoom(roomId)?.name}</span>;
}
