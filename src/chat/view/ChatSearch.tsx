/*
 * Covers the chat with the message search, whose code is fetched on demand; until it has arrived
 * only the empty cover stands there.
 */
import { lazyModule } from "../../app/waiting/lazyModule.ts";
import { translate } from "../../text/translate.ts";

const useSearchPanel = lazyModule(() => import("../search/MessageSearchPanel.tsx"));

interface ChatSearchProps {
  roomId: string;
  onClose(): void;
  onJumpToMessage(eventId: string, threadId?: string): void;
  showError(text: string): void;
}

/** The search of a chat, over its messages. */
export function ChatSearch({ roomId, onClose, onJumpToMessage, showError }: ChatSearchProps) {
  // Closes before it reports, so that the error isn't left above an empty cover.
  const { loaded } = useSearchPanel(() => {
    onClose();
    showError(translate("chats.notLoaded"));
  });
  return (
    <div className="chat-cover">
      {loaded && <loaded.MessageSearchPanel roomId={roomId} onClose={onClose} onJumpToMessage={onJumpToMessage} />}
    </div>
  );
}
