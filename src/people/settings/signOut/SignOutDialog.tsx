/*
 * Leads the user out of the app, and judges first whether their chat history could be loaded again
 * afterwards. A verdict on the keys and on the way into the backup is turned into one risk, and
 * the risk picks the warning and the way to remedy it. An unsaved code is shown and kept within
 * the dialog, while the other risks lead to the page about the chat history. Until there is a
 * verdict, the user can still leave, but only through the quiet button.
 */
import { useState } from "react";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { ConfirmDialog } from "../../../app/ui/ConfirmDialog.tsx";
import { hasUnsentMessages } from "../../../model/unsent/hasUnsentMessages.ts";
import type { SignOutVerdict } from "../../../security/backup/judgeSignOut.ts";
import { markBackupCodeSaved } from "../../../security/code/backupCode.ts";
import { BackupCodeGrid } from "../../../security/code/BackupCodeGrid.tsx";
import { readUsableBackupCode } from "../../../security/code/keptBackupCode.ts";
import { useCodeKeeping } from "../../../security/offer/useCodeKeeping.ts";
import { KeepCodeButton, WaysToKeepCode } from "../../../security/offer/WaysToKeepCode.tsx";
import { translate } from "../../../text/translate.ts";
import { useSignOut } from "./useSignOut.ts";
import { useSignOutVerdict } from "./useSignOutVerdict.ts";

interface SignOutDialogProps {
  open: boolean;
  onClose: () => void;
  /** Shows the page about the chat history, once this dialog is closed. */
  onSetUpBackup: () => void;
}

/**
 * Mounted only while open, so each opening begins without a code on screen.
 */
export function SignOutDialog({ open, ...props }: SignOutDialogProps) {
  return open && <OpenSignOutDialog {...props} />;
}

/** The gravest thing that stands between the user and their history; nothing when all of it can be loaded again. */
function riskOf({ keys, wayIn }: SignOutVerdict) {
  // An unsaved code comes first, whatever the keys are: keys "behind" with wayIn "unsaved-code"
  // gives "unsaved-code".
  if (wayIn === "unsaved-code") return wayIn;
  // Here keys "behind" with wayIn "code" gives "behind": a code at hand doesn't help with keys
  // that the backup lacks.
  if (keys !== "backed-up") return keys;
  // The keys are all backed up by now, so what remains is whether there is a way to reach them.
  return wayIn === "none" ? "no-code" : undefined;
}

/**
 * Has an entry for each result of riskOf() other than undefined. A new kind of risk needs its text
 * here; two kinds share "behindBody".
 */
const WARNINGS = {
  "unsaved-code": "unsavedCodeBody",
  "no-backup": "noBackupBody",
  "locked-out": "behindBody",
  behind: "behindBody",
  unchecked: "uncheckedBody",
  "no-code": "noCodeBody",
} as const;

/** Signing out deletes this device's keys and its backup code. Where something would be lost, the way to keep it comes first. */
function OpenSignOutDialog({ onClose, onSetUpBackup }: Omit<SignOutDialogProps, "open">) {
  const { leaving, leave } = useSignOut();
  const userId = useSessionStore((state) => state.userId) ?? "";
  // The verdict is empty until the check has an answer, and the code below must cope with that.
  const [verdict, askAgain] = useSignOutVerdict(userId);
  const [lookingUp, setLookingUp] = useState(false);
  const [code, setCode] = useState<string | null>(null);
  const keeping = useCodeKeeping(code);

  async function showCode(): Promise<void> {
    setLookingUp(true);
    const found = await readUsableBackupCode(userId);
    setCode(found);
    setLookingUp(false);
    // No usable code was found although the verdict spoke of one, so the verdict is asked for
    // again.
    if (!found) askAgain();
  }

  function openHistoryPage(): void {
    // The callers hold the open state apart from the page they show, so without this the dialog
    // would stay on top of the history page.
    onClose();
    onSetUpBackup();
  }

  const cancel = <ActionButton onClick={onClose}>{translate("settings.cancel")}</ActionButton>;
  // Needs a code on screen, a note about where it went and no doubt about that note. An uncertain
  // note counts as not kept.
  const kept = Boolean(code && keeping.note) && !keeping.uncertain;
  function leaveWithCode(): void {
    // The other devices are to know that the code outlasts this one.
    if (kept) markBackupCodeSaved(userId);
    void leave();
  }
  const leaveButton = (tone: "danger" | "danger-quiet", text: "confirm" | "anyway") => (
    <ActionButton tone={tone} onClick={leaveWithCode} data-testid="button-confirm-sign-out">
      {translate(`settings.signOut.${text}`)}
    </ActionButton>
  );

  // All steps are one dialog that changes its content.
  if (leaving) {
    // Nothing can be cancelled any more: closing does nothing and the only button is busy.
    return (
      <ConfirmDialog
        open
        onClose={() => undefined}
        title={translate("settings.signOut.busyTitle")}
        testId="dialog-signing-out"
        actions={
          <ActionButton tone="danger" busy>
            {translate("settings.signOut.busyButton")}
          </ActionButton>
        }
      >
        {translate("settings.signOut.busyBody")}
      </ConfirmDialog>
    );
  }
  // Checked before the risk, because the verdict may still say "unsaved-code" while the code is
  // shown. The plain "confirm" needs both a kept code and keys that are backed up: with the code
  // kept but the keys "behind", the button still says "anyway".
  if (code) {
    return (
      <ConfirmDialog
        open
        onClose={onClose}
        title={translate("chats.backup.title")}
        wide
        testId="dialog-sign-out-code"
        actions={
          <>
            {cancel}
            {kept && verdict?.keys === "backed-up"
              ? leaveButton("danger", "confirm")
              : leaveButton("danger-quiet", "anyway")}
            {!kept && <KeepCodeButton keeping={keeping} />}
          </>
        }
      >
        <WaysToKeepCode keeping={keeping} done={kept}>
          <div className="mt-3 text-text">
            <BackupCodeGrid code={code} />
          </div>
        </WaysToKeepCode>
      </ConfirmDialog>
    );
  }
  // False without unsent messages, so it renders nothing and also serves as a condition below.
  const unsentNote = hasUnsentMessages(userId) && (
    <p className="mt-3" data-testid="text-sign-out-unsent">
      {translate("settings.signOut.unsentNote")}
    </p>
  );
  // Stays undefined without a verdict, which leads on to the last dialog with its "checkingBody"
  // text.
  const risk = verdict && riskOf(verdict);
  if (risk) {
    // Only an unsaved code can be dealt with on the spot; for each other risk, this dialog closes
    // and the history page opens.
    const backUp = risk === "unsaved-code" ? () => void showCode() : openHistoryPage;
    return (
      <ConfirmDialog
        open
        onClose={onClose}
        title={translate("settings.signOut.backUpTitle")}
        wide
        testId={risk === "unsaved-code" ? "dialog-sign-out-unsaved" : "dialog-sign-out"}
        actions={
          <>
            {cancel}
            {leaveButton("danger-quiet", "anyway")}
            <ActionButton tone="primary" busy={lookingUp} onClick={backUp} data-testid="button-back-up-first">
              {translate("settings.signOut.backUpFirst")}
            </ActionButton>
          </>
        }
      >
        {translate(`settings.signOut.${WARNINGS[risk]}`)}
        {unsentNote}
      </ConfirmDialog>
    );
  }
  // No risk is known here, yet the plain "confirm" also needs a verdict and no unsent messages.
  // With keys "backed-up", wayIn "code" and nothing unsent, the text is "codeBody" and the button
  // is the full red one; a single unsent message turns it into "anyway".
  return (
    <ConfirmDialog
      open
      onClose={onClose}
      title={translate("settings.signOut.title")}
      wide
      testId="dialog-sign-out"
      actions={
        <>
          {cancel}
          {verdict && !unsentNote ? leaveButton("danger", "confirm") : leaveButton("danger-quiet", "anyway")}
        </>
      }
    >
      {translate(`settings.signOut.${!verdict ? "checkingBody" : verdict.wayIn === "code" ? "codeBody" : "body"}`)}
      {unsentNote}
    </ConfirmDialog>
  );
}
