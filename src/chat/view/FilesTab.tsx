import { ArrowLeft } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { HeaderBar } from "../../app/ui/HeaderBar.tsx";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { lazyModule } from "../../app/waiting/lazyModule.ts";
import { useVisibleRows } from "../../model/messages/useVisibleRows.ts";
import { translate } from "../../text/translate.ts";
import { loadOlderFiles } from "../room/history/loadOlderFiles.ts";
import type { ChatProgress } from "../room/openChat.ts";

const useGallery = lazyModule(() => import("../../media/gallery/MediaGallery.tsx"));

export function FilesTabHeader({ onClose }: { onClose(): void }) {
  return (
    <HeaderBar className="pl-2">
      <IconButton icon={ArrowLeft} label={translate("chats.threads.backToChat")} onClick={onClose} />
      <h2 className="cut">{translate("chats.roomSettings.media")}</h2>
    </HeaderBar>
  );
}

interface FilesTabProps {
  roomId: string;
  progress: ChatProgress;
  onClose(): void;
  showError(text: string): void;
}

/** The pictures and files of a chat, over its messages. */
export function FilesTab({ roomId, progress: { chat, isLoadingMore }, onClose, showError }: FilesTabProps) {
  const rows = useVisibleRows(roomId);
  const { loaded } = useGallery(() => {
    onClose();
    showError(translate("chats.notLoaded"));
  });

  const search = useRef<AbortController>(undefined);
  useEffect(() => () => search.current?.abort(), []);
  const [searching, setSearching] = useState(false);
  const busy = searching || isLoadingMore;

  async function loadOlder(): Promise<void> {
    if (!chat) return;
    showError("");
    setSearching(true);
    search.current = new AbortController();
    const outcome = await loadOlderFiles(chat, search.current.signal);
    if (outcome === "failed") showError(translate("chats.notLoaded"));
    setSearching(false);
  }

  return (
    <div className="chat-cover overflow-y-auto" data-scrolls data-testid="files-tab-content">
      {loaded && <loaded.MediaGallery events={rows} />}
      {loaded && chat && !chat.historyExhausted && (
        <ActionButton className="mx-auto mb-6 flex-none" busy={busy} onClick={() => void loadOlder()}>
          {translate(busy ? "chats.view.loading" : "chats.view.loadOlderMedia")}
        </ActionButton>
      )}
    </div>
  );
}
