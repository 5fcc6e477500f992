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

type View =
  | { name: "status" | "forgot" }
  | { name: "password"; replaceBackup: boolean; failure?: string }
  | { name: "code"; code: string; isAppCode: boolean };

/** Whether the chat history is backed up and readable here, and everything that changes that. */
export function ChatHistoryPage({ onBack, onClose }: { onBack?: () => void; onClose?: () => void }) {
  const userId = useSessionStore((state) => state.userId) ?? "";
  const hasBackup = useSessionStore((state) => state.backupStatus.hasBackup);
  const navigate = useNavigate();
  const [status, askAgain] = useHistoryStatus();
  const [view, setView] = useState<View>({ name: "status" });
  const [oldCodeStays, setOldCodeStays] = useState(false);

  const showStatus = () => setView({ name: "status" });
  const choosePassword = (replaceBackup: boolean) => setView({ name: "password", replaceBackup });
  useCloseOnBack(view.name !== "status", showStatus);

  function restore(): void {
    onClose?.();
    void navigate("/login/setup?mode=restore");
  }
  const tell = useChangeOutcome((outcome) => {
    if ("failure" in outcome) return setView({ name: "password", ...outcome });
    setView({ name: "code", code: outcome.code, isAppCode: false });
    setOldCodeStays(!outcome.oldCodeWithdrawn && !owesWithdrawal(userId));
  });

  const title = view.name === "password" ? (hasBackup ? "changePassword" : "createPassword") : view.name;
  return (
    <>
      <PanelHeader
        title={translate(`settings.chatHistory.titles.${title}`)}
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
        {view.name === "forgot" && <ForgotView onRestore={restore} onReset={() => choosePassword(true)} />}
        {view.name === "status" && (
          <>
            {!status && <PageSpinner />}
            {status?.kind === "no-backup" && <NoBackupView onSetUp={() => choosePassword(false)} />}
            {status?.kind === "not-loaded" && <NotLoadedView onRestore={restore} />}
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
            {status && hasBackup && <ForgotLink onClick={() => setView({ name: "forgot" })} />}
          </>
        )}
      </div>
    </>
  );
}

function ForgotLink({ onClick }: { onClick(): void }) {
  return (
    <div className="grid text-center">
      <button type="button" className="text-button" onClick={onClick} data-testid="button-forgot-recovery-settings">
        {translate("settings.chatHistory.forgotLink")}
      </button>
      <SettingsFootnote>{translate("settings.chatHistory.backedUp.lockedNote")}</SettingsFootnote>
    </div>
  );
}
