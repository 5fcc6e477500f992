/*
 * Shows the setup instructions for an agent in a wide dialog, with buttons to copy them and to
 * close. The caller holds the open flag, and copying leaves the dialog open.
 */
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { ConfirmDialog } from "../../app/ui/ConfirmDialog.tsx";
import type { MyAgent } from "../../model/agents/myAgentsStore.ts";
import { translate } from "../../text/translate.ts";
import { CopyLabel, SetupCommandBox } from "../connect/SetupCommandBox.tsx";
import { useCopyInstructions } from "../connect/useCopyInstructions.ts";

interface MoveDialogProps {
  agent: MyAgent;
  open: boolean;
  onClose(): void;
}

/** How an agent is taken to another chat of a coding tool, on whatever computer. */
export function MoveDialog({ agent, open, onClose }: MoveDialogProps) {
  // ConnectCard calls this hook without the second argument. The copied flag feeds the label of
  // the copy button among the actions, which is why the box gets showCopy as false. The hook runs
  // while the dialog is closed too.
  const { instructions, copied, copyInstructions } = useCopyInstructions(agent.userId, true);
  return (
    <ConfirmDialog
      open={open}
      onClose={onClose}
      wide
      title={translate("agents.agent.moveTitle", { name: agent.name })}
      testId="dialog-move-agent"
      actions={
        <>
          <ActionButton onClick={onClose}>{translate("agents.agent.done")}</ActionButton>
          <ActionButton tone="primary" onClick={() => void copyInstructions()} data-testid="button-copy-setup-command">
            <CopyLabel copied={copied} />
          </ActionButton>
        </>
      }
    >
      <p className="mb-3">{translate("agents.agent.moveBody")}</p>
      <SetupCommandBox command={instructions} showCopy={false} />
    </ConfirmDialog>
  );
}
