/*
 * Asks for confirmation before a message is deleted, and leaves both the deletion and the closing
 * to its caller. The `unsent` flag picks title, danger button and hint together, so the three
 * always speak of the same kind of deletion. The danger button calls only `onDelete`, so that
 * callback must also take the dialog away.
 */
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { ConfirmDialog } from "../../app/ui/ConfirmDialog.tsx";
import { translate } from "../../text/translate.ts";

interface DeleteQuestionProps {
  unsent: boolean;
  onDelete: () => void;
  onClose: () => void;
}

export function DeleteQuestion({ unsent, onDelete, onClose }: DeleteQuestionProps) {
  return (
    <ConfirmDialog
      open
      onClose={onClose}
      title={translate(unsent ? "widgets.message.deleteMessageTitle" : "widgets.message.deleteForEveryoneTitle")}
      actions={
        <>
          <ActionButton onClick={onClose}>{translate("widgets.message.cancel")}</ActionButton>
          <ActionButton tone="danger" onClick={onDelete}>
            {translate(unsent ? "widgets.message.deleteMessage" : "widgets.message.deleteForEveryone")}
          </ActionButton>
        </>
      }
    >
      {translate(unsent ? "widgets.message.notSentHint" : "widgets.message.deleteHint")}
    </ConfirmDialog>
  );
}
