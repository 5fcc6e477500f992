/*
 * Renders the plus button and the menu that it opens. One piece of state, the pressed button's
 * element, says both whether the menu is open and where it belongs. Each entry first clears that
 * state, then calls the parent or navigates.
 */
import { Bot, MessageCirclePlus, Plus, UserRoundPlus } from "lucide-react";
import { useState } from "react";
import { useNavigate } from "react-router";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { Overlay } from "../../app/ui/Overlay.tsx";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { translate } from "../../text/translate.ts";

/** The plus of the chat list, and what it offers. */
export function NewChatMenu({ onNewChat }: { onNewChat(): void }) {
  // Null means closed. Since the overlay and aria-expanded both read it, they can't disagree.
  const [anchor, setAnchor] = useState<Element | null>(null);
  const navigate = useNavigate();
  // Just the status "unavailable" hides the entry for agents. With any other status it is shown.
  const hasAgents = useMyAgentsStore((state) => state.status !== "unavailable");
  const label = translate("chats.list.new");
  // Closes the menu itself, because navigating doesn't have to unmount this component, and the
  // menu would then stay open over the new page.
  function leaveFor(path: string): void {
    setAnchor(null);
    void navigate(path);
  }
  return (
    <>
      <IconButton
        icon={Plus}
        label={label}
        title={label}
        className="accent push"
        aria-haspopup="menu"
        aria-expanded={anchor !== null}
        onClick={(event) => setAnchor(event.currentTarget)}
        data-testid="button-new-chat"
      />
      <Overlay open={anchor !== null} onClose={() => setAnchor(null)} title={label} variant="context" anchor={anchor}>
        <div role="menu" aria-label={label} data-testid="menu-new">
          <button
            type="button"
            role="menuitem"
            className="menu-entry"
            onClick={() => {
              // Both calls run in one click, so React batches the closing with state that the
              // parent sets at once, and the menu doesn't linger beside what opens next.
              setAnchor(null);
              onNewChat();
            }}
            data-testid="menu-new-chat"
          >
            <MessageCirclePlus className="icon" aria-hidden />
            {translate("chats.newChat.title")}
          </button>
          {hasAgents && (
            <button
              type="button"
              role="menuitem"
              className="menu-entry"
              onClick={() => leaveFor("/agents/new")}
              data-testid="menu-new-agent"
            >
              <Bot className="icon" aria-hidden />
              {translate("agents.connectAgent")}
            </button>
          )}
          <button
            type="button"
            role="menuitem"
            className="menu-entry"
            onClick={() => leaveFor("/contacts?add=1")}
            data-testid="menu-add-contact"
          >
            <UserRoundPlus className="icon" aria-hidden />
            {translate("chats.list.addContact")}
          </button>
        </div>
      </Overlay>
    </>
  );
}
