import { useNavigate } from "react-router";
import { getClient } from "../../app/client/clientState.ts";
import { chatPath } from "../../app/links/chatPath.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { predecessorOf } from "../../model/rooms/deadEnd.ts";
import { translate } from "../../text/translate.ts";

/** At the top of a chat that has replaced another one: what was written there. */
export function EarlierChat({ roomId }: { roomId: string }) {
  const navigate = useNavigate();
  const room = getClient()?.getRoom(roomId);
  const before = room && predecessorOf(room);
  if (!before) return null;
  return (
    <div className="earlier-chat">
      <ActionButton onClick={() => void navigate(chatPath(before.roomId))} data-testid="button-earlier-chat">
        {translate("widgets.timeline.earlierChat")}
      </ActionButton>
    </div>
  );
}
