/*
 * One form that makes, renames or deletes a folder, depending on the folder prop and the deleting
 * flag. The typed name lives in a draft kept under the folder's ID, or under "new". Submitting
 * runs write inside attempt, and finish then discards the draft and closes the sheet. Leaving goes
 * through finish as well, but also aborts the signal that the write was given.
 */
import { type SubmitEvent, useState } from "react";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { DialogActions } from "../../app/ui/DialogActions.tsx";
import { DiscardDialog } from "../../app/ui/DiscardDialog.tsx";
import { Overlay, OverlayTitle } from "../../app/ui/Overlay.tsx";
import { TooLongNote } from "../../app/ui/TooLongNote.tsx";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { isTooLong } from "../../app/values/isTooLong.ts";
import { useAttempt } from "../../app/waiting/useAttempt.ts";
import { createFormDrafts } from "../../model/unsent/forms/formDrafts.ts";
import { useFormDraft } from "../../model/unsent/forms/useFormDraft.ts";
import { translate } from "../../text/translate.ts";
import { createFolder, deleteFolder, renameFolder } from "./changeFolders.ts";
import { type ChatFolder, FOLDER_NAME_MAX } from "./chatFolders.ts";

interface FolderSheetProps {
  /** To rename or delete; without one the sheet makes a folder. */
  folder?: ChatFolder;
  /** Goes into the new folder. */
  withRoom?: string;
  onClose(): void;
  onCreated?(folderId: string): void;
}

/** By folder. */
const folderNames = createFormDrafts<{ name: string }>("folder");

export function FolderSheet({ folder, withRoom, onClose, onCreated }: FolderSheetProps) {
  // The name is compared trimmed, as it is saved: "Work " over "Work" is no change, and neither
  // are mere blanks for a new folder.
  const draft = useFormDraft(
    folderNames,
    folder?.id ?? "new",
    () => ({ name: folder?.name ?? "" }),
    ({ name }) => name.trim() !== (folder?.name ?? ""),
  );
  const { name } = draft.form;
  // A second step in the same sheet. The Cancel button leads back to the name from here, except
  // while the deletion is under way, when it leaves the sheet.
  const [deleting, setDeleting] = useState(false);
  const [leaving, setLeaving] = useState(false);
  const { busy, error, attempt } = useAttempt("[Folders] Couldn't save:");
  // Made once and kept in state, so that the write and a later leave share it across renders. An
  // aborted controller can't be used again, which is fine as leaving also closes the sheet.
  const [saving] = useState(() => new AbortController());
  const editTitle = deleting ? "chats.folders.deleteTitle" : "chats.folders.folder";
  const title = translate(folder ? editTitle : "chats.folders.new");

  async function write(): Promise<void> {
    const { signal } = saving;
    // Both take the signal: a cancelled change vanishes from the screen at once and is taken back
    // if it still reaches the account.
    if (folder) return await (deleting ? deleteFolder(folder.id, signal) : renameFolder(folder.id, name, signal));
    const folderId = await createFolder(name, withRoom ? [withRoom] : [], signal);
    onCreated?.(folderId);
  }

  function submit(event: SubmitEvent): void {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // Chaining finish after write means a failed save never reaches it: the sheet stays open with
    // the name and the error.
    void attempt(() => write().then(finish), translate("chats.folders.saveFailed"));
  }

  function finish(): void {
    // Whoever has cancelled it may be typing the next by now.
    if (saving.signal.aborted) return;
    // Only after a successful write or a deliberate leave, so a name whose save failed is still in
    // the draft.
    draft.discard();
    onClose();
  }
  function leave(): void {
    // Must come before the abort: finish returns early on an aborted signal, and the sheet would
    // stay open. With no write under way the abort has no effect.
    finish();
    saving.abort();
  }
  // Asks only about a changed name that isn't being saved. During a save it leaves at once, which
  // cancels the save.
  const cancel = () => (draft.filled && !busy ? setLeaving(true) : leave());

  return (
    <Overlay open onClose={cancel} title={title} visibleTitle>
      <form className="dialog stacked" onSubmit={submit} data-testid="folder-sheet">
        <OverlayTitle>{title}</OverlayTitle>
        {deleting && folder ? (
          <p className="words">{translate("chats.folders.deleteBody", { name: folder.name })}</p>
        ) : (
          <>
            <input
              className="text-box"
              autoFocus
              placeholder={translate("chats.folders.name")}
              aria-label={translate("chats.folders.name")}
              value={name}
              readOnly={busy}
              onChange={(event) => draft.change({ name: event.target.value })}
              data-testid="input-folder-name"
            />
            <TooLongNote text={name} max={FOLDER_NAME_MAX} />
          </>
        )}
        {error && <AlertText>{error}</AlertText>}
        <DialogActions>
          {folder && !deleting && (
            <ActionButton
              tone="danger-quiet"
              className="mr-auto"
              disabled={busy}
              onClick={() => setDeleting(true)}
              data-testid="button-delete-folder"
            >
              {translate("chats.delete")}
            </ActionButton>
          )}
          <ActionButton onClick={deleting && !busy ? () => setDeleting(false) : cancel}>
            {translate("chats.cancel")}
          </ActionButton>
          {deleting ? (
            <ActionButton type="submit" tone="danger" busy={busy} data-testid="button-confirm-delete-folder">
              {translate("chats.folders.deleteConfirm")}
            </ActionButton>
          ) : (
            <ActionButton
              type="submit"
              tone="primary"
              busy={busy}
              disabled={!name.trim() || isTooLong(name, FOLDER_NAME_MAX)}
              data-testid="button-save-folder"
            >
              {translate(folder ? "chats.save" : "chats.folders.create")}
            </ActionButton>
          )}
        </DialogActions>
      </form>
      <DiscardDialog open={leaving} what="folder" onKeep={() => setLeaving(false)} onDiscard={leave} />
    </Overlay>
  );
}
