/*
 * Asks for confirmation before the form for a new backup opens. The store's resetConfirmOpen
 * decides whether it shows, so other code opens it by setting that flag. Confirming changes
 * nothing in the account yet: startResetForm just prepares the form and, in the same store change,
 * closes this dialog.
 */
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { ConfirmDialog } from "../../app/ui/ConfirmDialog.tsx";
import { EarlierDeviceNote } from "../../signin/frame/EarlierDeviceNote.tsx";
import { translate } from "../../text/translate.ts";
import { startResetForm } from "./createBackup.ts";
import { changeSetup, useSetupStore } from "./setupStore.ts";

/**
 * Shared by the cancel button and the dialog's own onClose, so both leave the rest of the set-up
 * state untouched.
 */
const close = () => changeSetup({ resetConfirmOpen: false });

export function ResetDialog() {
  const open = useSetupStore((state) => state.resetConfirmOpen);
  return (
    <ConfirmDialog
      open={open}
      onClose={close}
      title={translate("auth.setup.reset.title")}
      className="dark"
      actions={
        <>
          <ActionButton onClick={close}>{translate("auth.cancel")}</ActionButton>
          <ActionButton tone="danger" onClick={startResetForm} data-testid="button-confirm-reset">
            {translate("auth.setup.reset.action")}
          </ActionButton>
        </>
      }
    >
      {translate("auth.setup.reset.body")}
      <EarlierDeviceNote className="mt-3" />
    </ConfirmDialog>
  );
}
