/*
 * Shows one goal over its chat: a header with the ways back and to the goal's messages, and a page
 * that is loaded on demand. The two are placed apart by the chat but get the same room and root
 * ID, which together name the goal.
 */
import { ArrowLeft, MessagesSquare } from "lucide-react";
import { CountBadge } from "../../app/ui/CountBadge.tsx";
import { HeaderBar } from "../../app/ui/HeaderBar.tsx";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { lazyModule } from "../../app/waiting/lazyModule.ts";
import { useGoal } from "../../model/goals/useGoals.ts";
import type { LoadOlder } from "../../model/messages/useOlderMessages.ts";
import { translate } from "../../text/translate.ts";

const useGoalPage = lazyModule(() => import("../../agents/goals/page/GoalPage.tsx"));

interface GoalTabHeaderProps {
  roomId: string;
  rootId: string;
  onBack: () => void;
  onOpenMessages: (rootId: string) => void;
}

export function GoalTabHeader({ roomId, rootId, onBack, onOpenMessages }: GoalTabHeaderProps) {
  // A goal that isn't found counts as 0 messages, so the header can stand before the goal is
  // known.
  const messages = useGoal(roomId, rootId)?.messages ?? 0;
  // Serves as label and as title, since the button itself shows just an icon and a count.
  const label = translate("chats.view.goalMessages");
  return (
    <HeaderBar className="pl-2">
      <IconButton
        icon={ArrowLeft}
        label={translate("chats.view.backToGoals")}
        onClick={onBack}
        data-testid="button-goal-back"
      />
      <h2 className="cut">{translate("chats.view.goal")}</h2>
      <IconButton
        icon={MessagesSquare}
        className="push"
        label={label}
        title={label}
        onClick={() => onOpenMessages(rootId)}
        data-testid="button-goal-messages"
      >
        <CountBadge count={messages} />
      </IconButton>
    </HeaderBar>
  );
}

/**
 * Shares its fields with the header so that the chat can spread one object into both. Opening the
 * messages is left out, as only the header has a button for it.
 */
interface GoalTabProps extends Pick<GoalTabHeaderProps, "roomId" | "rootId" | "onBack"> {
  loadOlder: LoadOlder | undefined;
  onJump: (eventId: string) => void;
  showError: (text: string) => void;
}

/** One goal, over the messages of its chat. */
export function GoalTab({ roomId, rootId, loadOlder, onBack, onJump, showError }: GoalTabProps) {
  // Goes back first: staying would leave an empty cover below the error.
  const { loaded } = useGoalPage(() => {
    onBack();
    showError(translate("chats.notLoaded"));
  });
  // The cover doesn't wait for the page, so the messages are hidden at once and not only when the
  // module arrives.
  return (
    <div className="chat-cover overflow-y-auto" data-scrolls>
      {loaded && <loaded.GoalPage roomId={roomId} rootId={rootId} loadOlder={loadOlder} onJump={onJump} />}
    </div>
  );
}
