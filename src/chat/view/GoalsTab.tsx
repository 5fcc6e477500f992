/*
 * Gives the goals panel a scrolling cover; the chat decides whether it is writable and what
 * opening a goal does.
 */
import { GoalsPanel } from "../../agents/goals/panel/GoalsPanel.tsx";

interface GoalsTabProps {
  roomId: string;
  writable: boolean;
  onOpenGoal: (rootId: string) => void;
}

/** The goals of a chat, over its messages. */
export function GoalsTab({ roomId, writable, onOpenGoal }: GoalsTabProps) {
  return (
    <div className="chat-cover overflow-y-auto" data-scrolls>
      <GoalsPanel roomId={roomId} writable={writable} onOpen={onOpenGoal} />
    </div>
  );
}
