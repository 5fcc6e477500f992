/*
 * Asks before signing out and, while the backup code counts as unsaved, offers to show and keep it
 * first. One component passes through up to four contents: the plain question or the warning, then
 * the code with ways to keep it, and at last the progress of signing out. The state of the
 * sign-out, the code and its keeping picks the content, with the checks in a fixed order. Each
 * content before the sign-out has a button to leave and one to cancel.
 */
import { useState } from "react";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { ConfirmDialog } from "../../app/ui/ConfirmDialog.tsx";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { hasUnsavedBackupCode } from "../../security/code/backupCode.ts";
import { BackupCodeGrid } from "../../security/code/BackupCodeGrid.tsx";
import { readUsableBackupCode } from "../../security/code/keptBackupCode.ts";
import { useCodeKeeping } from "../../security/offer/useCodeKeeping.ts";
import { KeepCodeButton, WaysToKeepCode } from "../../security/offer/WaysToKeepCode.tsx";
import { translate } from "../../text/translate.ts";
import { useHistoryAtRisk } from "./useHistoryAtRisk.ts";
import { useSignOut } from "./useSignOut.ts";

interface SignOutDialogProps {
  open: boolean;
  onClose: () => void;
}

/**
 * The inner component exists only while the dialog is open, so each opening starts without a code
 * or a failed look-up from before.
 */
export function SignOutDialog({ open, onClose }: SignOutDialogProps) {
  return open && <OpenSignOutDialog onClose={onClose} />;
}

/** Signing out deletes the backup code. While its user has no copy, the way to one comes first. */
function OpenSignOutDialog({ onClose }: { onClose: () => void }) {
  const { leaving, leave } = useSignOut();
  const userId = useSessionStore((state) => state.userId) ?? "";
  const losesHistory = useHistoryAtRisk();
  // Undefined means that no look-up has been started or that the last one found a code.
  const [lookUp, setLookUp] = useState<"running" | "failed">();
  const [code, setCode] = useState<string | null>(null);
  // Called on every render, with null until a code is found, because hooks can't stand behind the
  // returns below.
  const keeping = useCodeKeeping(code);

  // A found code changes the dialog to the step that shows it. Null keeps the warning in place and
  // adds the failure text, and the button can be pressed again.
  async function showCode(): Promise<void> {
    setLookUp("running");
    const found = await readUsableBackupCode(userId);
    setCode(found);
    setLookUp(found ? undefined : "failed");
  }

  const cancel = <ActionButton onClick={onClose}>{translate("settings.cancel")}</ActionButton>;
  // The tone and the words go together: "danger" with "confirm" when nothing more is at stake, the
  // quiet tone with "anyway" when something may be lost.
  const leaveButton = (tone: "danger" | "danger-quiet", text: "confirm" | "anyway") => (
    <ActionButton tone={tone} onClick={() => void leave()} data-testid="button-confirm-sign-out">
      {translate(`settings.signOut.${text}`)}
    </ActionButton>
  );

  // All steps are one dialog that changes its content.
  if (leaving) {
    // Comes before all other contents and ignores attempts to close it, since the sign-out is
    // already under way.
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
  // Must be checked before hasUnsavedBackupCode(), which may still hold while the code is on
  // screen and would bring the warning back over it.
  if (code) {
    // A note alone isn't enough. With a note that is still uncertain, kept is false: the quiet
    // button stays and so does the one for keeping the code.
    const kept = Boolean(keeping.note) && !keeping.uncertain;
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
            {kept ? leaveButton("danger", "confirm") : leaveButton("danger-quiet", "anyway")}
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
  // Shown until a code is found; leaving without it remains possible here.
  if (hasUnsavedBackupCode(userId)) {
    return (
      <ConfirmDialog
        open
        onClose={onClose}
        title={translate("settings.signOut.backUpTitle")}
        wide
        testId="dialog-sign-out-unsaved"
        actions={
          <>
            {cancel}
            {leaveButton("danger-quiet", "anyway")}
            <ActionButton
              tone="primary"
              busy={lookUp === "running"}
              onClick={() => void showCode()}
              data-testid="button-back-up-first"
            >
              {translate("settings.signOut.backUpFirst")}
            </ActionButton>
          </>
        }
      >
        {translate("settings.signOut.noBackupBody")}
        {lookUp === "failed" && <AlertText>{translate("settings.chatHistory.setupFailed")}</AlertText>}
      </ConfirmDialog>
    );
  }
  // Reached when no unsaved code is known. If the history is at risk all the same, only the text
  // and the button's words change, as there is no code to show.
  return (
    <ConfirmDialog
      open
      onClose={onClose}
      title={translate("settings.signOut.title")}
      testId="dialog-sign-out"
      actions={
        <>
          {cancel}
          {leaveButton("danger", losesHistory ? "anyway" : "confirm")}
        </>
      }
    >
      {translate(losesHistory ? "settings.signOut.noBackupBody" : "settings.signOut.body")}
    </ConfirmDialog>
  );
}
