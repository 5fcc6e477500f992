import { ActionButton } from "./ActionButton.tsx";
import { ConfirmDialog } from "./ConfirmDialog.tsx";
import { translate } from "../../text/translate.ts";

interface DiscardDialogProps {
  open: boolean;
  /** By default it speaks of what was typed. */
  title?: string;
  /** What would be lost, as part of the test IDs. */
  what: string;
  onKeep(): void;
  onDiscard(): void;
}

/** Asked before a form is left that holds something. */
export function DiscardDialog({ open, title, what, onKeep, onDiscard }: DiscardDialogProps) {
  return (
    <ConfirmDialog
      open={open}
      onClose={onKeep}
      title={title ?? translate("shared.ui.discardTyped")}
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
