/*
 * Offers the ways to restore the history: approval by another device, a saved code, or a code
 * typed in. What appears follows from two stores: the session store knows whether there is a
 * backup, and the set-up store holds the approvers, the open form and the busy flag. The approver
 * list is loaded when the step opens, and its arrival can start the approval without a press. The
 * buttons share busy, so one way can't be started by them while another is marked as running.
 */
import { Keyboard, KeyRound, MonitorSmartphone, RotateCcwClock } from "lucide-react";
import { useEffect } from "react";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { AuthAlert } from "../../app/ui/auth/AuthAlert.tsx";
import { AuthButton } from "../../app/ui/auth/AuthButton.tsx";
import { ChoiceButton } from "../../app/ui/auth/ChoiceButton.tsx";
import { clearPhoneSigninMark, wasPhoneSignin } from "../../signin/otherDevice/phoneSigninMarks.ts";
import { translate } from "../../text/translate.ts";
import { BACKUP_CODE_ENTRY_NAME } from "../code/backupCodeNames.ts";
import { startApprovalStep } from "./approvalStep.ts";
import { isApproverRecent, useApprovalOffered, useApproverList } from "./approvers.ts";
import { CodeForm } from "./CodeForm.tsx";
import { NoBackupOptions } from "./NoBackupOptions.tsx";
import { restoreFromSavedCode } from "./restoreFromSavedCode.ts";
import { SetupError } from "./SetupError.tsx";
import { SetupStepHeader } from "./SetupStepHeader.tsx";
import { changeSetup, useSetupStore } from "./setupStore.ts";
import { SkipFooter } from "./SkipFooter.tsx";

/** The ways to get the history onto this device. */
export function RestoreStep() {
  useApproverList();
  useApprovalAfterPhoneSignin();
  // Counts only together with hasBackup: without a backup NoBackupOptions is shown even if this
  // flag is still set.
  const enterFormOpen = useSetupStore((state) => state.enterFormOpen);
  const hasBackup = useSessionStore((state) => state.backupStatus.hasBackup);
  const Options = hasBackup ? RestoreOptions : NoBackupOptions;
  return (
    <div className="grid gap-3" data-testid="secure-session-restore">
      {hasBackup && enterFormOpen ? <CodeForm /> : <Options />}
    </div>
  );
}

/** Who was let in by another device has it at hand: that one is asked at once. */
function useApprovalAfterPhoneSignin(): void {
  // Neither null (not known yet) nor an empty list will do, since starting by itself needs a
  // device that is known to exist. Reduced to a boolean, a new list of the same kind doesn't run
  // the effect again.
  const approvable = useSetupStore(({ approvers }) => Boolean(approvers?.length));
  useEffect(() => {
    if (!approvable || !wasPhoneSignin()) return;
    // Cleared before the request starts, so that coming back to this step, which mounts it anew,
    // doesn't ask the other device a second time.
    clearPhoneSigninMark();
    void startApprovalStep();
  }, [approvable]);
}

function RestoreOptions() {
  const busy = useSetupStore((state) => state.busy);
  const approvers = useSetupStore((state) => state.approvers);
  const approversLoading = useSetupStore((state) => state.approversLoading);
  const otherEntryPicked = useSetupStore((state) => state.otherEntryPicked);
  // The hook stands on the left of &&, so it is called on each render, as React requires. When it
  // gives false, that value stays in the array below and draws nothing.
  const approve = useApprovalOffered() && (
    <ChoiceButton
      key="approve"
      icon={MonitorSmartphone}
      title={translate("auth.setup.options.approve")}
      hint={translate("auth.setup.options.approveSub")}
      disabled={busy || approversLoading}
      onClick={() => void startApprovalStep()}
      data-testid="button-request-device-approval"
    />
  );
  const saved = (
    <ChoiceButton
      key="saved"
      icon={KeyRound}
      title={translate("auth.setup.options.saved")}
      hint={translate("auth.setup.options.savedSub", { entry: BACKUP_CODE_ENTRY_NAME })}
      disabled={busy}
      onClick={() => void restoreFromSavedCode()}
      data-testid="button-use-saved-code"
    />
  );
  // A device seen 10 days ago puts approval first; if the devices were all last seen 40 days ago,
  // the saved code comes first. A list that is still null puts approval first, though its button
  // stays disabled while loading. The keys let React move the two buttons when the order changes
  // instead of building them anew.
  return (
    <>
      <SetupStepHeader icon={RotateCcwClock} title={translate("auth.setup.restoreTitle")} />
      {isApproverRecent(approvers) ? [approve, saved] : [saved, approve]}
      <ChoiceButton
        icon={Keyboard}
        title={translate("auth.setup.options.enter")}
        hint={translate("auth.setup.options.enterSub")}
        disabled={busy}
        onClick={() => changeSetup({ errorText: "", enterFormOpen: true })}
        data-testid="button-enter-backup-code"
      />
      {otherEntryPicked && <OtherEntryNotice busy={busy} />}
      <SetupError />
      <SkipFooter testId="button-restore-skip-top" />
    </>
  );
}

/**
 * Repeats the saved-code attempt right beside the explanation, since otherEntryPicked means that
 * the entry chosen before wasn't the one wanted.
 */
function OtherEntryNotice({ busy }: { busy: boolean }) {
  return (
    <div className="grid gap-2" data-testid="saved-code-other-entry">
      <AuthAlert>{translate("auth.setup.otherEntry", { entry: BACKUP_CODE_ENTRY_NAME })}</AuthAlert>
      <AuthButton
        tone="secondary"
        disabled={busy}
        onClick={() => void restoreFromSavedCode()}
        data-testid="button-pick-saved-again"
      >
        {translate("auth.setup.pickAgain")}
      </AuthButton>
    </div>
  );
}
