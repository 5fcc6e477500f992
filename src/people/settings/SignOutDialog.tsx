import { useState } from "react";
import { useNavigate } from "react-router";
import { signOut } from "../../app/session/endSession.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { ConfirmDialog } from "../../app/ui/ConfirmDialog.tsx";
import { translate } from "../../text/translate.ts";

interface SignOutDialogProps {
  open: boolean;
  onClose: () => void;
}

export function SignOutDialog({ open, onClose }: SignOutDialogProps) {
  const navigate = useNavigate();
  const [started, setStarted] = useState(false);
  const loggingOut = useSessionStore((state) => state.loggingOut);
  const hasNoBackup = useSessionStore(({ backupStatus }) => Boolean(backupStatus.checked && !backupStatus.hasBackup));

  async function leave(): Promise<void> {
    const { loggingOut: running, setLoggingOut } = useSessionStore.getState();
    if (running) return;
    setStarted(true);
    setLoggingOut(true);
    try {
      await signOut();
    } catch (error) {
      console.error("[Settings] Sign out failed:", error);
    }
    setLoggingOut(false);
    void navigate("/login");
  }

  if (started || loggingOut) {
    return (
      <ConfirmDialog
        open={open}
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
  return (
    <ConfirmDialog
      open={open}
      onClose={onClose}
      title={translate("settings.signOut.title")}
      testId="dialog-sign-out"
      actions={
        <>
          <ActionButton onClick={onClose}>{translate("settings.cancel")}</ActionButton>
          <ActionButton tone="danger" onClick={() => void leave()} data-testid="button-confirm-sign-out">
            {translate(hasNoBackup ? "settings.signOut.anyway" : "settings.signOut.confirm")}
          </ActionButton>
        </>
      }
    >
      {translate(hasNoBackup ? "settings.signOut.noBackupBody" : "settings.signOut.body")}
    </ConfirmDialog>
  );
}
