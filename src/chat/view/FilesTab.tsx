import { ArrowLeft } from "lucide-react";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { HeaderBar } from "../../app/ui/HeaderBar.tsx";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { lazyModule } from "../../app/waiting/lazyModule.ts";
import { useVisibleRows } from "../../model/messages/useVisibleRows.ts";
import { translate } from "../../text/translate.ts";
import { loadOlderMessages } from "../room/history/loadOlderMessages.ts";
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

  async function loadOlder(): Promise<void> {
    showError("");
    if (chat && (await loadOlderMessages(chat)) === "failed") showError(translate("chats.notLoaded"));
  }

  return (
    <div className="chat-cover overflow-y-auto" data-scrolls data-testid="files-tab-content">
      {loaded && <loaded.MediaGallery events={rows} />}
      {loaded && chat && !chat.historyExhausted && (
        <ActionButton className="mx-auto mb-6 flex-none" busy={isLoadingMore} onClick={() => void loadOlder()}>
          {translate(isLoadingMore ? "chats.view.loading" : "chats.view.loadOlderMedia")}
        </ActionButton>
      )}
    </div>
  );
}
