/*
 * Shows one chat's folders as checkboxes and saves each tick by itself, so closing the sheet
 * confirms nothing. The ticks are read from the folders store, which a write updates before the
 * server has answered, and so they need no state here. A failed write ends up as the error in the
 * sheet, or goes to onLateFailure once the sheet is gone. The last row swaps the sheet for
 * FolderSheet, which puts the chat into the folder it makes.
 */
import { Plus } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { DialogActions } from "../../app/ui/DialogActions.tsx";
import { Overlay } from "../../app/ui/Overlay.tsx";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { CardGroup, SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { useAttempt } from "../../app/waiting/useAttempt.ts";
import { useChatListRoom } from "../../model/rooms/roomsStore.ts";
import { translate } from "../../text/translate.ts";
import { setRoomInFolder } from "./changeFolders.ts";
import { FolderSheet } from "./FolderSheet.tsx";
import { useFoldersStore } from "./foldersStore.ts";

interface ChatFoldersSheetProps {
  roomId: string;
  onClose(): void;
  /** Told of a choice that failed after the sheet had closed: it shows as made until then. */
  onLateFailure(text: string): void;
}

/** Which folders hold one chat. */
export function ChatFoldersSheet({ roomId, onClose, onLateFailure }: ChatFoldersSheetProps) {
  const name = useChatListRoom(roomId)?.name ?? translate("chats.list.thisChat");
  const folders = useFoldersStore((state) => state.folders);
  const [creating, setCreating] = useState(false);
  const { error, attempt } = useAttempt("[Folders] Couldn't save:");
  // A ref, as choose reads it after an await: a state value would still be the one from the render
  // of the click.
  const shown = useRef(false);
  useEffect(() => {
    // Set in the effect and not just as the initial value: where React's Strict Mode runs effects
    // twice, the cleanup in between would leave it false.
    shown.current = true;
    return () => void (shown.current = false);
  }, []);
  // Stands below the hooks, which React needs in the same order at each render. This component
  // stays mounted meanwhile, so shown remains true.
  if (creating) return <FolderSheet withRoom={roomId} onClose={() => setCreating(false)} />;

  const failure = translate("chats.folders.saveFailed");
  // Passes the wanted state and not a toggle, so a repeated call can't flip the choice back.
  const choose = (folderId: string, inside: boolean) =>
    attempt(async () => {
      try {
        await setRoomInFolder(roomId, folderId, inside);
      } catch (reason) {
        if (!shown.current) onLateFailure(failure);
        // Thrown on so that attempt learns of the failure too; swallowed here, it would pass for a
        // save.
        throw reason;
      }
    }, failure);
  return (
    <Overlay open onClose={onClose} title={translate("chats.folders.forChatLabel", { name })}>
      <div className="dialog stacked" data-testid="chat-folders-sheet">
        <h2 className="line-clamp-2">{translate("chats.folders.forChat", { name })}</h2>
        <p className="words">{translate("chats.folders.onlyYou")}</p>
        <CardGroup>
          {folders.map(({ id, name, rooms }) => (
            <label key={id} className="settings-row cursor-pointer" data-testid="chat-folder-option">
              <input
                type="checkbox"
                className="tick mx-px"
                checked={rooms.includes(roomId)}
                onChange={(event) => void choose(id, event.target.checked)}
              />
              <span className="words">{name}</span>
            </label>
          ))}
          <SettingsRow
            icon={Plus}
            label={translate("chats.folders.new")}
            chevron={false}
            onClick={() => setCreating(true)}
            testId="button-chat-new-folder"
          />
        </CardGroup>
        {error && <AlertText>{error}</AlertText>}
        <DialogActions>
          <ActionButton tone="primary" onClick={onClose}>
            {translate("chats.done")}
          </ActionButton>
        </DialogActions>
      </div>
    </Overlay>
  );
}
