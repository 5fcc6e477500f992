/*
 * Asks for confirmation and then removes the remembered backup key from this browser. The removal
 * runs through `attempt`, which supplies the busy state and the error shown in the dialog; the
 * parent learns of it only after it has worked.
 */
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { ConfirmDialog } from "../../app/ui/ConfirmDialog.tsx";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { useAttempt } from "../../app/waiting/useAttempt.ts";
import { translate } from "../../text/translate.ts";
import { removeSskFromBrowser } from "../rememberedKey.ts";

interface ForgetKeyDialogProps {
  userId: string;
  onClose(): void;
  /**
   * Lets the parent ask for the status again, without which its row would still show the key as
   * remembered.
   */
  onForgotten(): void;
}

/** Asks before this device stops remembering the backup key. */
export function ForgetKeyDialog({ userId, onClose, onForgotten }: ForgetKeyDialogProps) {
  const { busy, error, attempt } = useAttempt("[ChatHistory] Could not forget the key:");
  // The order matters: if the removal rejects, neither callback runs, so the dialog stays open and
  // can show the error.
  async function forget(): Promise<void> {
    // Reads the homeserver at the moment of the click, so the dialog needs no subscription to the
    // store.
    await removeSskFromBrowser(userId, useSessionStore.getState().homeserver);
    onClose();
    onForgotten();
  }
  return (
    <ConfirmDialog
      open
      onClose={onClose}
      title={translate("settings.chatHistory.forget.title")}
      wide
      actions={
        <>
          <ActionButton onClick={onClose}>{translate("settings.chatHistory.forget.keep")}</ActionButton>
          <ActionButton
            tone="danger"
            busy={busy}
            onClick={() => void attempt(forget, translate("settings.chatHistory.forgetFailed"))}
            data-testid="button-confirm-forget-local"
          >
            {translate("settings.chatHistory.forget.confirm")}
          </ActionButton>
        </>
      }
    >
      <div className="grid gap-3">
        {translate("settings.chatHistory.forget.body")}
        {error && <AlertText>{error}</AlertText>}
      </div>
    </ConfirmDialog>
  );
}
