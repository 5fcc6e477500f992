import { LeftInBox } from "../../../media/composer/LeftInBox.tsx";
import { translate } from "../../../text/translate.ts";
import type { ChatFacts } from "../useChatFacts.ts";
import type { Closed } from "../useClosed.ts";
import { BlockedChatBar } from "./BlockedChatBar.tsx";
import { ReplacedChatBar } from "./ReplacedChatBar.tsx";

interface ClosedChatBarProps {
  roomId: string;
  /** Of the composer whose place it takes: the room's ID, or a thread's key. */
  draftId?: string;
  closed: Closed;
  facts: ChatFacts;
  showError(text: string): void;
}

/** In place of the composer, where the user can't write. */
export function ClosedChatBar({ draftId, ...props }: ClosedChatBarProps) {
  return (
    <>
      <LeftInBox draftId={draftId ?? props.roomId} />
      <Reason {...props} />
    </>
  );
}

function Reason({ roomId, closed, facts, showError }: Omit<ClosedChatBarProps, "draftId">) {
  if (closed === "replaced") return <ReplacedChatBar roomId={roomId} showError={showError} />;
  if (closed === "blocked") return facts.partnerId && <BlockedChatBar userId={facts.partnerId} showError={showError} />;
  return (
    <div className="chat-foot" data-testid="closed-chat-bar">
      <p>{translate(`chats.view.${closed}`)}</p>
    </div>
  );
}
