/*
 * Follows the goals store through its hook, so the line comes, changes and goes as goals save or
 * drop the message.
 */
import { translate } from "../../../text/translate.ts";
import { useGoalsSavingMessage } from "./useGoalsSavingMessage.ts";

/** Under a message: the goals that keep it. */
export function SavedToLine({ roomId, eventId }: { roomId: string; eventId: string }) {
  const titles = useGoalsSavingMessage(roomId, eventId);
  if (!titles) return null;
  return (
    <p className="saved-to cut" data-testid="saved-to-line">
      {translate("goals.saveTo.savedTo", { titles })}
    </p>
  );
}
