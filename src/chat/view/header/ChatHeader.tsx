import { Ellipsis, MessagesSquare, Search } from "lucide-react";
import { memo } from "react";
import { CountBadge } from "../../../app/ui/CountBadge.tsx";
import { HeaderBar } from "../../../app/ui/HeaderBar.tsx";
import { IconButton } from "../../../app/ui/IconButton.tsx";
import { useIsMobileLayout } from "../../../app/ui/useIsMobileLayout.ts";
import { useThreadUnreadCount } from "../../../notifications/threads/threadUnreadStore.ts";
import { translate } from "../../../text/translate.ts";
import type { ChatFacts } from "../useChatFacts.ts";
import { BackToChats } from "./BackToChats.tsx";
import { ChatTitle } from "./ChatTitle.tsx";

interface ChatHeaderProps {
  roomId: string;
  facts: ChatFacts;
  threadsOpen: boolean;
  onToggleThreads(): void;
  onSearch(): void;
  onSettings(): void;
}

export const ChatHeader = memo(function ChatHeader({
  roomId,
  facts,
  threadsOpen,
  onToggleThreads,
  onSearch,
  onSettings,
}: ChatHeaderProps) {
  const phone = useIsMobileLayout();
  const unreadReplies = useThreadUnreadCount(roomId);
  const replies = translate("widgets.thread.newReplies", { count: unreadReplies });
  return (
    <HeaderBar>
      {phone && <BackToChats />}
      <ChatTitle roomId={roomId} facts={facts} />
      {!phone && (
        <IconButton
          icon={Search}
          label={translate("chats.view.searchMessages")}
          onClick={onSearch}
          data-testid="button-toggle-search"
        />
      )}
      <IconButton
        icon={MessagesSquare}
        label={
          unreadReplies > 0 ? translate("chats.view.threadsUnread", { replies }) : translate("chats.threads.title")
        }
        aria-pressed={threadsOpen}
        onClick={onToggleThreads}
        data-testid="button-toggle-threads"
      >
        <CountBadge count={unreadReplies} testId="threads-unread-count" />
      </IconButton>
      <IconButton
        icon={Ellipsis}
        label={translate("chats.view.roomSettings")}
        onClick={onSettings}
        data-testid="button-toggle-settings"
      />
    </HeaderBar>
  );
});
