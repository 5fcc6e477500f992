/*
 * Shows either the topics of a room or its threads, as the side pane store's kind says. The thread
 * views come from a module loaded on demand. Until it is there, a bare frame stands in, which can
 * already be closed and offers a retry after a failed load.
 */
import { WifiOff, X } from "lucide-react";
import { TopicsPanel } from "../../agents/topics/panel/TopicsPanel.tsx";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { HeaderBar } from "../../app/ui/HeaderBar.tsx";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { lazyModule } from "../../app/waiting/lazyModule.ts";
import { useThreadsStore } from "../../model/threads/threadsStore.ts";
import { translate } from "../../text/translate.ts";
import { useListedThreads } from "../threads/loading/useListedThreads.ts";
import { backToTopics, closeSidePane, showTopic, useSidePaneStore } from "./sidePaneStore.ts";

const useThreadViews = lazyModule(() => import("../threads/pane/ThreadSidebar.tsx"));

export function SidePane({ roomId }: { roomId: string }) {
  const { kind, topicId } = useSidePaneStore();
  // The way back is offered only while the open thread is the very one reached from the topics. If
  // another thread becomes active while topicId is still set, the two differ and the button goes.
  const fromTopics = useThreadsStore((state) => topicId !== undefined && state.activeThreadId === topicId);
  const { loaded, failed, retry } = useThreadViews();
  // Stands below the hooks, which React needs called in the same order on each render.
  if (kind === "topics") return <TopicsPane roomId={roomId} />;
  if (loaded) {
    const onBackToTopics = fromTopics ? backToTopics : undefined;
    return <loaded.ThreadSidebar roomId={roomId} onClose={closeSidePane} onBackToTopics={onBackToTopics} />;
  }
  return (
    <div className="side threads">
      <HeaderBar>
        <IconButton icon={X} className="push" label={translate("chats.close")} onClick={closeSidePane} />
      </HeaderBar>
      {failed && (
        <EmptyState
          icon={WifiOff}
          title={translate("chats.threads.loadFailed")}
          description=""
          action={{ label: translate("chats.retry"), onClick: retry }}
        />
      )}
    </div>
  );
}

/**
 * A component of its own, so that its hook runs only while the topics are shown.
 */
function TopicsPane({ roomId }: { roomId: string }) {
  // Each topic shows the last reply of its thread.
  useListedThreads(roomId);
  return <TopicsPanel roomId={roomId} onClose={closeSidePane} onOpenTopic={showTopic} />;
}
