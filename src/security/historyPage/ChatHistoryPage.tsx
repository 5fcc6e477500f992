/*
 * Runs the chat history settings as a small state machine: `view` names the one screen on show,
 * and the status screen in turn picks its content from `status.kind`. The child views don't
 * navigate by themselves; they call back, and the functions here set the next view or leave for
 * the restore route. A finished password change comes in through `tell`, which leads either to the
 * new code or back to the form with its failure. `askAgain` fetches the status anew after
 * something may have changed it.
 */
import { useState } from "react";
import { useNavigate } from "react-router";
import { useCloseOnBack } from "../../app/native/useCloseOnBack.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { PageSpinner } from "../../app/ui/settings/PageSpinner.tsx";
import { PanelHeader } from "../../app/ui/settings/PanelHeader.tsx";
import { SettingsFootnote } from "../../app/ui/settings/SettingsRow.tsx";
import { translate } from "../../text/translate.ts";
import { owesWithdrawal } from "../backup/owedWithdrawal.ts";
import { BackedUpView } from "./BackedUpView.tsx";
import { useChangeOutcome } from "./changeOutcome.ts";
import { CodeView } from "./CodeView.tsx";
import { ForgotView } from "./ForgotView.tsx";
import { NoBackupView, NotLoadedView } from "./MissingHistoryViews.tsx";
import { OldCodeNotice } from "./OldCodeNotice.tsx";
import { PasswordView } from "./PasswordView.tsx";
import { useHistoryStatus } from "./useHistoryStatus.ts";

/**
 * Each screen carries the data it was opened with, so going back to the status drops a shown code
 * or failure along with it.
 */
type View =
  | { name: "status" }
  | { name: "forgot"; hasPassword: boolean }
  | { name: "password"; replaceBackup: boolean; failure?: string }
  | { name: "code"; code: string; isAppCode: boolean };

/** Whether the chat history is backed up and readable here, and everything that changes that. */
export function ChatHistoryPage({ onBack, onClose }: { onBack?: () => void; onClose?: () => void }) {
  // Falls back to an empty string because the views below take a plain string.
  const userId = useSessionStore((state) => state.userId) ?? "";
  // Taken from the session store and not from `status`, so the password view and its title have it
  // even while the status is still being fetched.
  const hasBackup = useSessionStore((state) => state.backupStatus.hasBackup);
  const navigate = useNavigate();
  const [status, askAgain] = useHistoryStatus();
  const [view, setView] = useState<View>({ name: "status" });
  // Kept outside `view` so that the warning outlives the code screen. It changes only with the
  // next successful password change, or when the page is unmounted.
  const [oldCodeStays, setOldCodeStays] = useState(false);

  const showStatus = () => setView({ name: "status" });
  // Sets no `failure`, so a form opened this way starts without the message of an earlier try.
  const choosePassword = (replaceBackup: boolean) => setView({ name: "password", replaceBackup });
  // Going back from an inner screen leads to the status first, the same rule as for the header's
  // back button below.
  useCloseOnBack(view.name !== "status", showStatus);

  // Used for approving, entering a password and using a code alike: the restore route is where the
  // user picks between them.
  function restore(): void {
    onClose?.();
    void navigate("/login/setup?mode=restore");
  }
  // `tell` is what PasswordView reports to when a try has succeeded or failed.
  const tell = useChangeOutcome((outcome) => {
    // The outcome brings `replaceBackup` along with `failure`, so a retry keeps the user's consent
    // to replace the backup and doesn't have to ask for it again.
    if ("failure" in outcome) return setView({ name: "password", ...outcome });
    // This code belongs to the password just chosen, so confirming it must not mark an app code as
    // saved.
    setView({ name: "code", code: outcome.code, isAppCode: false });
    // True only if the old code was neither withdrawn nor noted for later. With `oldCodeWithdrawn`
    // false and a withdrawal owed, this is false, and OldCodeNotice finds the debt by itself and
    // vanishes once it is paid.
    setOldCodeStays(!outcome.oldCodeWithdrawn && !owesWithdrawal(userId));
  });

  return (
    <>
      <PanelHeader
        title={translate(`settings.chatHistory.titles.${titleOf(view, hasBackup)}`)}
        onBack={view.name === "status" ? onBack : showStatus}
        onClose={onClose}
      />
      <div className="page page-stack" data-testid="account-recovery-settings">
        {view.name !== "password" && <OldCodeNotice userId={userId} stays={oldCodeStays} />}
        {view.name === "password" && (
          <PasswordView
            hasBackup={hasBackup}
            replaceBackup={view.replaceBackup}
            failure={view.failure}
            onOutcome={tell}
            onSettled={askAgain}
          />
        )}
        {view.name === "code" && <CodeView {...view} userId={userId} onSaved={showStatus} />}
        {view.name === "forgot" && (
          <ForgotView hasPassword={view.hasPassword} onRestore={restore} onReset={() => choosePassword(true)} />
        )}
        {view.name === "status" && (
          <>
            {!status && <PageSpinner />}
            {status?.kind === "no-backup" && (
              <NoBackupView onSetUp={() => (status.isIdentityElsewhere ? restore() : choosePassword(false))} />
            )}
            {status?.kind === "not-loaded" && <NotLoadedView {...status} onRestore={restore} />}
            {status?.kind === "open" && (
              <BackedUpView
                backup={status}
                userId={userId}
                askAgain={askAgain}
                onAppCode={(code) => setView({ name: "code", code, isAppCode: true })}
                onChoosePassword={() => choosePassword(false)}
                onRestore={restore}
              />
            )}
            {status && status.kind !== "no-backup" && (
              <ForgotLink
                hasPassword={status.hasPassword}
                onClick={() => setView({ name: "forgot", hasPassword: status.hasPassword })}
              />
            )}
          </>
        )}
      </div>
    </>
  );
}

/**
 * Gives the last part of a translation key, so each result needs an entry under `titles`. For
 * example, `forgot` without a password becomes "lostCode", while `forgot` with one stays "forgot".
 */
function titleOf(view: View, hasBackup: boolean) {
  if (view.name === "password") return hasBackup ? "changePassword" : "createPassword";
  return view.name === "forgot" && !view.hasPassword ? "lostCode" : view.name;
}

/**
 * Without a password there is only a code to lose, so the link borrows the title of the screen it
 * opens.
 */
function ForgotLink({ hasPassword, onClick }: { hasPassword: boolean; onClick(): void }) {
  return (
    <div className="grid text-center">
      <button type="button" className="text-button" onClick={onClick} data-testid="button-forgot-recovery-settings">
        {translate(`settings.chatHistory.${hasPassword ? "forgotLink" : "titles.lostCode"}`)}
      </button>
      <SettingsFootnote>
        {translate(`settings.chatHistory.backedUp.${hasPassword ? "lockedNote" : "lockedByCodeNote"}`)}
      </SettingsFootnote>
    </div>
  );
}
