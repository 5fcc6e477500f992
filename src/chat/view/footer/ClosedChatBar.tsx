import { translate } from "../../../text/translate.ts";
import type { ChatFacts } from "../useChatFacts.ts";
import type { Closed } from "../useClosed.ts";
import { BlockedChatBar } from "./BlockedChatBar.tsx";
import { ReplacedChatBar } from "./ReplacedChatBar.tsx";

interface ClosedChatBarProps {
  roomId: string;
  closed: Closed;
  facts: ChatFacts;
  showError(text: string): void;
}

/** In place of the composer, where the user can't write. */
export function ClosedChatBar({ roomId, closed, facts, showError }: ClosedChatBarProps) {
  if (closed === "replaced") return <ReplacedChatBar roomId={roomId} showError={showError} />;
  if (closed === "blocked") return facts.partnerId && <BlockedChatBar userId={facts.partnerId} showError={showError} />;
  return (
    <div className="chat-foot" data-testid="closed-chat-bar">
      <p>{translate(`chats.view.${closed}`)}</p>
    </div>
  );
}
