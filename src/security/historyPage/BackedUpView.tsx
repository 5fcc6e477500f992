/*
 * Shows a backup that this device can open, with the actions that suit its state. The flags in
 * `backup` decide the headline, the extra card and the wording, while the only state kept here is
 * whether the forget dialog is open and whether a code is being read. Changes go up through
 * callbacks, and `askAgain` serves three of them: the upload button, a kept code that turns out
 * unusable, and the end of forgetting the key.
 */
import { FileKey, KeyRound, ShieldAlert, ShieldCheck } from "lucide-react";
import { useState } from "react";
import { SettingsButton } from "../../app/ui/settings/SettingsButton.tsx";
import { SettingsHero } from "../../app/ui/settings/SettingsHero.tsx";
import { CardGroup, SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { translate } from "../../text/translate.ts";
import { hasUnsavedBackupCode } from "../code/backupCode.ts";
import { readUsableBackupCode } from "../code/keptBackupCode.ts";
import { ForgetKeyDialog } from "./ForgetKeyDialog.tsx";
import { WarningHero } from "./MissingHistoryViews.tsx";
import { CheckRow, RememberKeyRow } from "./statusRows.tsx";
import type { OpenBackup } from "./useHistoryStatus.ts";

interface BackedUpViewProps {
  backup: OpenBackup;
  userId: string;
  /** Also sends the keys that the backup lacks. */
  askAgain(): void;
  /**
   * Gets the code itself, which the parent puts into its view state to show it.
   */
  onAppCode(code: string): void;
  onChoosePassword(): void;
  onRestore(): void;
}

/** This device reads the account's backup. */
export function BackedUpView({ backup, userId, askAgain, onAppCode, onChoosePassword, onRestore }: BackedUpViewProps) {
  // Switching the row off only opens the dialog. Its tick follows `backup.remembered`, so it stays
  // on if the user backs out.
  const [forgetting, setForgetting] = useState(false);
  // An app code outweighs a password: with both flags true this is false, and the texts offer
  // choosing an own password instead of changing one. The remember row is then left out as well.
  const byPassword = backup.hasPassword && !backup.hasAppCode;
  // `behind` is looked at before `isCodeLost`, so with both set only the warning about keys that
  // still have to be sent appears.
  return (
    <>
      {backup.behind ? (
        <>
          <WarningHero about="behind" />
          <SettingsButton onClick={askAgain} testId="button-back-up-now">
            {translate("settings.chatHistory.behind.backUp")}
          </SettingsButton>
        </>
      ) : backup.isCodeLost ? (
        <SettingsHero
          icon={ShieldAlert}
          tone="warn"
          title={translate("settings.chatHistory.backedUp.codeLostTitle")}
          description={translate("settings.signOut.noCodeBody")}
          testId="chat-history-status"
        />
      ) : (
        <SettingsHero
          icon={ShieldCheck}
          tone="ok"
          title={translate("settings.chatHistory.backedUp.title")}
          description={translate(`settings.chatHistory.backedUp.${byPassword ? "body" : "appCodeBody"}`)}
          testId="chat-history-status"
        />
      )}
      {backup.hasAppCode && <AppCodeCard userId={userId} onCode={onAppCode} onGone={askAgain} />}
      <CardGroup>
        <CheckRow label={translate("settings.chatHistory.backedUp.on")} />
        <CheckRow label={translate("settings.chatHistory.backedUp.canRead")} />
        {byPassword && (
          <RememberKeyRow
            checked={backup.remembered}
            onChange={(remember) => (remember ? onRestore() : setForgetting(true))}
            testId="button-forget-local-recovery"
          />
        )}
      </CardGroup>
      <CardGroup>
        <SettingsRow
          icon={KeyRound}
          label={translate(`settings.chatHistory.backedUp.${byPassword ? "changePassword" : "ownPassword"}`)}
          sub={translate("settings.chatHistory.backedUp.newCodeHint")}
          onClick={onChoosePassword}
          testId="button-setup-passphrase"
        />
      </CardGroup>
      {forgetting && <ForgetKeyDialog userId={userId} onClose={() => setForgetting(false)} onForgotten={askAgain} />}
    </>
  );
}

/**
 * Reads the code on click instead of taking it as a prop, so the status above never has to carry
 * it.
 */
function AppCodeCard({ userId, onCode, onGone }: { userId: string; onCode(code: string): void; onGone(): void }) {
  const [checking, setChecking] = useState(false);
  // Read again on each render. It changes only the label and the hint; a click does the same
  // either way.
  const unsaved = hasUnsavedBackupCode(userId);
  // Another device may have changed the password since this page opened.
  async function show(): Promise<void> {
    // Disables the row until the read is over, so a second click can't start another one.
    setChecking(true);
    const code = await readUsableBackupCode(userId);
    // A usable code makes the page switch to its code view, which unmounts this card. Without one,
    // the status is asked for again, since `hasAppCode` may be outdated.
    if (code) onCode(code);
    else onGone();
  }
  return (
    <CardGroup>
      <SettingsRow
        icon={FileKey}
        label={translate(`settings.chatHistory.backedUp.${unsaved ? "saveCode" : "showCode"}`)}
        sub={unsaved && translate("settings.chatHistory.backedUp.saveCodeHint")}
        disabled={checking}
        onClick={() => void show()}
        testId="button-show-backup-code"
      />
    </CardGroup>
  );
}
