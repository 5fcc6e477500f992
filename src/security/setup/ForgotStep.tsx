/*
 * Lists the ways on for a user who can't enter the code or password, as rows that each change the
 * setup store or call a setup function. The row for approval by another device appears only when
 * useApprovalOffered allows it. The row about an earlier device has no click handler and merely
 * informs.
 */
import { FileKey, KeyRound, Laptop, MessageCircle, MonitorSmartphone, RotateCcw } from "lucide-react";
import { CardGroup, SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { translate } from "../../text/translate.ts";
import { startApprovalStep } from "./approvalStep.ts";
import { useApprovalOffered, useApproverList } from "./approvers.ts";
import { skipSetup } from "./leaveSetup.ts";
import { SetupBackButton } from "./SetupBackButton.tsx";
import { SetupStepHeader } from "./SetupStepHeader.tsx";
import { changeSetup } from "./setupStore.ts";

/** For those who have neither the password nor the code: what is left, the least loss first. */
export function ForgotStep() {
  // Called for its effect; the result is not used here. As a hook it has to stay at the top level,
  // outside any condition.
  useApproverList();
  const approvalOffered = useApprovalOffered();
  // The back button and the first row both lead to the "restore" step, but only the row clears
  // errorText on the way. The reset row deletes nothing by itself: it sets resetConfirmOpen in the
  // store, so that the user is asked first.
  return (
    <div className="grid gap-4" data-testid="secure-session-forgot">
      <SetupBackButton onClick={() => changeSetup({ step: "restore" })} testId="button-back-to-restore" />
      <SetupStepHeader
        icon={KeyRound}
        title={translate("auth.setup.forgot.title")}
        subtitle={translate("auth.setup.forgot.subtitle")}
      />
      <CardGroup>
        <SettingsRow
          icon={FileKey}
          label={translate("auth.setup.forgot.useCode")}
          sub={translate("auth.setup.forgot.useCodeSub")}
          onClick={() => changeSetup({ errorText: "", step: "restore" })}
          testId="button-forgot-use-code"
        />
        {approvalOffered && (
          <SettingsRow
            icon={MonitorSmartphone}
            label={translate("auth.setup.forgot.approve")}
            sub={translate("auth.setup.forgot.approveSub")}
            onClick={() => void startApprovalStep()}
            testId="button-forgot-approve"
          />
        )}
        <SettingsRow
          icon={Laptop}
          label={translate("auth.setup.earlierDevice.question")}
          sub={translate("auth.setup.earlierDevice.answer")}
          testId="text-forgot-earlier-device"
        />
        <SettingsRow
          icon={MessageCircle}
          label={translate("auth.setup.forgot.skip")}
          sub={translate("auth.setup.forgot.skipSub")}
          onClick={skipSetup}
          testId="button-forgot-continue"
        />
        <SettingsRow
          icon={RotateCcw}
          label={<span className="text-danger">{translate("auth.setup.reset.action")}</span>}
          sub={translate("auth.setup.forgot.resetSub")}
          onClick={() => changeSetup({ resetConfirmOpen: true })}
          testId="button-reset-recovery"
        />
      </CardGroup>
    </div>
  );
}
