/*
 * Shows the step in which another device approves this one: first a waiting view, then the signs
 * to compare on both screens. The setup store drives it: approvalStatus and sas decide which view
 * is up, and the buttons only call into the approval functions, whose results come back through
 * the store. Whether the account has a backup changes what the waiting view says and offers, since
 * without one there is no code to enter instead.
 */
import { MonitorSmartphone } from "lucide-react";
import { useState } from "react";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { AuthButton } from "../../app/ui/auth/AuthButton.tsx";
import { WaitingLine } from "../../app/ui/auth/WaitingLine.tsx";
import { formatDeviceLastActive } from "../../model/devices/lastActive.ts";
import { RichText } from "../../text/RichText.tsx";
import { translate } from "../../text/translate.ts";
import { SasComparison } from "../SasComparison.tsx";
import { cancelApprovalStep, confirmMatch, reportMismatch, startApprovalStep } from "./approvalStep.ts";
import { useApproverLabel } from "./approvers.ts";
import { SetupBackButton } from "./SetupBackButton.tsx";
import { SetupError } from "./SetupError.tsx";
import { SetupStepHeader } from "./SetupStepHeader.tsx";
import { useSetupStore } from "./setupStore.ts";
import { SkipFooter } from "./SkipFooter.tsx";

/** Waits for the other device, then has the user compare both screens. */
export function ApprovalStep() {
  // Both conditions must hold: with the status at "show-sas" but sas still null, the waiting view
  // stays up. The selector yields a boolean, so this component renders again only when the answer
  // flips, not on every change of the store.
  const comparing = useSetupStore(({ approvalStatus, sas }) => approvalStatus === "show-sas" && sas !== null);
  return (
    <div className="grid gap-4" data-testid="secure-session-approval">
      <SetupBackButton
        label={translate("auth.setup.backToLoadOptions")}
        onClick={() => void cancelApprovalStep()}
        testId="button-cancel-device-approval"
      />
      {comparing ? <Comparison /> : <Waiting />}
      <SkipFooter testId="button-approval-continue" />
    </div>
  );
}

/**
 * Mounted only while there is something to compare. If the status moves on or the signs go away,
 * ApprovalStep unmounts it and the local confirmed flag goes with it, so a later comparison starts
 * unconfirmed.
 */
function Comparison() {
  const sas = useSetupStore((state) => state.sas);
  const device = useApproverLabel();
  // The signs stay: now they are compared on the other device.
  const [confirmed, setConfirmed] = useState(false);

  // Marks the button busy at once, without waiting for confirmMatch. Nothing here sets the flag
  // back; it lasts until this view is unmounted.
  function confirm(): void {
    setConfirmed(true);
    void confirmMatch();
  }

  return (
    <>
      <SetupStepHeader
        icon={MonitorSmartphone}
        title={translate("auth.setup.sas.title")}
        subtitle={translate("auth.setup.sas.compare", { device })}
      />
      {sas && <SasComparison sas={sas} />}
      <SetupError />
      <AuthButton busy={confirmed} onClick={confirm} data-testid="button-approval-sas-match">
        {translate("auth.setup.sas.match")}
      </AuthButton>
      <AuthButton tone="secondary" onClick={() => void reportMismatch()} data-testid="button-approval-sas-mismatch">
        {translate("auth.setup.sas.mismatch")}
      </AuthButton>
    </>
  );
}

/**
 * Also covers the statuses in which nothing is awaited. The waiting line shows only for
 * "requesting" and "waiting"; in any other status the heading, a possible error and the button
 * remain. With a backup, the button leaves the approval through cancelApprovalStep, just as the
 * back button does. Without one it asks again, and is disabled while a request is going out or
 * once it is approved.
 */
function Waiting() {
  const status = useSetupStore((state) => state.approvalStatus);
  const hasBackup = useSessionStore((state) => state.backupStatus.hasBackup);
  return (
    <>
      <SetupStepHeader icon={MonitorSmartphone} title={translate("auth.setup.approval.title")} subtitle={<SentTo />} />
      {(status === "requesting" || status === "waiting") && (
        <WaitingLine>{translate("auth.setup.approval.waiting")}</WaitingLine>
      )}
      <SetupError />
      {hasBackup ? (
        <button type="button" className="text-button" onClick={() => void cancelApprovalStep()}>
          {translate("auth.setup.approval.enterInstead")}
        </button>
      ) : (
        <button
          type="button"
          className="text-button"
          disabled={status === "requesting" || status === "approved"}
          onClick={() => void startApprovalStep()}
        >
          {translate("auth.setup.elsewhere.askAgain")}
        </button>
      )}
    </>
  );
}

function SentTo() {
  // The list may be null or empty; both give undefined here and lead to the text that names no
  // device.
  const approver = useSetupStore(({ approvers }) => approvers?.[0]);
  const device = useApproverLabel();
  const hasBackup = useSessionStore((state) => state.backupStatus.hasBackup);
  // It may well run another app.
  if (!hasBackup) return translate("auth.setup.elsewhere.asked");
  // Must come before the next line, which reads lastSeenTs from the approver. The hooks above run
  // ahead of both early returns because React needs the same hooks in the same order on every
  // render.
  if (!approver) return translate("auth.setup.approval.openElsewhere");
  // Lower-cased because it lands inside a sentence.
  const lastActive = formatDeviceLastActive(approver.lastSeenTs).toLowerCase();
  return (
    <RichText
      textKey="auth.setup.approval.sentTo"
      tags={{ device: <b className="text-text" /> }}
      values={{ device, lastActive }}
      escapeValues
    />
  );
}
