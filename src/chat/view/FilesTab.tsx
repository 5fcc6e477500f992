/*
 * Shows the pictures and files among the chat's messages loaded so far. Loading older messages
 * adds rows, from which the gallery's items are made anew, and their number goes back into
 * useOlderMessages, so paging is told of the files found and not of the messages fetched. The
 * header is separate because it takes the place of the chat's own.
 */
import { ArrowLeft } from "lucide-react";
import { useMemo } from "react";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { HeaderBar } from "../../app/ui/HeaderBar.tsx";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { lazyModule } from "../../app/waiting/lazyModule.ts";
import { toGalleryItems } from "../../media/gallery/galleryItems.ts";
import { type LoadOlder, useOlderMessages } from "../../model/messages/useOlderMessages.ts";
import { useVisibleRows } from "../../model/messages/useVisibleRows.ts";
import { translate } from "../../text/translate.ts";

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
  /**
   * Undefined until the chat can load older messages.
   */
  loadOlder: LoadOlder | undefined;
  /** The start of the chat is loaded. */
  complete: boolean;
  onClose(): void;
  showError(text: string): void;
}

/** The pictures and files of a chat, over its messages. */
export function FilesTab({ roomId, loadOlder, complete, onClose, showError }: FilesTabProps) {
  const rows = useVisibleRows(roomId);
  const items = useMemo(() => toGalleryItems(rows), [rows]);
  const older = useOlderMessages(items.length, loadOlder);
  const loading = older.state === "loading";
  // Having the start of the chat overrules the state: "more" together with complete offers no
  // button.
  const hasMore = older.state === "more" && !complete;
  // Leaves the tab before reporting, as without the gallery only an empty cover would remain.
  const { loaded } = useGallery(() => {
    onClose();
    showError(translate("chats.notLoaded"));
  });

  // Without items the gallery waits for "ended", so it doesn't look empty while older messages may
  // still hold files. The button waits for the gallery's module too, and stays in place, busy,
  // during a load.
  return (
    <div className="chat-cover overflow-y-auto" data-scrolls data-testid="files-tab-content">
      {loaded && (items.length > 0 || older.state === "ended") && <loaded.MediaGallery items={items} />}
      {older.state === "failed" && (
        <div className="m-4 flex-none">
          <AlertText>{translate("shared.errors.olderNotLoaded")}</AlertText>
        </div>
      )}
      {loaded && (loading || hasMore) && (
        <ActionButton className="mx-auto mb-6 flex-none first:mt-6" busy={loading} onClick={older.loadMore}>
          {translate(loading ? "chats.view.loading" : "chats.view.loadOlderMedia")}
        </ActionButton>
      )}
    </div>
  );
}
