import { WifiOff, X } from "lucide-react";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { HeaderBar } from "../../app/ui/HeaderBar.tsx";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { lazyModule } from "../../app/waiting/lazyModule.ts";
import { translate } from "../../text/translate.ts";
import { closeSidePane } from "./sidePaneStore.ts";

const useThreadViews = lazyModule(() => import("../threads/pane/ThreadSidebar.tsx"));

export function SidePane({ roomId }: { roomId: string }) {
  const { loaded, failed, retry } = useThreadViews();
  if (loaded) return <loaded.ThreadSidebar roomId={roomId} onClose={closeSidePane} />;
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
