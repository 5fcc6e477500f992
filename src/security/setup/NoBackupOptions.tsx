/*
 * Offers an account without a backup two ways on, besides skipping: ask the other device for
 * approval, or declare that device gone. Asking starts at once. Declaring it gone first opens a
 * dialog, and only the dialog's danger button calls giveIdentityUp.
 */
import { MonitorSmartphone, MonitorX } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { ChoiceButton } from "../../app/ui/auth/ChoiceButton.tsx";
import { ConfirmDialog } from "../../app/ui/ConfirmDialog.tsx";
import { translate } from "../../text/translate.ts";
import { startApprovalStep } from "./approvalStep.ts";
import { giveIdentityUp } from "./automaticSetup.ts";
import { SetupError } from "./SetupError.tsx";
import { SetupStepHeader } from "./SetupStepHeader.tsx";
import { SkipFooter } from "./SkipFooter.tsx";

/** For an account that another device has in use, and that has no backup which would lead to its keys. */
export function NoBackupOptions() {
  // Kept here rather than in the setup store, because no other step needs it: the open dialog
  // vanishes with this view.
  const [confirming, setConfirming] = useState(false);
  // Shared by the cancel button and the dialog's own onClose, so both ways of backing out leave
  // the identity untouched.
  const close = () => setConfirming(false);
  // The danger button repeats the hint of the choice that opened the dialog, so the user meets the
  // same words at both points. It does not call close: after giveIdentityUp the dialog stays open
  // until this view goes away or the user closes it.
  return (
    <>
      <SetupStepHeader
        icon={MonitorSmartphone}
        title={translate("auth.setup.approval.title")}
        subtitle={translate("auth.setup.elsewhere.subtitle")}
      />
      <ChoiceButton
        icon={MonitorSmartphone}
        title={translate("auth.setup.options.approve")}
        hint={translate("auth.setup.options.approveSub")}
        onClick={() => void startApprovalStep()}
        data-testid="button-request-device-approval"
      />
      <ChoiceButton
        icon={MonitorX}
        title={translate("auth.setup.elsewhere.gone")}
        hint={translate("auth.setup.elsewhere.goneSub")}
        onClick={() => setConfirming(true)}
        data-testid="button-other-device-gone"
      />
      <SetupError />
      <SkipFooter testId="button-restore-skip-top" />
      <ConfirmDialog
        open={confirming}
        onClose={close}
        title={translate("auth.setup.elsewhere.confirmTitle")}
        className="dark"
        actions={
          <>
            <ActionButton onClick={close}>{translate("auth.cancel")}</ActionButton>
            <ActionButton tone="danger" onClick={giveIdentityUp} data-testid="button-confirm-gone">
              {translate("auth.setup.elsewhere.goneSub")}
            </ActionButton>
          </>
        }
      >
        {translate("auth.setup.elsewhere.confirmBody")}
      </ConfirmDialog>
    </>
  );
}
