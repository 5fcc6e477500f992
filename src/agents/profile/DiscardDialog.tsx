import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { ConfirmDialog } from "../../app/ui/ConfirmDialog.tsx";
import { translate } from "../../text/translate.ts";

interface DiscardDialogProps {
  open: boolean;
  title: string;
  /** What would be lost, as part of the test IDs. */
  what: string;
  onKeep(): void;
  onDiscard(): void;
}

/** Asked before a page with unsaved changes is left. */
export function DiscardDialog({ open, title, what, onKeep, onDiscard }: DiscardDialogProps) {
  return (
    <ConfirmDialog
      open={open}
      onClose={onKeep}
      title={title}
      testId={`dialog-discard-${what}`}
      actions={
        <>
          <ActionButton onClick={onKeep}>{translate("agents.create.keepEditing")}</ActionButton>
          <ActionButton tone="danger" onClick={onDiscard} data-testid={`button-discard-${what}`}>
            {translate("agents.create.discard")}
          </ActionButton>
        </>
      }
    />
  );
}
