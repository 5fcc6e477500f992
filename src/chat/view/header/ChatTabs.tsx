/*
 * Draws a button for each entry of a fixed list and holds no selection itself: a click reports the
 * entry to onTab, and the marked tab follows from the tab prop. The entry "goals" gives the text
 * key "chats.view.goalsTab" and the test id "tab-goals".
 */
import { translate } from "../../../text/translate.ts";
import type { ChatTab } from "../useCovers.ts";

interface ChatTabsProps {
  tab: ChatTab;
  onTab: (tab: ChatTab) => void;
}

/** Switches between the messages of a chat and its goals. */
export function ChatTabs({ tab, onTab }: ChatTabsProps) {
  return (
    <div className="tabs" role="tablist" aria-label={translate("chats.view.tabsLabel")} data-testid="chat-subtitle">
      {(["chat", "goals"] as const).map((each) => (
        <button
          key={each}
          type="button"
          role="tab"
          aria-selected={each === tab}
          onClick={() => onTab(each)}
          data-testid={`tab-${each}`}
        >
          {translate(`chats.view.${each}Tab`)}
        </button>
      ))}
    </div>
  );
}
