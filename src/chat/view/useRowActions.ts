import { useMemo } from "react";
import { deleteMessage } from "../../media/sending/deleteMessage.ts";
import { translate } from "../../text/translate.ts";
import { togglePin } from "../pins/togglePin.ts";
import { toggleReaction } from "../reactions/toggleReaction.ts";

/** What can be done to a message alike in a chat and in a thread. Each clears the last failure and shows its own. */
export function useRowActions(roomId: string, showError: (text: string) => void) {
  return useMemo(
    () => ({
      onReact(eventId: string, key: string): void {
        showError("");
        void toggleReaction(roomId, eventId, key, () => showError(translate("chats.actions.reactFailed")));
      },
      onPin(pinRoomId: string, eventId: string): void {
        showError("");
        togglePin(pinRoomId, eventId).catch(() => showError(translate("chats.actions.pinFailed")));
      },
      onDelete(eventId: string): void {
        showError("");
        void deleteMessage(roomId, eventId).then(
          (deleted) => deleted || showError(translate("chats.actions.deleteFailed")),
        );
      },
    }),
    [roomId, showError],
  );
}
