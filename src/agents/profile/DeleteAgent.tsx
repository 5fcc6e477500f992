/*
 * Draws the delete button and the confirmation behind it. The button only opens the dialog;
 * onDelete runs from the confirm button alone. Both layouts share the same handler and test ID, so
 * just their looks differ.
 */
import { useState } from "react";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { ConfirmDialog } from "../../app/ui/ConfirmDialog.tsx";
import { CardGroup, SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";
import { translate } from "../../text/translate.ts";

interface DeleteAgentProps {
  name: string;
  /**
   * True while the caller's deletion runs. It disables the cancel button and is passed to the
   * confirm button.
   */
  busy: boolean;
  onDelete(): void;
}

/** The button at the foot of an agent's page, and the question that it asks. */
export function DeleteAgent({ name, busy, onDelete }: DeleteAgentProps) {
  const phone = useIsMobileLayout();
  const [asking, setAsking] = useState(false);
  const ask = () => setAsking(true);
  // Does nothing while busy, so the question stays up until the work has ended. Confirming doesn't
  // close it either: after a failure the user can cancel or try again, and after a success the
  // dialog goes when the caller stops drawing this component.
  const close = () => !busy && setAsking(false);
  return (
    <>
      {phone ? (
        <CardGroup className="mt-6">
          <SettingsRow
            tone="danger"
            chevron={false}
            label={translate("agents.agent.delete")}
            onClick={ask}
            testId="button-delete-agent"
          />
        </CardGroup>
      ) : (
        <ActionButton tone="danger-quiet" className="mt-6 -ml-3.5" onClick={ask} data-testid="button-delete-agent">
          {translate("agents.agent.delete")}
        </ActionButton>
      )}
      <ConfirmDialog
        open={asking}
        onClose={close}
        title={translate("agents.agent.deleteTitle", { name })}
        testId="dialog-delete-agent"
        actions={
          <>
            <ActionButton disabled={busy} onClick={close}>
              {translate("agents.agent.cancel")}
            </ActionButton>
            <ActionButton tone="danger" busy={busy} onClick={onDelete} data-testid="button-confirm-delete-agent">
              {translate("agents.agent.confirmDelete")}
            </ActionButton>
          </>
        }
      >
        {translate("agents.agent.deleteBody")}
      </ConfirmDialog>
    </>
  );
}
