/*
 * Opens the provider's page on a click, then keeps asking through askIfProviderConfirmed whether
 * the confirmation has come. The opened flag ties the two together: it starts the asking and turns
 * the button into one that opens the page again. Closing and cancelling both go to
 * cancelPasswordCheck. Nothing here closes the dialog after a confirmation, so whatever renders it
 * has to take it away.
 */
import { useEffect, useState } from "react";
import { openSsoFallback } from "../../app/session/passwordCheck/deleteConfirmation.ts";
import { askIfProviderConfirmed } from "../../app/session/passwordCheck/passwordCheck.ts";
import { cancelPasswordCheck } from "../../app/session/passwordCheck/passwordCheckStore.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { ssoProviderOf } from "../../app/session/signIn/accountMemory.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { ConfirmDialog } from "../../app/ui/ConfirmDialog.tsx";
import { pause } from "../../app/waiting/pause.ts";
import { translate } from "../../text/translate.ts";
import { SSO_PROVIDER_LABELS } from "../providers/ssoProviders.ts";

const ASK_EVERY_MS = 2000;

/** For an account without a password: its provider confirms on a page of its own, and the request then goes through. */
export function ProviderCheck({ userId, session }: { userId: string; session: string }) {
  const [opened, setOpened] = useState(false);
  const inSetup = useSessionStore((state) => state.loginSetupActive);
  const known = ssoProviderOf(userId);
  const provider = known ? SSO_PROVIDER_LABELS[known] : translate("settings.deleteAccount.googleOrApple");

  // Asking starts with the first opening and stops when the dialog unmounts.
  useEffect(() => {
    if (!opened) return undefined;
    let waiting = true;
    async function keepAsking(): Promise<void> {
      await pause(ASK_EVERY_MS);
      // The next pause begins after the last answer, so slow answers never overlap. The flag is
      // read after the pause, because an unmount in those two seconds must not lead to another
      // question.
      if (waiting) await askIfProviderConfirmed().then(keepAsking);
    }
    void keepAsking();
    return () => {
      waiting = false;
    };
  }, [opened]);

  function openProvider(): void {
    void openSsoFallback(session);
    // A second click leaves the state at true, so the effect doesn't run again and no second loop
    // starts.
    setOpened(true);
  }

  return (
    <ConfirmDialog
      open
      onClose={cancelPasswordCheck}
      title={translate("settings.deleteAccount.confirmLabel")}
      className={inSetup ? "dark" : undefined}
      testId="dialog-uia-provider"
      actions={
        <>
          <ActionButton onClick={cancelPasswordCheck} data-testid="button-uia-cancel">
            {translate("widgets.uia.cancel")}
          </ActionButton>
          <ActionButton tone="primary" onClick={openProvider} data-testid="button-uia-provider">
            {translate(`settings.deleteAccount.${opened ? "openAgain" : "continueWith"}`, { provider })}
          </ActionButton>
        </>
      }
    >
      {translate("settings.deleteAccount.signedUpWith", { provider })}
    </ConfirmDialog>
  );
}
