/*
 * Lays out the bar above a chat: title, calls, search, topics, threads and settings. It keeps no
 * state of its own. Which tab or pane is open comes in through the props, and a click only calls
 * back to the owner, which then passes new values down. The tab travels on through ChatTitle to
 * the tab buttons.
 */
import { Ellipsis, Search } from "lucide-react";
import { memo } from "react";
import { TopicSummaryButton } from "../../../agents/topics/panel/TopicSummaryButton.tsx";
import { BackToChats } from "../../../app/ui/BackToChats.tsx";
import { HeaderBar } from "../../../app/ui/HeaderBar.tsx";
import { IconButton } from "../../../app/ui/IconButton.tsx";
import { useIsMobileLayout } from "../../../app/ui/useIsMobileLayout.ts";
import { translate } from "../../../text/translate.ts";
import type { ChatFacts } from "../useChatFacts.ts";
import type { ChatTab } from "../useCovers.ts";
import { CallButtons } from "./CallButtons.tsx";
import { ChatTitle } from "./ChatTitle.tsx";
import { ThreadsButton } from "./ThreadsButton.tsx";

interface ChatHeaderProps {
  roomId: string;
  facts: ChatFacts;
  tab: ChatTab;
  threadsOpen: boolean;
  topicsOpen: boolean;
  onTab(tab: ChatTab): void;
  onToggleThreads(): void;
  onOpenTopics(): void;
  onSearch(): void;
  onSettings(): void;
}

/**
 * Drawn again only if a prop changes identity or the layout switches. That works because
 * useChatFacts keeps the same facts object until a fact changes; a callback made anew in each
 * drawing of the parent would undo it.
 */
export const ChatHeader = memo(function ChatHeader({
  roomId,
  facts,
  tab,
  threadsOpen,
  topicsOpen,
  onTab,
  onToggleThreads,
  onOpenTopics,
  onSearch,
  onSettings,
}: ChatHeaderProps) {
  // On the mobile layout the way back to the chats is added and the search button dropped, so
  // onSearch isn't called from here then.
  const phone = useIsMobileLayout();
  return (
    <HeaderBar>
      {phone && <BackToChats />}
      <ChatTitle roomId={roomId} facts={facts} tab={tab} onTab={onTab} />
      <CallButtons roomId={roomId} facts={facts} />
      {!phone && (
        <IconButton
          className="opens-search"
          icon={Search}
          label={translate("chats.view.searchMessages")}
          onClick={onSearch}
          data-testid="button-toggle-search"
        />
      )}
      <TopicSummaryButton roomId={roomId} selected={topicsOpen} onOpen={onOpenTopics} />
      <ThreadsButton roomId={roomId} selected={threadsOpen} onToggle={onToggleThreads} />
      <IconButton
        icon={Ellipsis}
        label={translate("chats.view.roomSettings")}
        onClick={onSettings}
        data-testid="button-toggle-settings"
      />
    </HeaderBar>
  );
});
