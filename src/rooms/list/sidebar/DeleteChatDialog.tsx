/*
 * Asks whether a chat is really to be deleted, and words the question differently for the chat
 * with oneself. It keeps no state: busy, error and the commands come from `useChatActions`. A
 * deletion that succeeds drops the sheet of this room there, and one that fails leaves it, with
 * the error shown above the text.
 */
import { Trash } from "lucide-react";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { DialogActions } from "../../../app/ui/DialogActions.tsx";
import { Overlay } from "../../../app/ui/Overlay.tsx";
import { AlertText } from "../../../app/ui/settings/AlertText.tsx";
import type { ChatListRoom } from "../../../model/rooms/chatListRoom.ts";
import { RichText } from "../../../text/RichText.tsx";
import { translate } from "../../../text/translate.ts";
import type { ChatActions } from "./useChatActions.ts";

export function DeleteChatDialog({ room, actions }: { room: ChatListRoom; actions: ChatActions }) {
  // `busy` covers each running action of the list, not only those on this room.
  const { busy, error, commands } = actions;
  const confirmation = room.isSelf ? "chats.delete" : "chats.list.leaveAndDelete";
  // Closing drops the whole sheet and does nothing while an action runs. The cancel button only
  // clears the `deleting` flag, so the sheet keeps its room and anchor.
  return (
    <Overlay open onClose={commands.closeSheet} title={translate("chats.list.deleteChat")} variant="confirm">
      <div className="dialog delete-chat">
        <span className="trash-mark">
          <Trash className="icon" aria-hidden />
        </span>
        <h2>{translate("chats.list.deleteChatTitle")}</h2>
        {error && <AlertText>{error}</AlertText>}
        <p className="words">
          <RichText
            textKey={room.isSelf ? "chats.list.deleteSelfChatBody" : "chats.list.deleteChatBody"}
            tags={{ name: <ChatName name={room.name} /> }}
          />
        </p>
        <DialogActions className="flex-col">
          <ActionButton tone="danger" busy={busy} onClick={() => commands.confirmDelete(room)}>
            {translate(busy ? "chats.list.deleting" : confirmation)}
          </ActionButton>
          <ActionButton disabled={busy} onClick={() => commands.setDeleting(false)}>
            {translate("chats.cancel")}
          </ActionButton>
        </DialogActions>
      </div>
    </Overlay>
  );
}

/** As a property the name stays as typed; the children of a tag would be read as part of the sentence. */
function ChatName({ name }: { name: string }) {
  return <b>{name}</b>;
}
